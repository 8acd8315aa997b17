#include "Runtime/Camera/LightSelection.h"

#include <algorithm>

#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/BaseRenderer.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/Light.h"
#include "Runtime/Camera/RenderSettings.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Math/ColorVector.h"
#include "Runtime/Math/Frustum.h"
#include "Runtime/Math/Intersection.h"

constexpr int32_t kLightUnits = GfxDeviceGLES::kMaxLights;
// Ambient light has half its strength on the device, and shaders double it.
constexpr float kDeviceScale = 0.5f;
// Keeps divisions by differences of importance finite.
constexpr float kImportanceEpsilon = 0.001f;

namespace {

// A light that reaches a renderer.
struct Candidate {
    Light* light;
    // Lower ones are chosen first, then those of greater importance.
    int32_t priority;
    float importance;
};

constexpr int32_t kAlwaysPixelPriority = 0;

int32_t GetPriority(const Light& light) {
    switch (light.GetRenderMode()) {
        case kLightAlwaysPixel:
            return kAlwaysPixelPriority;
        case kLightAlwaysVertex:
            return 2;
        default:
            return 1;
    }
}

float GetLuminance(const ColorRGBAf& color) {
    return 0.3f * color.r + 0.59f * color.g + 0.11f * color.b;
}

// These tests work in the renderer's local space, where its bounds are tighter.

bool PointLightReaches(const Light& light, const VisibleRenderNode& visible) {
    const Matrix4x4f& localToWorld = visible.worldMatrix;
    const Vector3f offset = FindSibling<Transform>(light)->GetPosition() - localToWorld.GetPosition();
    // Along the object's axes, but in world units: the matrix of a queued mesh may have a scale.
    Vector3f local, scale;
    for (int axis = 0; axis < 3; ++axis) {
        const Vector3f direction = localToWorld.GetAxis(axis);
        scale[axis] = Magnitude(direction);
        local[axis] = scale[axis] > 0 ? Dot(direction, offset) / scale[axis] : 0;
    }
    const AABB bounds = {Scale(visible.bounds.m_Center, scale), Scale(visible.bounds.m_Extent, scale)};
    return AABB::SqrDistance(local, bounds) < light.GetRange() * light.GetRange();
}

bool SpotLightReaches(const Light& light, const VisibleRenderNode& visible) {
    constexpr float kNear = 0.0001f;
    constexpr uint32_t kAllPlanes = (1 << kPlaneFrustumNum) - 1;
    if (light.GetRange() <= kNear) return false;
    Matrix4x4f toCone;
    toCone.SetPerspective(light.GetSpotAngle(), 1, kNear, light.GetRange());
    toCone.Scale({1, 1, -1});
    toCone.MultiplyAssign(FindSibling<Transform>(light)->GetWorldToLocalMatrixNoScale());
    toCone.MultiplyAssign(visible.worldMatrix);
    Plane planes[kPlaneFrustumNum];
    ExtractProjectionPlanes(toCone, planes);
    uint32_t unused;
    return IntersectAABBPlanes(visible.bounds, planes, kAllPlanes, unused);
}

bool Reaches(const RenderSettings::LightEntry& entry, const SceneNode& node) {
    const Light& light = *entry.light;
    if (!(light.GetCullingMask() & node.renderer->GetLayerMask())) return false;
    if (light.GetType() == kLightDirectional) return true;
    if (!IntersectAABBAABB(entry.bounds, node.bounds)) return false;
    return (light.GetType() == kLightPoint && PointLightReaches(light, *node.visibleNode)) ||
           (light.GetType() == kLightSpot && SpotLightReaches(light, *node.visibleNode));
}

float GetImportance(const Light& light, const Vector3f& position) {
    const ColorRGBAf color = LightAttenuatedColor(light, position);
    const float brightness =
        light.GetType() == kLightPoint ? (color.r + color.g + color.b) / 3 : GetLuminance(color);
    return brightness * LightTypeImportanceFactor(light);
}

bool IsChosenBefore(const Candidate& a, const Candidate& b) {
    return a.priority != b.priority ? a.priority < b.priority : a.importance > b.importance;
}

// Collects the lights that reach a renderer, the most important first.
void GatherRendererLights(const SceneNode& node, std::vector<Candidate>& candidates) {
    candidates.clear();
    for (const RenderSettings::LightEntry& entry : GetRenderSettings().GetLights()) {
        if (!Reaches(entry, node)) continue;
        Light& light = *entry.light;
        candidates.push_back({&light, GetPriority(light), GetImportance(light, node.bounds.m_Center)});
    }
    std::stable_sort(candidates.begin(), candidates.end(), IsChosenBefore);
}

// The fade of the last light that gets a unit: it approaches 0 as the next light becomes equally important.
float GetBorderFade(float previous, float current, float next) {
    return std::clamp((current - next) / (previous - next + kImportanceEpsilon), 0.0f, 1.0f);
}

// Drivers compile a program for each sequence of these kinds.
int32_t GetKind(const SelectedLight& selected) {
    const Light* light = selected.light;
    return 2 * light->GetType() + (light->GetAttenuate() ? 1 : 0);
}

}  // namespace

LightBlock SelectLightsForRenderer(const SceneNode& node, std::vector<SelectedLight>& lights) {
    // Static to reuse its memory: this runs for every visible renderer.
    static std::vector<Candidate> candidates;
    GatherRendererLights(node, candidates);

    LightBlock block;
    block.firstLight = static_cast<uint32_t>(lights.size());
    const auto take = [&](const Candidate& candidate, float fade) {
        if (block.lightCount == kLightUnits) return;
        lights.push_back({candidate.light, fade});
        ++block.lightCount;
    };
    const auto takeAsAmbient = [&](const Candidate& candidate, float fade) {
        block.ambient = block.ambient + LightAttenuatedColor(*candidate.light, node.bounds.m_Center) * fade;
    };

    const size_t count = candidates.size();
    size_t next = 0;
    while (next < count && candidates[next].priority == kAlwaysPixelPriority) take(candidates[next++], 1);
    for (size_t unit = 0; next < count; ++next, ++unit) {
        const Candidate& candidate = candidates[next];
        if (unit < kLightUnits - 1) {
            take(candidate, 1);
        } else if (unit > kLightUnits - 1) {
            takeAsAmbient(candidate, 1);
        } else {
            const float following = next + 1 < count ? candidates[next + 1].importance : 0;
            const float fade =
                GetBorderFade(candidates[next - 1].importance, candidate.importance, following);
            take(candidate, fade);
            takeAsAmbient(candidate, 1 - fade);
        }
    }
    // Sorted by importance, they would form a new sequence again and again as a camera passes lamps, and the
    // picture would wait for its program.
    std::ranges::stable_sort(lights.begin() + block.firstLight, lights.end(), {}, GetKind);
    return block;
}

void SetupVertexLights(const SelectedLight* lights, uint32_t count) {
    const int32_t used = std::min(static_cast<int32_t>(count), kLightUnits);
    for (int32_t unit = 0; unit < kLightUnits; ++unit) {
        const Light* light = unit < used ? lights[unit].light.Resolve() : nullptr;
        if (light) {
            light->SetupDeviceLight(unit, lights[unit].fade);
        } else {
            gGfxDevice->DisableLight(unit);
        }
    }
}

void DisableVertexLights() {
    SetupVertexLights(nullptr, 0);
}

void SetupLightsForDrawing(const std::vector<Light*>& lights) {
    std::vector<SelectedLight> shining;
    const size_t considered = std::min(lights.size(), static_cast<size_t>(kLightUnits));
    for (size_t i = 0; i < considered; ++i)
        if (lights[i]) shining.push_back({lights[i], 1});
    SetupVertexLights(shining.data(), static_cast<uint32_t>(shining.size()));
    gGfxDevice->SetAmbient(GetRenderSettings().GetAmbientLight() * kDeviceScale);
}

void SetupObjectAmbient(const LightBlock& lights, const ColorRGBAf& objectColor) {
    constexpr float kSurplusScale = 0.25f;
    const ColorRGBAf ambient = GetRenderSettings().GetAmbientLight() + lights.ambient * kSurplusScale;
    const ColorRGBAf reflected = ambient * objectColor;
    ColorRGBAf halved = reflected * kDeviceScale;
    halved.a = objectColor.a;

    PropertySheet& properties = *GetGlobalPropertySheet();
    properties.SetBuiltinVector(kSceneAmbient, ColorToVector(ambient));
    properties.SetBuiltinVector(kMultiModelAmbient, ColorToVector(reflected));
    properties.SetBuiltinVector(kPPLAmbient, ColorToVector(halved));
    properties.SetBuiltinVector(kModelAmbient, ColorToVector(halved));
    gGfxDevice->SetAmbient(ambient * kDeviceScale);
}
