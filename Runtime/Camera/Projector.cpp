#include "Runtime/Camera/Projector.h"

#include <algorithm>
#include <cmath>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/BaseRenderer.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/FrustumTest.h"
#include "Runtime/Camera/ObjectRenderState.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TypeConversion.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/RenderQueues.h"
#include "Runtime/Shaders/Shader.h"

IMPLEMENT_ENGINE_CLASS(Projector, &Projector::InitializeClass)
REQUIRE_COMPONENT(Projector, Transform)

// After all opaque objects.
constexpr int32_t kProjectorQueue = kLastOpaqueQueue + 1;

static const FastPropertyName kProjector("_Projector");
static const FastPropertyName kProjectorDistance("_ProjectorDistance");
static const FastPropertyName kProjectorClip("_ProjectorClip");

void Projector::InitializeClass() {
    RegisterFieldRename("Projector", "m_IsOrthoGraphic", "m_Orthographic");
    RegisterFieldRename("Projector", "m_OrthoGraphicSize", "m_OrthographicSize");
}

template <class Context>
void Projector::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    if (transfer.IsVersion(1)) {
        transfer.Transfer(m_View, "m_Viewport");
    } else {
        transfer.Transfer(m_View.nearClip, "m_NearClipPlane");
        transfer.Transfer(m_View.farClip, "m_FarClipPlane");
        transfer.Transfer(m_View.fieldOfView, "m_FieldOfView", kMetaSetting);
        transfer.Transfer(m_View.aspect, "m_AspectRatio");
        transfer.Transfer(m_View.isOrthographic, "m_Orthographic");
        transfer.Align();
        transfer.Transfer(m_View.orthographicSize, "m_OrthographicSize");
    }
    transfer.Transfer(m_Material, "m_Material", kMetaSetting);
    transfer.Transfer(m_IgnoreLayers, "m_IgnoreLayers");
}
IMPLEMENT_ENGINE_FIELDS(Projector)

void Projector::Withdraw() {
    if (PeekManagerBySlot(kRenderManagerSlot)) GetRenderManager().RemoveRenderable(*this);
    Super::Withdraw();
}

void Projector::AddToManager() {
    GetRenderManager().AddRenderable(*this, kProjectorQueue);
}

void Projector::RemoveFromManager() {
    GetRenderManager().RemoveRenderable(*this);
}

namespace {

// A snapshot of the projector for one rendering, during which scripts may change or destroy it.
struct Projection {
    PPtr<Material> material;
    PPtr<Shader> shader;
    int32_t subShader = 0;

    Matrix4x4f worldToClip;
    Matrix4x4f worldToTexture;
    // These map a point to an x of 1 at the far plane, and of 0 at the projector or at its near plane
    // respectively.
    Matrix4x4f worldToDistance;
    Matrix4x4f worldToDepth;
};

Matrix4x4f MakeDepthMatrix(const Matrix4x4f& worldToLocal, float start, float end) {
    Matrix4x4f matrix = Matrix4x4f::identity;
    matrix.Get(0, 0) = 0;
    matrix.Get(0, 2) = 1;
    const float scale = 1 / (end - start);
    matrix.Scale({scale, scale, scale});
    matrix.Translate({-start, -start, -start});
    return matrix * worldToLocal;
}

void SetMatrices(Projection& projection, const Projector& projector) {
    const Matrix4x4f worldToLocal = FindSibling<Transform>(projector)->GetWorldToLocalMatrixNoScale();
    // The projector looks along its +z axis, and OpenGL's eye along -z.
    Matrix4x4f localToClip = projector.GetProjectionMatrix();
    localToClip.Scale({1, 1, -1});
    projection.worldToClip = localToClip * worldToLocal;

    localToClip.Scale({0.5f, 0.5f, 1});
    Matrix4x4f clipToTexture;
    clipToTexture.SetTranslate({0.5f, 0.5f, 0});
    projection.worldToTexture = clipToTexture * localToClip * worldToLocal;

    projection.worldToDistance = MakeDepthMatrix(worldToLocal, 0, projector.GetFar());
    projection.worldToDepth = MakeDepthMatrix(worldToLocal, projector.GetNear(), projector.GetFar());
}

// A frustum that is flat in any direction causes a division by zero.
bool HasExtent(const Projection& projection) {
    const auto isFinite = [](const Matrix4x4f& matrix) {
        return std::all_of(std::begin(matrix.m_Data), std::end(matrix.m_Data),
                           [](float value) { return std::isfinite(value); });
    };
    return isFinite(projection.worldToClip) && isFinite(projection.worldToDistance) &&
           isFinite(projection.worldToDepth);
}

// Finds the renderers inside both the projector's and the camera's frustum.
std::vector<SceneNode*> FindReceivers(const Projection& projection, uint32_t layers, const Camera& camera) {
    CullingParameters reached;
    reached.position = camera.GetPosition();
    reached.worldToClip = projection.worldToClip;
    reached.cullingMask = layers;
    reached.useVisibilityTree = true;
    reached.ownRenderers = &camera.GetIntermediateRenderers();
    std::vector<SceneNode*> receivers;
    GetScene().Cull(MakeSceneQuery(reached), receivers);

    CullingParameters seen;
    seen.worldToClip = camera.GetWorldToClipMatrix();
    seen.cullingMask = camera.GetCullingMask();
    seen.layerFarPlaneOffsets = camera.GetLayerFarPlaneOffsets();
    const FrustumTest seenFrustum(MakeSceneQuery(seen));
    // Games built for earlier versions expect no projection on meshes that scripts queue.
    static const int32_t firstVersionWithIntermediates = VersionStringToNumber("2.1a1");
    const bool takesIntermediates = GetBuildSettings().GetPackedVersion() >= firstVersionWithIntermediates;
    std::erase_if(receivers, [&](const SceneNode* node) {
        return !seenFrustum.IsVisible(node->bounds, node->layer) ||
               (!takesIntermediates && node->renderer->IsIntermediate());
    });
    return receivers;
}

void DrawSubsets(BaseRenderer& renderer) {
    for (int32_t i = 0; i < renderer.GetMaterialCount(); ++i) {
        const Material* material = renderer.GetMaterial(i);
        if (material && material->GetShader()->GetParsedShader().IgnoresProjectors()) continue;
        renderer.Render(renderer.GetSubsetIndex(i));
    }
}

void DrawReceiver(const Projection& projection, const VisibleRenderNode& receiver) {
    Material* material = projection.material;
    const Shader* shader = projection.shader;
    if (!material || !shader) return;
    PropertySheet& properties = material->GetProperties();
    properties.SetMatrix(kProjector, projection.worldToTexture * receiver.worldMatrix);
    properties.SetMatrix(kProjectorDistance, projection.worldToDistance * receiver.worldMatrix);
    properties.SetMatrix(kProjectorClip, projection.worldToDepth * receiver.worldMatrix);

    const Lumishade::SubShader* subShader = shader->GetParsedShader().GetSubShader(projection.subShader);
    const size_t passCount = subShader ? subShader->GetPasses().size() : 0;
    gGfxDevice->PushWorldMatrix();
    for (size_t pass = 0; pass < passCount; ++pass) {
        // A script pass may destroy the material, the shader or the receiver.
        material = projection.material;
        if (!material || !projection.shader) break;
        if (!material->SetPassWithShader(static_cast<int32_t>(pass), *projection.shader,
                                         projection.subShader) ||
            !receiver.sceneNode)
            continue;
        // After the pass, whose script may have drawn something else.
        gGfxDevice->SetBatchingMatrix(receiver.worldMatrix);
        SetupObjectScale(receiver.transformType);
        DrawSubsets(*receiver.sceneNode->renderer);
    }
    gGfxDevice->PopWorldMatrix();
}

}  // namespace

void Projector::Render(int32_t, Shader* replacementShader, const std::string& replacementTag) {
    Material* material = m_Material;
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    if (!material || !camera || !BitField{camera->GetCullingMask()}.Contains(GetGameObject()->GetLayer()))
        return;
    Projection projection;
    projection.material = m_Material;
    projection.shader = ResolveReplacementShader(*material->GetShader(), replacementShader, replacementTag,
                                                 projection.subShader);
    SetMatrices(projection, *this);
    if (!projection.shader || !HasExtent(projection)) return;

    const VisibleNodeHold receivers(FindReceivers(projection, ~m_IgnoreLayers.m_Bits, *camera));
    // The result must not depend on the previously drawn pass.
    SetupPassAmbient(true, {1, 1, 1, 1});
    gGfxDevice->BeginDynamicBatching(camera->GetWorldToCameraMatrix());
    for (const VisibleRenderNode* receiver : receivers.GetNodes())
        if (receiver->sceneNode) DrawReceiver(projection, *receiver);
    gGfxDevice->FlushRetainedDrawCalls();
    gGfxDevice->EndDynamicBatching();
}
