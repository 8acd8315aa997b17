#include "Runtime/Camera/RenderLayers/GUILayer.h"

#include <algorithm>
#include <utility>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderLayers/GUIElement.h"

IMPLEMENT_ENGINE_CLASS(GUILayer)

// Returns the elements from back to front. At equal depth, the older element is in front.
static std::vector<GUIElement*> GetElementsInLayers(uint32_t layerMask) {
    std::vector<std::pair<float, GUIElement*>> byDepth;
    for (GUIElement* element : GetGUIElements())
        if (layerMask >> element->GetGameObject()->GetLayer() & 1)
            byDepth.emplace_back(FindSibling<Transform>(*element)->GetLocalPosition().z, element);
    std::reverse(byDepth.begin(), byDepth.end());
    std::ranges::stable_sort(byDepth, {}, &std::pair<float, GUIElement*>::first);
    std::vector<GUIElement*> elements(byDepth.size());
    std::ranges::transform(byDepth, elements.begin(), &std::pair<float, GUIElement*>::second);
    return elements;
}

void GUILayer::DrawElements(Shader* replacementShader, const std::string& replacementTag) {
    ApplyGUIElementChanges();
    const Camera* camera = FindSibling<Camera>(*this);
    if (!camera) return;
    const std::vector<GUIElement*> elements = GetElementsInLayers(camera->GetCullingMask());
    for (std::span<GUIElement* const> left = elements; !left.empty();)
        left = left.subspan(left.front()->DrawElements(left, replacementShader, replacementTag));
}

GUIElement* GUILayer::HitTest(const Vector2f& screenPoint) const {
    constexpr uint32_t kIgnoreRaycastLayer = 1u << 2;
    const Camera* camera = FindSibling<Camera>(*this);
    if (!camera) return nullptr;
    const Vector3f point = camera->ScreenToViewportPoint({screenPoint.x, screenPoint.y, camera->GetNear()});
    if (!(point.x >= 0 && point.x < 1 && point.y >= 0 && point.y < 1)) return nullptr;
    const std::vector<GUIElement*> elements =
        GetElementsInLayers(camera->GetCullingMask() & ~kIgnoreRaycastLayer);
    const Vector2f size = GetGUIViewportSize(camera);
    const auto hit = std::find_if(elements.rbegin(), elements.rend(), [&](const GUIElement* element) {
        return element->HitTest({point.x * size.x, point.y * size.y}, camera);
    });
    return hit != elements.rend() ? *hit : nullptr;
}
