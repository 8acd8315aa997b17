#include "Runtime/Camera/RenderLayers/Skybox.h"

#include <cmath>
#include <cstring>

#include "External/lumishade/Library/IntShader.h"
#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/ObjectRenderState.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/opengles/DynamicVBO.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"

IMPLEMENT_ENGINE_CLASS(Skybox)
ALLOW_MULTIPLE_COMPONENTS(Skybox)

template <class Context>
void Skybox::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_CustomSkybox, "m_CustomSkybox", kMetaSetting);
}
IMPLEMENT_ENGINE_FIELDS(Skybox)

Material* Skybox::GetMaterial() const {
    return m_CustomSkybox;
}

void Skybox::SetMaterial(Material* material) {
    m_CustomSkybox = material;
}

namespace {

struct SkyVertex {
    Vector3f position;
    float u, v;
};
using SkyQuad = SkyVertex[4];

constexpr size_t kFaceCount = 6;
constexpr SkyQuad kFaces[kFaceCount] = {
    {{{-1, 1, 1}, 0, 1}, {{1, 1, 1}, 1, 1}, {{1, -1, 1}, 1, 0}, {{-1, -1, 1}, 0, 0}},
    {{{1, 1, -1}, 0, 1}, {{-1, 1, -1}, 1, 1}, {{-1, -1, -1}, 1, 0}, {{1, -1, -1}, 0, 0}},
    {{{1, 1, 1}, 0, 1}, {{1, 1, -1}, 1, 1}, {{1, -1, -1}, 1, 0}, {{1, -1, 1}, 0, 0}},
    {{{-1, 1, -1}, 0, 1}, {{-1, 1, 1}, 1, 1}, {{-1, -1, 1}, 1, 0}, {{-1, -1, -1}, 0, 0}},
    {{{-1, 1, -1}, 0, 1}, {{1, 1, -1}, 1, 1}, {{1, 1, 1}, 1, 0}, {{-1, 1, 1}, 0, 0}},
    {{{-1, -1, 1}, 0, 1}, {{1, -1, 1}, 1, 1}, {{1, -1, -1}, 1, 0}, {{-1, -1, -1}, 0, 0}},
};
constexpr SkyQuad kBackground = {
    {{-1, 1, 0}, 0, 1}, {{1, 1, 0}, 1, 1}, {{1, -1, 0}, 1, 0}, {{-1, -1, 0}, 0, 0}};

// Just below 1 / sqrt(3): the corners of the cube stay inside the far plane.
constexpr float kCubeSize = 0.576f;

// The material and shader that draw the skybox.
struct SkyPainter {
    Material& material;
    Shader& shader;
    int32_t subShader;
    bool clearsDepth;

    void DrawQuad(const SkyQuad& quad, int32_t pass) const {
        constexpr uint32_t kPositionAndTexCoord = 1 << kChannelVertex | 1 << kChannelTexCoord0;
        DynamicVBO& buffer = gGfxDevice->GetDynamicVBO();
        void* vertices;
        void* indices;
        if (!buffer.GetChunk(kPositionAndTexCoord, 4, 0, kDrawQuads, &vertices, &indices)) return;
        std::memcpy(vertices, quad, sizeof quad);
        buffer.ReleaseChunk(4, 0);
        if (!material.SetPassWithShader(pass, shader, subShader)) return;
        // Without a clear before it, the sky overwrites the depth buffer; otherwise it only tests against it.
        gGfxDevice->SetDepthState(clearsDepth ? kDepthWriteOn : kDepthWriteOff,
                                  clearsDepth ? kCompareAlways : kCompareLessEqual);
        buffer.DrawChunk(GetCurrentPassChannelBindings());
        // The depth state was changed behind the pass's back, so the next pass must send its own again.
        gCurrentPassSheet = nullptr;
    }
};

// A script may have set an oblique far plane, which would clip the cube.
bool HasStraightFarPlane(const Matrix4x4f& projection) {
    Matrix4x4f toView;
    if (!InvertMatrix4x4(projection, toView)) return false;
    Vector3f corners[4];
    toView.ProjectPoint({-1, -1, 1}, corners[0]);
    toView.ProjectPoint({-1, 1, 1}, corners[1]);
    toView.ProjectPoint({1, -1, 1}, corners[2]);
    toView.ProjectPoint({1, 1, 1}, corners[3]);
    const float mean = (corners[0].z + corners[1].z + corners[2].z + corners[3].z) / 4;
    return std::abs(corners[0].z - mean) < 1e-6f;
}

void DrawCube(const SkyPainter& painter, const Camera& camera) {
    gGfxDevice->PushMatrices();
    if (!camera.IsProjectionAutomatic() && !HasStraightFarPlane(camera.GetProjectionMatrix()))
        gGfxDevice->SetProjectionMatrix(camera.CalculateProjectionMatrix());
    Matrix4x4f toWorld;
    const float size = camera.GetFar() * kCubeSize;
    toWorld.SetScale({size, size, size});
    toWorld.SetTranslation(camera.GetPosition());
    gGfxDevice->MultiplyWorldMatrix(toWorld);
    for (size_t face = 0; face < kFaceCount; ++face)
        painter.DrawQuad(kFaces[face], static_cast<int32_t>(face));
    gGfxDevice->PopMatrices();
}

void DrawBackground(const SkyPainter& painter) {
    gGfxDevice->PushMatrices();
    gGfxDevice->SetProjectionMatrix(Matrix4x4f::identity);
    gGfxDevice->LoadIdentityWorld();
    painter.DrawQuad(kBackground, 0);
    gGfxDevice->PopMatrices();
}

}  // namespace

void Skybox::DrawSky(Material* material, bool clearsDepth, Shader* replacementShader,
                     const std::string& replacementTag) {
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    if (!material || !camera) return;
    int32_t subShaderIndex;
    Shader* shader =
        ResolveReplacementShader(*material->GetShader(), replacementShader, replacementTag, subShaderIndex);
    if (!shader) return;
    const Lumishade::SubShader* subShader = shader->GetParsedShader().GetSubShader(subShaderIndex);
    if (!subShader) return;

    gGfxDevice->SetPolygonOffsetBias(0, 0);
    const SkyPainter painter{*material, *shader, subShaderIndex, clearsDepth};
    if (subShader->GetSupportedPassCount() == kFaceCount) {
        DrawCube(painter, *camera);
    } else {
        DrawBackground(painter);
    }
}
