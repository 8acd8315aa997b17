#include "Runtime/Camera/Scene.h"

#include <algorithm>
#include <utility>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/FrustumTest.h"
#include "Runtime/Camera/IntermediateRenderer.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/DynamicBitset.h"
#include "Runtime/Utilities/Report.h"

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(Scene)

Scene& GetScene() {
    return *static_cast<Scene*>(GetManagerBySlot(kSceneSlot));
}

Scene::Scene(ObjectCreationMode mode) : LevelGameManager(mode), m_KDTree(1) {}

Scene::~Scene() = default;

void Scene::Withdraw() {
    // Renderers that outlive the level re-enter the next level's scene.
    for (KDTreeNode& cell : m_KDTree)
        for (const Entry& entry : cell.entries)
            if (entry.node) entry.node->renderer->OnSceneDestroyed();
    Super::Withdraw();
}

// ---- Nodes

SceneNode* Scene::AddRenderer(BaseRenderer& renderer) {
    SceneNode* node = new SceneNode;
    node->bounds = renderer.GetSceneBounds();
    node->renderer = &renderer;
    node->layer = renderer.GetLayer();
    node->scene = this;
    node->cell = FindContainingCell(node->bounds);
    AddToCell(*node);
    return node;
}

void Scene::UpdateRendererNode(SceneNode& node) {
    node.bounds = node.renderer->GetSceneBounds();
    if (node.visibleNode) node.visibleNode->isOutdated = true;
    const uint32_t cell = FindContainingCell(node.bounds);
    if (cell == node.cell) {
        m_KDTree[cell].entries[node.indexInCell].bounds = node.bounds;
        return;
    }
    RemoveFromCell(node);
    node.cell = cell;
    AddToCell(node);
}

void Scene::UpdateRendererLayer(SceneNode& node) {
    node.layer = node.renderer->GetLayer();
    m_KDTree[node.cell].entries[node.indexInCell].layer = node.layer;
}

void Scene::RemoveNode(SceneNode* node) {
    if (node->visibleNode) node->visibleNode->sceneNode = nullptr;
    RemoveFromCell(*node);
    delete node;
}

// A box outside the root's bounds belongs to the root. If both children contain the box, the first wins.
uint32_t Scene::FindContainingCell(const AABB& box) const {
    uint32_t cell = 0;
    while (true) {
        const int32_t* children = m_KDTree[cell].m_Children;
        const int32_t* end = children + 2;
        const int32_t* child = std::find_if(children, end, [&](int32_t index) {
            return index != -1 && box.IsContainedIn(m_KDTree[static_cast<size_t>(index)].m_Bounds);
        });
        if (child == end) return cell;
        cell = static_cast<uint32_t>(*child);
    }
}

void Scene::AddToCell(SceneNode& node) {
    KDTreeNode& cell = m_KDTree[node.cell];
    std::vector<Entry>& entries = cell.entries;
    // Culling closes gaps too, but no camera may be looking at this cell.
    if (cell.removedCount > entries.size() / 2) CloseGaps(cell);
    node.indexInCell = static_cast<uint32_t>(entries.size());
    entries.push_back({node.bounds, node.layer, &node});
}

// Leaves a gap, so that the other entries keep their order without being moved.
void Scene::RemoveFromCell(const SceneNode& node) {
    KDTreeNode& cell = m_KDTree[node.cell];
    cell.entries[node.indexInCell].node = nullptr;
    ++cell.removedCount;
}

void Scene::CloseGaps(KDTreeNode& cell) {
    if (cell.removedCount == 0) return;
    std::erase_if(cell.entries, [](const Entry& entry) { return !entry.node; });
    for (size_t i = 0; i < cell.entries.size(); ++i)
        cell.entries[i].node->indexInCell = static_cast<uint32_t>(i);
    cell.removedCount = 0;
}

std::vector<SceneNode*> Scene::TakeAllNodes() {
    std::vector<SceneNode*> nodes;
    for (KDTreeNode& cell : m_KDTree) {
        CloseGaps(cell);
        for (const Entry& entry : cell.entries) nodes.push_back(entry.node);
        cell.entries.clear();
    }
    return nodes;
}

// ---- Queries

static void FindIntermediateRenderers(const IntermediateRenderers& renderers, const FrustumTest& frustum,
                                      std::vector<SceneNode*>& found) {
    for (const std::unique_ptr<IntermediateRenderer>& renderer : renderers) {
        SceneNode& node = renderer->GetNode();
        if (frustum.IsVisible(node.bounds, node.layer)) found.push_back(&node);
    }
}

void Scene::Cull(const SceneQuery& query, std::vector<SceneNode*>& found) {
    const FrustumTest frustum(query);
    FindIntermediateRenderers(m_IntermediateRenderers, frustum, found);
    if (query.ownRenderers) FindIntermediateRenderers(*query.ownRenderers, frustum, found);

    const DynamicBitset visibleCells = FindVisibleCells(query);
    const bool areAllVisible = visibleCells.Count() == 0;
    std::vector<uint32_t> cells = {0};
    while (!cells.empty()) {
        KDTreeNode& cell = m_KDTree[cells.back()];
        cells.pop_back();
        CloseGaps(cell);
        for (const Entry& entry : cell.entries)
            if (frustum.IsVisible(entry.bounds, entry.layer)) found.push_back(entry.node);
        // Pushed in reverse, so that the first child is visited first.
        for (const int32_t child : {cell.m_Children[1], cell.m_Children[0]}) {
            if (child == -1) continue;
            const uint32_t index = static_cast<uint32_t>(child);
            if ((areAllVisible || visibleCells.Test(index)) && frustum.IsVisible(m_KDTree[index].m_Bounds))
                cells.push_back(index);
        }
    }
}

// Returns an empty set if the level has no visibility data for the position.
DynamicBitset Scene::FindVisibleCells(const SceneQuery& query) const {
    if (!query.useVisibilityTree || m_VisibilityKDTree.empty() ||
        !m_VisibilityKDTree[0].m_Bounds.IsInside(query.position))
        return DynamicBitset();
    DynamicBitset cells(static_cast<uint32_t>(m_KDTree.size()));
    bool hasData = false;
    std::vector<int32_t> regions = {0};
    while (!regions.empty()) {
        const KDTreeVisibilityNode& region = m_VisibilityKDTree[static_cast<size_t>(regions.back())];
        regions.pop_back();
        for (int32_t i = 0; i < region.m_VisibleDataSize; ++i)
            cells.Set(
                static_cast<uint32_t>(m_VisibleData[static_cast<size_t>(region.m_VisibleDataIndex + i)]));
        hasData |= region.m_VisibleDataSize > 0;
        for (const int32_t child : region.m_Children)
            if (child != -1 &&
                m_VisibilityKDTree[static_cast<size_t>(child)].m_Bounds.IsInside(query.position))
                regions.push_back(child);
    }
    return hasData ? cells : DynamicBitset();
}

// ---- Renderers of one frame

void Scene::AddIntermediateRenderer(std::unique_ptr<IntermediateRenderer> renderer) {
    m_IntermediateRenderers.push_back(std::move(renderer));
}

void Scene::DeleteIntermediateRenderers() {
    m_IntermediateRenderers.clear();
}

// ---- Stored form

template <class Context>
void Scene::KDTreeNode::Transfer(Context& transfer) {
    transfer.Transfer(m_Bounds, "m_Bounds");
    transfer.TransferAs("SInt32", m_Children[0], "m_Children[0]");
    transfer.TransferAs("SInt32", m_Children[1], "m_Children[1]");
}

template <class Context>
void Scene::KDTreeVisibilityNode::Transfer(Context& transfer) {
    transfer.Transfer(m_Bounds, "m_Bounds");
    transfer.Transfer(m_Children[0], "m_Children[0]");
    transfer.Transfer(m_Children[1], "m_Children[1]");
    transfer.TransferAs("SInt32", m_VisibleDataIndex, "m_VisibleDataIndex");
    transfer.TransferAs("SInt32", m_VisibleDataSize, "m_VisibleDataSize");
}

template <class Context>
void Scene::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    std::vector<SceneNode*> nodes;
    if (Context::kIsReading) nodes = TakeAllNodes();
    transfer.Transfer(m_KDTree, "m_KDTree");
    transfer.Transfer(m_VisibilityKDTree, "m_VisibilityKDTree");
    transfer.Transfer(m_VisibleData, "m_VisibleData");
    if (!Context::kIsReading) return;
    RepairTrees();
    for (SceneNode* node : nodes) {
        node->cell = FindContainingCell(node->bounds);
        AddToCell(*node);
    }
}
IMPLEMENT_ENGINE_FIELDS(Scene)

// Removes the child links that are out of range or form a cycle. Returns false if there were any.
template <class Node>
static bool KeepTree(std::vector<Node>& nodes) {
    bool isTree = true;
    std::vector<bool> isReached(nodes.size());
    std::vector<size_t> unvisited;
    if (!nodes.empty()) {
        isReached[0] = true;
        unvisited.push_back(0);
    }
    while (!unvisited.empty()) {
        Node& node = nodes[unvisited.back()];
        unvisited.pop_back();
        for (int32_t& child : node.m_Children) {
            if (child == -1) continue;
            const size_t index = static_cast<size_t>(child);
            if (index < nodes.size() && !isReached[index]) {
                isReached[index] = true;
                unvisited.push_back(index);
            } else {
                child = -1;
                isTree = false;
            }
        }
    }
    return isTree;
}

void Scene::RepairTrees() {
    bool isSound = KeepTree(m_KDTree);
    isSound &= KeepTree(m_VisibilityKDTree);
    if (m_KDTree.empty()) m_KDTree.resize(1);
    for (int32_t& cell : m_VisibleData) {
        if (cell >= 0 && static_cast<size_t>(cell) < m_KDTree.size()) continue;
        cell = 0;
        isSound = false;
    }
    for (KDTreeVisibilityNode& region : m_VisibilityKDTree) {
        const int64_t end = int64_t{region.m_VisibleDataIndex} + region.m_VisibleDataSize;
        if (region.m_VisibleDataIndex >= 0 && region.m_VisibleDataSize >= 0 &&
            end <= static_cast<int64_t>(m_VisibleData.size()))
            continue;
        region.m_VisibleDataSize = 0;
        isSound = false;
    }
    if (!isSound) ReportError("The scene's tree is damaged: links that lead nowhere are left out.", this);
}

}  // namespace Orvel
