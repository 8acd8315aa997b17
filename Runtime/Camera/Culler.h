#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/Camera/Scene.h"
#include "Runtime/Math/Matrix4x4.h"

// What all cameras that see a renderer share of it.
struct VisibleRenderNode {
    Matrix4x4f worldMatrix = Matrix4x4f::identity;
    AABB bounds;  // in the space of the matrix
    // Null once the renderer has left the scene.
    SceneNode* sceneNode = nullptr;
    // The scale that is in the matrix, and whether it mirrors: TransformType bits.
    int32_t transformType = 0;
    // How many cullers found the renderer when they last looked.
    int32_t cameraCount = 0;
    // Matrix and bounds are no longer true.
    bool isOutdated = true;
    // A component of the game object wants "OnWillRenderObject".
    bool wantsWillRender = false;
    // For the culler at work.
    bool isMarked = false;
};

// The renderer that is being drawn, or told that it is visible; null at other times.
extern VisibleRenderNode* gCurrentVisibleRenderNode;

struct CullingParameters {
    Vector3f position;
    Matrix4x4f worldToClip;
    uint32_t cullingMask = 0xFFFFFFFF;
    // For each layer, how much further away than the far plane it ends; 0 ends it there.
    std::array<float, kLayerCount> layerFarPlaneOffsets{};
    bool useVisibilityTree = false;
    const IntermediateRenderers* ownRenderers = nullptr;
};

SceneQuery MakeSceneQuery(const CullingParameters& parameters);

// Finds what one camera sees and tells the renderers when they come into sight and go out of it.
class Culler {
 public:
    Culler();
    ~Culler();
    Culler(const Culler&) = delete;
    Culler& operator=(const Culler&) = delete;

    void Cull(const CullingParameters& parameters);
    // What the last Cull found, for the render queue. Renderers may have left the scene since then.
    const std::vector<VisibleRenderNode*>& GetVisibleNodes() const { return m_VisibleNodes; }
    // Sees nothing any more.
    void Flush();
    // Empties the list to be drawn, whose entries are valid for one picture only. No renderer is notified.
    void ClearVisibleNodes() { m_VisibleNodes.clear(); }

 private:
    void FindVisibleNodes(const CullingParameters& parameters);

    std::vector<VisibleRenderNode*> m_VisibleNodes;
    // Those of game objects among them: each counts this culler.
    std::vector<VisibleRenderNode*> m_CountedNodes;
    std::vector<SceneNode*> m_Found;
    bool m_IsCulling = false;
};

void FlushAllCullers();

// Around the culling and the rendering of a camera: until the last one ends, the records that their lists
// point at stay where they are.
void SetCullingInProgress(bool isInProgress);
class CullingScope {
 public:
    CullingScope() { SetCullingInProgress(true); }
    ~CullingScope() { SetCullingInProgress(false); }
    CullingScope(const CullingScope&) = delete;
    CullingScope& operator=(const CullingScope&) = delete;
};

// Keeps the records of renderers that a projector found by itself: to them it is one more camera, as long as
// this lives. Scripts that hear of it may take renderers out of the scene.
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
    // Those of game objects among them.
    std::vector<VisibleRenderNode*> m_CountedNodes;
};
