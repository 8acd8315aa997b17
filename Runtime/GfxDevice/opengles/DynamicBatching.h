#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/GfxDevice/opengles/VBO.h"
#include "Runtime/Math/Matrix4x4.h"

class GfxDeviceGLES;

// Lets scripts tune dynamic batching, and hide the batched draws to see which they are.
struct DynamicBatchingSettings {
    // Transforming more vertices than this costs more than a separate draw call.
    int32_t maxVerticesOfDraw = 300;
    bool hidesMergedDraws = false;
};
inline DynamicBatchingSettings gDynamicBatchingSettings;

// Records draws and issues them later. Consecutive small draws with the same state are transformed to world
// space and merged into one draw call.
class DynamicBatching {
 public:
    bool isRecording = false;
    // The object-to-world matrix and the key are recorded with each draw; the view applies to all of them.
    Matrix4x4f matrix = Matrix4x4f::identity;
    Matrix4x4f view = Matrix4x4f::identity;
    int32_t key = 0;

    bool IsEmpty() const { return m_Draws.empty(); }
    void Record(VBO& vbo, const VertexChannelBindings& bindings, const DrawRange& range);
    // `canMerge`: whether the current state gives the same result for vertices in world space.
    void Flush(GfxDeviceGLES& device, bool canMerge);

 private:
    struct Draw {
        VBO* vbo;
        VertexChannelBindings bindings;
        DrawRange range;
        Matrix4x4f matrix;
        int32_t key;
    };

    static uint32_t GetUsedChannels(const Draw& draw);
    static bool CanMerge(const Draw& draw);
    // Draws `first` together with the following draws that can be merged with it. Returns the next one left.
    const Draw* FlushMerged(GfxDeviceGLES& device, const Draw* first, const Draw* end);
    void AddToMerged(const Draw& draw, uint32_t channelMask);

    std::vector<Draw> m_Draws;
    // The draws being flushed. They are kept apart because drawing may flush again.
    std::vector<Draw> m_Flushing;
    std::vector<uint8_t> m_Vertices;
    std::vector<uint16_t> m_Indices;
};
