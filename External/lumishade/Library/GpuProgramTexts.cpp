#include "External/lumishade/Library/GpuProgramTexts.h"

#include <algorithm>
#include <set>

#include "External/lumishade/Library/LumishadeErrors.h"
#include "Runtime/Utilities/Report.h"

static bool HasKnownHeader(const std::string& text) {
    static const char* const headers[] = {
        "!!ARBvp1.0", "3.0-!!ARBvp1.0", "!!ARBfp1.0", "3.0-!!ARBfp1.0", "!!GLSL",  "!!ATIfs1.0", "vs_1_1",
        "vs_2_0",     "vs_3_0",         "ps_2_0",     "ps_3_0",         "!!TS1.0", "!!RC1.0"};
    return std::ranges::any_of(headers, [&](const char* header) { return text.starts_with(header); });
}

void CheckGpuProgramText(const std::string& text) {
    static std::set<std::string> known;
    const bool isNew = known.insert(text).second;
    if (!isNew || HasKnownHeader(text)) return;
    if (text == "!!error")
        PrintConsole("Shader had programs with errors, disabling subshader\n");
    else if (text.empty())
        ReportLumishadeError("Empty program string");
    else
        ReportLumishadeError("Unrecognized program string: " + text.substr(0, 10) + " ...");
}
