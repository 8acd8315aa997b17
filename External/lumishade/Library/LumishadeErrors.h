#pragma once

#include <string>

// Reports an error in a shader's source, which makes the current parse fail.
void ReportLumishadeError(const std::string& message);

// Whether an error was reported since the last ClearLumishadeErrors.
bool HasLumishadeErrors();
void ClearLumishadeErrors();
