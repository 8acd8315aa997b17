#include "Runtime/GfxDevice/VertexChannelBindings.h"

bool IsValidChannelBinding(VertexChannel source, int32_t target) {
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

void VertexChannelBindings::Clear() {
    m_Sources.fill(kChannelNone);
    m_TargetMask = 0;
    m_SourceMask = 0;
}

bool VertexChannelBindings::Bind(VertexChannel source, int32_t target) {
    if (!IsValidChannelBinding(source, target)) return false;
    m_Sources[target] = source;
    m_TargetMask |= 1u << target;
    if (source != kChannelNone) m_SourceMask |= 1u << source;
    return true;
}

void VertexChannelBindings::Unbind(int32_t target) {
    m_Sources[target] = kChannelNone;
    m_TargetMask &= ~(1u << target);
}

void VertexChannelBindings::Merge(const VertexChannelBindings& other) {
    for (int32_t target = 0; target < kVertexTargetCount; ++target)
        if (other.IsBound(target)) Bind(other.GetSource(target), target);
}
