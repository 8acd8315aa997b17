#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Runtime/Camera/LightSelection.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector3.h"

class Shader;
struct VisibleRenderNode;

namespace Orvel {
class Material;
}

// How a camera wants its queue drawn.
struct RenderQueueView {
    Vector3f cameraPosition;
    Matrix4x4f worldToCamera;
    bool isOrthographic = false;
    // Draws everything in place of the materials' own shaders, where the tag allows it.
    Shader* replacementShader = nullptr;
    std::string replacementTag;
};

// A material of a renderer, as it takes part in the order of drawing.
struct RenderQueueEntry {
    Orvel::Material* material;
    int32_t materialID;
    int32_t queue;
    uint32_t subset;
    int32_t staticBatchKey;
    // Rises towards the camera.
    float sortKey;
};

// What else is needed to draw an entry.
struct RenderObjectData {
    VisibleRenderNode* visibleNode;
    Shader* shader;
    int32_t subShader;
    ColorRGBAf color;
    LightBlock lights;
};

// One pass of an entry.
struct RenderPassItem {
    uint32_t entry;
    uint16_t pass;
    bool isLit;
    // The first that is drawn of its entry.
    bool isFirstPass;
};

// Draws what a camera sees: material by material, pass by pass, in the order that gives the right picture
// with the fewest changes of state.
class RenderQueue {
 public:
    // Draws the renderers, and between them the renderables of the render manager.
    void BuildRenderQueue(const std::vector<VisibleRenderNode*>& visibleNodes, const RenderQueueView& view);

 private:
    struct Run;

    void AddRenderer(VisibleRenderNode& visible, const RenderQueueView& view);
    void AddPasses(uint32_t entry);
    void Sort();
    bool IsLess(const RenderPassItem& a, const RenderPassItem& b) const;
    void DrawRenderQueue(const RenderQueueView& view);

    std::vector<RenderQueueEntry> m_Entries;
    std::vector<RenderObjectData> m_Objects;  // one for each entry
    std::vector<SelectedLight> m_Lights;
    std::vector<RenderPassItem> m_Items;
    bool m_IsDrawing = false;
};
