#pragma once

#include <array>
#include <cstdint>

// The per-vertex data of a mesh. Bit n of a channel mask stands for channel n.
enum VertexChannel : int32_t {
    kChannelNone = -1,
    kChannelVertex = 0,
    kChannelNormal = 1,
    kChannelColor = 2,
    kChannelTexCoord0 = 3,
    kChannelTexCoord1 = 4,
    kChannelTangent = 5,
    kVertexChannelCount = 6,
};

// The inputs of the pipeline that channels can feed.
enum VertexTarget : int32_t {
    kTargetVertex = 1,
    kTargetColor = 2,
    kTargetNormal = 3,
    // A placeholder for the texture coordinates of all stages, which a pass expands once it knows its stages.
    kTargetTexCoord = 4,
    kTargetTexCoord0 = 5,  // to 12, one for each texture unit
    kTargetTexCoord7 = 12,
    kTargetAttribute0 = 13,  // to 28
    kVertexTargetCount = 29,
};

// Which mesh channel feeds which input.
class VertexChannelBindings {
 public:
    VertexChannelBindings() { Clear(); }

    void Clear();
    // Returns false, and binds nothing, if the channel cannot feed the target.
    bool Bind(VertexChannel source, int32_t target);
    void Unbind(int32_t target);
    // Adds the other's bindings, replacing those for the same targets.
    void Merge(const VertexChannelBindings& other);

    VertexChannel GetSource(int32_t target) const { return m_Sources[target]; }
    bool IsBound(int32_t target) const { return (m_TargetMask >> target) & 1; }
    uint32_t GetTargetMask() const { return m_TargetMask; }
    // The channels that a mesh has to supply.
    uint32_t GetSourceMask() const { return m_SourceMask; }

    bool operator==(const VertexChannelBindings&) const = default;

 private:
    std::array<VertexChannel, kVertexTargetCount> m_Sources;
    uint32_t m_TargetMask;
    uint32_t m_SourceMask;
};

bool IsValidChannelBinding(VertexChannel source, int32_t target);
