#pragma once

#include <string>

// Whether a text looks like a GPU program of a kind that once existed. The device runs none of them; a text
// that is something else is an error of the shader, reported where the text first appears.
void CheckGpuProgramText(const std::string& text);
