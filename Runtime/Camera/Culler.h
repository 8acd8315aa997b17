#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/Camera/Scene.h"
#include "Runtime/Math/Matrix4x4.h"

// The data of a visible renderer, shared by all cameras that see it.
struct VisibleRenderNode {
    Matrix4x4f worldMatrix = Matrix4x4f::identity;
    AABB bounds;  // in the space of the matrix
    // Null once the renderer has left the scene.
    SceneNode* sceneNode = nullptr;
    TransformType transformType = kNoScale;
    // The number of cullers whose last result includes the renderer.
    int32_t cameraCount = 0;
    // The matrix and bounds need to be recomputed.
    bool isOutdated = true;
    // Whether a component of the game object handles "OnWillRenderObject".
    bool wantsWillRender = false;
    // Scratch flag of the running culler.
    bool isMarked = false;
};

// The renderer being drawn or notified that it became visible; null otherwise.
extern VisibleRenderNode* gCurrentVisibleRenderNode;

struct CullingParameters {
    Vector3f position;
    Matrix4x4f worldToClip;
    uint32_t cullingMask = 0xFFFFFFFF;
    // Each layer's culling distance minus the far plane's.
    std::array<float, kLayerCount> layerFarPlaneOffsets{};
    bool useVisibilityTree = false;
    const IntermediateRenderers* ownRenderers = nullptr;
};

SceneQuery MakeSceneQuery(const CullingParameters& parameters);

// Finds the renderers that one camera sees, and notifies them when they become visible or invisible.
class Culler {
 public:
    Culler();
    ~Culler();
    Culler(const Culler&) = delete;
    Culler& operator=(const Culler&) = delete;

    void Cull(const CullingParameters& parameters);
    // The result of the last Cull. Renderers may have left the scene since then.
    const std::vector<VisibleRenderNode*>& GetVisibleNodes() const { return m_VisibleNodes; }
    // Releases all visible nodes, as if the camera saw nothing.
    void Flush();
    // Empties the list to be drawn, whose entries are valid for one picture only. No renderer is notified.
    void ClearVisibleNodes() { m_VisibleNodes.clear(); }

 private:
    void FindVisibleNodes(const CullingParameters& parameters);

    std::vector<VisibleRenderNode*> m_VisibleNodes;
    // The visible nodes of renderer components, whose cameraCount includes this culler.
    std::vector<VisibleRenderNode*> m_CountedNodes;
    std::vector<SceneNode*> m_Found;
    bool m_IsCulling = false;
};

void FlushAllCullers();

// Brackets a camera's culling or rendering, and may nest. Released visible nodes are freed only when the
// outermost one ends.
void SetCullingInProgress(bool isInProgress);
class CullingScope {
 public:
    CullingScope() { SetCullingInProgress(true); }
    ~CullingScope() { SetCullingInProgress(false); }
    CullingScope(const CullingScope&) = delete;
    CullingScope& operator=(const CullingScope&) = delete;
};

// Keeps renderers visible for its lifetime, as one more camera would; projectors use it. The visibility
// callbacks may remove renderers from the scene.
class VisibleNodeHold {
 public:
    explicit VisibleNodeHold(const std::vector<SceneNode*>& nodes);
    ~VisibleNodeHold();
    VisibleNodeHold(const VisibleNodeHold&) = delete;
    VisibleNodeHold& operator=(const VisibleNodeHold&) = delete;

    const std::vector<VisibleRenderNode*>& GetNodes() const { return m_Nodes; }

 private:
    const CullingScope m_Scope;
    std::vector<VisibleRenderNode*> m_Nodes;
    // The nodes of renderer components, whose cameraCount includes this hold.
    std::vector<VisibleRenderNode*> m_CountedNodes;
};
