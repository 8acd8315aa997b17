#include "Runtime/Camera/Culler.h"

#include <utility>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Utilities/MemoryPool.h"
#include "Runtime/Utilities/Report.h"

static const MessageIdentifier kOnWillRenderObject("OnWillRenderObject", kScriptMessage);

VisibleRenderNode* gCurrentVisibleRenderNode = nullptr;

static int s_CullingInProgress = 0;
// No camera sees these any more, but a rendering in progress may still point at them.
static std::vector<VisibleRenderNode*> s_ReleasedNodes;

static MemoryPool& GetNodePool() {
    // Never destroyed: cullers may live as long as the program.
    static MemoryPool& pool = *new MemoryPool(sizeof(VisibleRenderNode), 256, "SceneSlot");
    return pool;
}

static std::vector<Culler*>& GetCullers() {
    static std::vector<Culler*> cullers;
    return cullers;
}

static void FreeReleasedNodes() {
    for (VisibleRenderNode* node : s_ReleasedNodes) GetNodePool().Deallocate(node);
    s_ReleasedNodes.clear();
}

void SetCullingInProgress(bool isInProgress) {
    s_CullingInProgress += isInProgress ? 1 : -1;
    if (s_CullingInProgress == 0) FreeReleasedNodes();
}

static void ReleaseVisibleRenderNode(VisibleRenderNode& visible) {
    if (--visible.cameraCount > 0) return;
    s_ReleasedNodes.push_back(&visible);
    SceneNode* node = std::exchange(visible.sceneNode, nullptr);
    // A renderer that left the scene was notified when it left.
    if (!node) return;
    node->visibleNode = nullptr;
    node->renderer->OnBecameInvisible();
}

Culler::Culler() {
    GetCullers().push_back(this);
}

Culler::~Culler() {
    Flush();
    std::erase(GetCullers(), this);
}

void Culler::Cull(const CullingParameters& parameters) {
    if (m_IsCulling) {
        ReportError("Recursive culling with the same camera is not possible");
        return;
    }
    const CullingScope scope;
    m_IsCulling = true;
    FindVisibleNodes(parameters);
    m_IsCulling = false;
}

SceneQuery MakeSceneQuery(const CullingParameters& parameters) {
    SceneQuery query;
    ExtractProjectionPlanes(parameters.worldToClip, query.planes);
    const float farDistance = query.planes[kPlaneFrustumFar].distance;
    for (size_t layer = 0; layer < query.layerFarDistances.size(); ++layer)
        query.layerFarDistances[layer] = farDistance + parameters.layerFarPlaneOffsets[layer];
    query.cullingMask = parameters.cullingMask;
    query.useVisibilityTree = parameters.useVisibilityTree;
    query.position = parameters.position;
    query.ownRenderers = parameters.ownRenderers;
    return query;
}

static VisibleRenderNode* CreateVisibleRenderNode(SceneNode& node) {
    auto* visible = new (GetNodePool().AllocateElement()) VisibleRenderNode;
    visible->sceneNode = &node;
    node.visibleNode = visible;
    return visible;
}

static void Refresh(VisibleRenderNode& visible) {
    if (visible.isOutdated && visible.sceneNode) visible.sceneNode->renderer->UpdateTransformInfo(visible);
    visible.isOutdated = false;
}

// Returns the renderer's up-to-date visible node. A newly created node is appended to `appeared`.
static VisibleRenderNode& RefreshVisibleRenderNode(SceneNode& node,
                                                   std::vector<VisibleRenderNode*>& appeared) {
    if (!node.visibleNode) appeared.push_back(CreateVisibleRenderNode(node));
    Refresh(*node.visibleNode);
    return *node.visibleNode;
}

static void BecomeVisible(VisibleRenderNode& visible) {
    // Another renderer's callback may have removed this one.
    if (!visible.sceneNode) return;
    gCurrentVisibleRenderNode = &visible;
    visible.sceneNode->renderer->OnBecameVisible();
    gCurrentVisibleRenderNode = nullptr;
}

// The callbacks run scripts, which may change the scene or render other cameras, so all lists are completed
// before the first callback.
void Culler::FindVisibleNodes(const CullingParameters& parameters) {
    m_Found.clear();
    if (parameters.cullingMask != 0) GetScene().Cull(MakeSceneQuery(parameters), m_Found);

    std::vector<VisibleRenderNode*> lost;
    lost.swap(m_CountedNodes);
    for (VisibleRenderNode* visible : lost) visible->isMarked = true;

    m_VisibleNodes.clear();
    std::vector<VisibleRenderNode*> appeared;
    std::vector<VisibleRenderNode*> willRender;
    for (SceneNode* node : m_Found) {
        VisibleRenderNode& visible = RefreshVisibleRenderNode(*node, appeared);
        m_VisibleNodes.push_back(&visible);
        if (!node->scene) continue;
        if (!visible.isMarked) ++visible.cameraCount;
        visible.isMarked = false;
        m_CountedNodes.push_back(&visible);
        if (visible.wantsWillRender) willRender.push_back(&visible);
    }
    std::erase_if(lost, [](VisibleRenderNode* visible) { return !std::exchange(visible->isMarked, false); });

    for (VisibleRenderNode* visible : appeared) BecomeVisible(*visible);
    for (VisibleRenderNode* visible : lost) ReleaseVisibleRenderNode(*visible);
    for (const VisibleRenderNode* visible : willRender)
        if (visible->sceneNode)
            static_cast<Renderer*>(visible->sceneNode->renderer)
                ->DispatchMessageToGameObject(kOnWillRenderObject, {});
    // The scripts may have turned objects towards this camera.
    for (VisibleRenderNode* visible : m_VisibleNodes) Refresh(*visible);
}

void Culler::Flush() {
    m_VisibleNodes.clear();
    std::vector<VisibleRenderNode*> lost;
    lost.swap(m_CountedNodes);
    for (VisibleRenderNode* visible : lost) ReleaseVisibleRenderNode(*visible);
    if (s_CullingInProgress == 0) FreeReleasedNodes();
}

void FlushAllCullers() {
    if (s_CullingInProgress > 0)
        ReportError(
            "Flushing Culler but we havent completed rendering. Are you setting material.shader inside of "
            "a Render call?");
    // A copy, since OnBecameInvisible may create cameras.
    for (Culler* culler : std::vector(GetCullers())) culler->Flush();
}

VisibleNodeHold::VisibleNodeHold(const std::vector<SceneNode*>& nodes) {
    std::vector<VisibleRenderNode*> appeared;
    for (SceneNode* node : nodes) {
        VisibleRenderNode& visible = RefreshVisibleRenderNode(*node, appeared);
        m_Nodes.push_back(&visible);
        if (!node->scene) continue;
        ++visible.cameraCount;
        m_CountedNodes.push_back(&visible);
    }
    for (VisibleRenderNode* visible : appeared) BecomeVisible(*visible);
}

VisibleNodeHold::~VisibleNodeHold() {
    for (VisibleRenderNode* visible : m_CountedNodes) ReleaseVisibleRenderNode(*visible);
}
