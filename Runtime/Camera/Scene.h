#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Frustum.h"

class BaseRenderer;
class DynamicBitset;
class IntermediateRenderer;
struct VisibleRenderNode;

namespace Orvel {
class Scene;
}  // namespace Orvel

// A renderer's entry in the scene tree.
struct SceneNode {
    AABB bounds;  // in world space
    BaseRenderer* renderer = nullptr;
    VisibleRenderNode* visibleNode = nullptr;  // while a camera sees it
    uint32_t layer = 0;
    // Null for renderers of one frame, which are in no cell.
    Orvel::Scene* scene = nullptr;
    uint32_t cell = 0;
    uint32_t indexInCell = 0;
};

// The renderers that scripts have queued for one frame.
using IntermediateRenderers = std::vector<std::unique_ptr<IntermediateRenderer>>;

// The parameters of a camera's or a projector's culling.
struct SceneQuery {
    // In world space, pointing inwards.
    Plane planes[kPlaneFrustumNum];
    // The distance of the far plane, planes[kPlaneFrustumFar].distance, for each layer.
    std::array<float, kLayerCount> layerFarDistances{};
    uint32_t cullingMask = 0xFFFFFFFF;
    // Skips the cells that the level's visibility data hides from `position`.
    bool useVisibilityTree = false;
    Vector3f position;
    // The renderers queued for this camera only.
    const IntermediateRenderers* ownRenderers = nullptr;
};

namespace Orvel {

// The spatial index of a level's renderers: a tree of boxes stored with the level. Each renderer is in the
// deepest box that contains it.
class Scene : public LevelGameManager {
    ENGINE_CLASS(Scene, LevelGameManager, 29)
    ENGINE_FIELDS

    explicit Scene(ObjectCreationMode mode);
    ~Scene() override;
    void Withdraw() override;

    SceneNode* AddRenderer(BaseRenderer& renderer);
    // Called when the renderer's bounds or layer have changed.
    void UpdateRendererNode(SceneNode& node);
    void UpdateRendererLayer(SceneNode& node);
    // Frees the node.
    void RemoveNode(SceneNode* node);

    // Appends the nodes that intersect the frustum: intermediate renderers first, then the others in an order
    // that is stable while nothing moves.
    void Cull(const SceneQuery& query, std::vector<SceneNode*>& found);

    // Queues a renderer for every camera in this frame.
    void AddIntermediateRenderer(std::unique_ptr<IntermediateRenderer> renderer);
    void DeleteIntermediateRenderers();

 private:
    // The data that culling reads, stored contiguously.
    struct Entry {
        AABB bounds;
        uint32_t layer;
        SceneNode* node;  // null after the renderer was removed
    };

    struct KDTreeNode {
        static constexpr const char* kTypeName = "KDTreeNode";
        template <class Context>
        void Transfer(Context& transfer);

        AABB m_Bounds;
        int32_t m_Children[2] = {-1, -1};
        std::vector<Entry> entries;
        uint32_t removedCount = 0;
    };

    struct KDTreeVisibilityNode {
        static constexpr const char* kTypeName = "KDTreeVisibilityNode";
        template <class Context>
        void Transfer(Context& transfer);

        AABB m_Bounds;
        int32_t m_Children[2] = {-1, -1};
        int32_t m_VisibleDataIndex = 0;
        int32_t m_VisibleDataSize = 0;
    };

    uint32_t FindContainingCell(const AABB& box) const;
    void AddToCell(SceneNode& node);
    void RemoveFromCell(const SceneNode& node);
    static void CloseGaps(KDTreeNode& cell);
    std::vector<SceneNode*> TakeAllNodes();

    DynamicBitset FindVisibleCells(const SceneQuery& query) const;
    void RepairTrees();

    // The first is the root; there is always one.
    std::vector<KDTreeNode> m_KDTree;
    // Regions of the level, each with the cells that can be seen from there.
    std::vector<KDTreeVisibilityNode> m_VisibilityKDTree;
    std::vector<int32_t> m_VisibleData;
    IntermediateRenderers m_IntermediateRenderers;
};

Scene& GetScene();

}  // namespace Orvel

using Orvel::GetScene;
using Orvel::Scene;
