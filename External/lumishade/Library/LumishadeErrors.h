#pragma once

#include <string>

// The one way in which faults of a shader text are reported. Each report makes the parse in progress fail.
void ReportLumishadeError(const std::string& message);

// Whether there was a report since the last call of ClearLumishadeErrors.
bool HasLumishadeErrors();
void ClearLumishadeErrors();
