#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/GfxDevice/opengles/VBO.h"
#include "Runtime/Math/Matrix4x4.h"

class GfxDeviceGLES;

// For scripts that tune the merging of draws, or want to see what it reaches.
struct DynamicBatchingSettings {
    // Moving more vertices than these costs more than a draw call of their own.
    int32_t maxVerticesOfDraw = 300;
    bool hidesMergedDraws = false;
};
inline DynamicBatchingSettings gDynamicBatchingSettings;

// Draws that are recorded and go out together: small neighbours that look alike are moved to world space and
// drawn as one.
class DynamicBatching {
 public:
    bool isRecording = false;
    // What the next draws are recorded with, and the view through which all are seen.
    Matrix4x4f matrix = Matrix4x4f::identity;
    Matrix4x4f view = Matrix4x4f::identity;
    int32_t key = 0;

    bool IsEmpty() const { return m_Draws.empty(); }
    void Record(VBO& vbo, const VertexChannelBindings& bindings, const DrawRange& range);
    // `canMerge`: whether the state in force means the same for vertices in world space.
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
    // Draws the first one with all that can follow it in the same call; gives the first that is left.
    const Draw* FlushMerged(GfxDeviceGLES& device, const Draw* first, const Draw* end);
    void AddToMerged(const Draw& draw, uint32_t channelMask);

    std::vector<Draw> m_Draws;
    // Those on their way out, since drawing may flush again.
    std::vector<Draw> m_Flushing;
    std::vector<uint8_t> m_Vertices;
    std::vector<uint16_t> m_Indices;
};
