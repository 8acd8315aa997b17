#include "Runtime/Filters/Particles/ParticleRenderer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Filters/Particles/ParticleEmitter.h"
#include "Runtime/Filters/Particles/ParticleQuads.h"
#include "Runtime/GfxDevice/opengles/DynamicVBO.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Shaders/Shader.h"

IMPLEMENT_ENGINE_CLASS(ParticleRenderer)

// The texture's tiles are stored as a group.
struct ParticleRenderer::UVAnimation {
    static constexpr const char* kTypeName = "UVAnimation";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(renderer.xTile, "x Tile", kMetaSetting);
        transfer.Transfer(renderer.yTile, "y Tile", kMetaSetting);
        transfer.Transfer(renderer.cycles, "cycles", kMetaSetting);
    }
    ParticleRenderer& renderer;
};

template <class Context>
void ParticleRenderer::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(cameraVelocityScale, "m_CameraVelocityScale");
    transfer.Transfer(renderMode, "m_StretchParticles", kMetaSetting);
    transfer.Transfer(lengthScale, "m_LengthScale", kMetaSetting);
    transfer.Transfer(velocityScale, "m_VelocityScale");
    transfer.Transfer(maxParticleSize, "m_MaxParticleSize");
    transfer.Transfer(heightCurve, "m_HeightCurve", kMetaInternal);
    transfer.Transfer(widthCurve, "m_WidthCurve", kMetaInternal);
    transfer.Transfer(rotationCurve, "m_RotationCurve", kMetaInternal);
    if (transfer.IsCurrentVersion()) {
        UVAnimation uvAnimation{*this};
        transfer.Transfer(uvAnimation, "UV Animation");
    } else {
        // Version 1 sheets had one row.
        transfer.Transfer(xTile, "m_AnimatedTextureCount");
    }
}
IMPLEMENT_ENGINE_FIELDS(ParticleRenderer)

// There is nothing to draw until an emitter has particles.
ParticleRenderer::ParticleRenderer(ObjectCreationMode mode) : Renderer(mode) {
    SetOwnerVisible(false);
}

void ParticleRenderer::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    UpdateTiles();
}

void ParticleRenderer::CheckConsistency() {
    Super::CheckConsistency();
    maxParticleSize = std::max(0.0f, maxParticleSize);
    xTile = std::max(1, xTile);
    yTile = std::max(1, yTile);
    cycles = std::max(0.0f, cycles);
}

void ParticleRenderer::UpdateTiles() {
    const int32_t columns = xTile = std::max(1, xTile);
    const int32_t rows = yTile = std::max(1, yTile);
    // Files and scripts may ask for any number.
    constexpr int64_t kMaxTileCount = 65536;
    const int64_t count = std::min(static_cast<int64_t>(columns) * rows, kMaxTileCount);
    m_Tiles.clear();
    if (count == 1) return;
    const float width = 1 / static_cast<float>(columns);
    const float height = 1 / static_cast<float>(rows);
    for (int32_t i = 0; i < count; ++i) {
        const float column = static_cast<float>(i % columns);
        const float row = static_cast<float>(i / columns);
        m_Tiles.push_back({column * width, 1 - (row + 1) * height, width, height});
    }
}

// ---- Bounds

void ParticleRenderer::UpdateSceneNode() {
    const ParticleEmitter* emitter = FindSibling<ParticleEmitter>(*this);
    SetOwnerVisible(emitter && emitter->GetParticleCount() > 0);
    Super::UpdateSceneNode();
}

// The largest value of the size curves, at least `minimum`. Curves with fewer than two keys are ignored.
static float GetLargestValue(const ParticleRenderer& renderer, float minimum) {
    float largest = minimum;
    for (const AnimationCurve<float>* curve : {&renderer.widthCurve, &renderer.heightCurve})
        if (curve->GetKeyCount() > 1)
            for (const Keyframe<float>& key : curve->GetKeys()) largest = std::max(largest, key.value);
    return largest;
}

AABB ParticleRenderer::GetParticleBounds() const {
    ParticleEmitter* emitter = FindSibling<ParticleEmitter>(*this);
    if (!emitter || emitter->GetParticleCount() == 0) return {};
    MinMaxAABB bounds = emitter->GetInfo().bounds;
    const bool isStretched = renderMode == kStretch || renderMode == kStretchForward;
    const float direction = renderMode == kStretch ? -1 : 1;
    // Scripts emit particles of any size.
    float largestSize = 0;
    const Particles& particles = emitter->AccessParticles();
    for (size_t i = 0; i < particles.GetCount(); ++i) {
        const ParticleData& particle = particles.data[i];
        largestSize = std::max(largestSize, particle.size);
        const float speedSquared = SqrMagnitude(particle.velocity);
        if (!isStretched || !(speedSquared > Vector3f::epsilon)) continue;
        const float stretch = velocityScale + lengthScale * particle.size / std::sqrt(speedSquared);
        bounds.Encapsulate(particles.positions[i] + particle.velocity * (direction * stretch));
    }
    if (renderMode == kHorizontalBillboard || renderMode == kVerticalBillboard) {
        largestSize += GetLargestValue(*this, 0);
    } else if (!isStretched) {
        largestSize *= GetLargestValue(*this, 1);
    }
    // The corners of a turned square lie further out.
    if (!isStretched && rotationCurve.GetKeyCount() > 1) largestSize *= std::numbers::sqrt2_v<float>;
    AABB box = bounds.ToAABB();
    box.m_Extent += Vector3f::one * (std::max(largestSize, emitter->GetInfo().maxParticleSize) * 0.5f);
    return box;
}

static bool IsInWorldSpace(const Component& component) {
    const ParticleEmitter* emitter = FindSibling<ParticleEmitter>(component);
    return emitter && emitter->GetInfo().useWorldSpace;
}

AABB ParticleRenderer::GetWorldAABB() const {
    const AABB particles = GetParticleBounds();
    if (IsInWorldSpace(*this)) return particles;
    Vector3f position;
    Quaternionf rotation;
    FindSibling<Transform>(*this)->GetPositionAndRotation(position, rotation);
    AABB bounds;
    TransformAABB(particles, rotation, position, bounds);
    return bounds;
}

AABB ParticleRenderer::GetLocalAABB() const {
    const AABB particles = GetParticleBounds();
    return IsInWorldSpace(*this) ? GetUnscaledLocalBounds(particles) : particles;
}

void ParticleRenderer::UpdateTransformInfo(VisibleRenderNode& visible) const {
    Super::UpdateTransformInfo(visible);
    // The game object's scale neither moves nor mirrors the particles.
    visible.bounds = GetLocalAABB();
    visible.transformType = kNoScale;
}

// ---- Drawing

ParticleView ParticleRenderer::GetView(const Camera& camera, bool isWorldSpace) const {
    ParticleView view;
    view.toCamera = camera.GetWorldToCameraMatrix();
    view.cameraVelocity = camera.GetVelocity();
    view.cameraForward = FindSibling<Transform>(camera)->TransformDirection(Vector3f::zAxis);
    if (!isWorldSpace) {
        const Transform& transform = *FindSibling<Transform>(*this);
        view.toCamera.MultiplyAssign(transform.GetLocalToWorldMatrixNoScale());
        view.cameraVelocity = transform.InverseTransformDirection(view.cameraVelocity);
        view.cameraForward = transform.InverseTransformDirection(view.cameraForward);
    }
    const float widestParticle = maxParticleSize * camera.GetFarPlaneWorldWidth();
    if (camera.IsOrthographic()) {
        view.sizeLimit = widestParticle;
    } else {
        view.sizeLimitPerDistance = widestParticle / camera.GetFar();
    }
    return view;
}

void ParticleRenderer::Render(int32_t) {
    ParticleEmitter* emitter = FindSibling<ParticleEmitter>(*this);
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    if (!emitter || emitter->GetParticleCount() == 0 || !camera) return;
    Particles& particles = emitter->AccessParticles();
    const ParticleView view = GetView(*camera, emitter->GetInfo().useWorldSpace);
    if (renderMode == kSortedBillboard) SortParticlesBackToFront(particles, view.toCamera);

    constexpr uint32_t kChannels =
        1 << kChannelVertex | 1 << kChannelNormal | 1 << kChannelColor | 1 << kChannelTexCoord0;
    DynamicVBO& buffer = gGfxDevice->GetDynamicVBO();
    const uint32_t vertexCount = static_cast<uint32_t>(particles.GetCount()) * kVerticesPerParticle;
    void* vertices;
    if (!buffer.GetChunk(kChannels, vertexCount, 0, kDrawQuads, &vertices, nullptr)) return;
    BuildParticleQuads(particles, view, *this, emitter->GetInfo().maxEnergy,
                       static_cast<ParticleVertex*>(vertices));
    buffer.ReleaseChunk(vertexCount, 0);
    gGfxDevice->LoadIdentityWorld();
    buffer.DrawChunk(GetCurrentPassChannelBindings());
}
