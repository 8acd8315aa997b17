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

// Records draws and issues them later. The vertices of small draws are transformed to eye space here and not
// by GL, so that consecutive ones with the same state can be merged into one draw call. Those that stay alone
// are transformed here all the same: GL would round them otherwise, and the layers of a surface, of which one
// may be merged and the next one not, need the same depth to cover each other.
class DynamicBatching {
 public:
    bool isRecording = false;
    // Recorded with each draw.
    Matrix4x4f matrix = Matrix4x4f::identity;
    Matrix4x4f view = Matrix4x4f::identity;
    int32_t key = 0;

    bool IsEmpty() const { return m_Draws.empty(); }
    void Record(VBO& vbo, const VertexChannelBindings& bindings, const DrawRange& range);
    // All draws have the state that is current. `areScaled` tells that their matrices change lengths.
    void Flush(GfxDeviceGLES& device, bool areScaled, bool canMerge);

 private:
    struct Draw {
        VBO* vbo;
        VertexChannelBindings bindings;
        DrawRange range;
        Matrix4x4f modelView;
        int32_t key;
    };

    static uint32_t GetUsedChannels(const Draw& draw);
    static bool IsSmall(const Draw& draw);
    // Draws `first` together with the following draws that can be merged with it. Returns the next one left.
    const Draw* FlushSmall(GfxDeviceGLES& device, const Draw* first, const Draw* end, bool areScaled);
    void AddVertices(const Draw& draw, uint32_t channelMask);
    void CorrectNormals(const Draw& draw, uint32_t channelMask);

    std::vector<Draw> m_Draws;
    // The draws being flushed. They are kept apart because drawing may flush again.
    std::vector<Draw> m_Flushing;
    std::vector<uint8_t> m_Vertices;
    std::vector<uint16_t> m_Indices;
};
