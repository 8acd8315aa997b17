#include "External/lumishade/Library/VertexChannelBindings.h"

#include "External/lumishade/Library/LumishadeErrors.h"
#include "Runtime/Utilities/StringUtility.h"

static const char* const kChannelNames[kVertexChannelCount] = {"VERTEX",   "NORMAL",    "COLOR",
                                                               "TEXCOORD", "TEXCOORD1", "TANGENT"};

static bool CanFeed(VertexChannel source, int32_t target) {
    if (target >= kTargetAttribute0 && target < kVertexTargetCount) return true;
    switch (source) {
        case kChannelVertex:
            return target == kTargetVertex;
        case kChannelNormal:
            return target == kTargetNormal;
        case kChannelColor:
            return target == kTargetColor;
        case kChannelTexCoord0:
        case kChannelTexCoord1:
        case kChannelTangent:
            return target >= kTargetTexCoord && target <= kTargetTexCoord7;
        default:
            return false;
    }
}

bool IsValidChannelBinding(VertexChannel source, int32_t target) {
    if (CanFeed(source, target)) return true;
    const std::string name = source == kChannelNone ? "<none>" : kChannelNames[source];
    ReportLumishadeError("Invalid channel binding (" + name + " to " + std::to_string(target) + ")");
    return false;
}

VertexChannel VertexChannelFromName(const std::string& name) {
    const std::string upper = ToUpperCopy(name);
    for (int32_t channel = 0; channel < kVertexChannelCount; ++channel)
        if (upper == kChannelNames[channel]) return static_cast<VertexChannel>(channel);
    return kChannelNone;
}

void VertexChannelBindings::Clear() {
    m_Sources.fill(kChannelNone);
    m_TargetMask = 0;
    m_SourceMask = 0;
}

void VertexChannelBindings::Bind(VertexChannel source, int32_t target) {
    if (!IsValidChannelBinding(source, target)) return;
    m_Sources[target] = source;
    m_TargetMask |= 1u << target;
    if (source != kChannelNone) m_SourceMask |= 1u << source;
}

void VertexChannelBindings::Unbind(int32_t target) {
    m_Sources[target] = kChannelNone;
    m_TargetMask &= ~(1u << target);
}

void VertexChannelBindings::Merge(const VertexChannelBindings& other) {
    for (int32_t target = 0; target < kVertexTargetCount; ++target)
        if (other.IsBound(target)) Bind(other.GetSource(target), target);
}
