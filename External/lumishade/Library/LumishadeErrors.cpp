#include "External/lumishade/Library/LumishadeErrors.h"

#include "Runtime/Utilities/Report.h"

static bool s_HasErrors = false;

void ReportLumishadeError(const std::string& message) {
    s_HasErrors = true;
    ReportError("Lumishade error: " + message);
}

bool HasLumishadeErrors() {
    return s_HasErrors;
}

void ClearLumishadeErrors() {
    s_HasErrors = false;
}
