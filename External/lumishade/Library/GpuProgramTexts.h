#pragma once

#include <string>

// Checks that a GPU program starts with a known header. The device runs no programs, but an unknown one is a
// shader error, reported the first time that it appears.
void CheckGpuProgramText(const std::string& text);
