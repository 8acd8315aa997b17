#include "External/lumishade/Library/ChannelNames.h"

#include "External/lumishade/Library/LumishadeErrors.h"
#include "Runtime/Utilities/StringUtility.h"

static const char* const kChannelNames[kVertexChannelCount] = {"VERTEX",   "NORMAL",    "COLOR",
                                                               "TEXCOORD", "TEXCOORD1", "TANGENT"};

VertexChannel VertexChannelFromName(const std::string& name) {
    const std::string upper = ToUpperCopy(name);
    for (int32_t channel = 0; channel < kVertexChannelCount; ++channel)
        if (upper == kChannelNames[channel]) return static_cast<VertexChannel>(channel);
    return kChannelNone;
}

void ReportInvalidChannelBinding(VertexChannel source, int32_t target) {
    const std::string name = source == kChannelNone ? "<none>" : kChannelNames[source];
    ReportLumishadeError("Invalid channel binding (" + name + " to " + std::to_string(target) + ")");
}
