#include "Runtime/Camera/RenderLayers/GUILayer.h"

#include <algorithm>
#include <cmath>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderLayers/GUIElement.h"

IMPLEMENT_ENGINE_CLASS(GUILayer)

namespace {
// The members are the sort key, from back to front, the most significant first.
struct Place {
    float depth;
    // At equal depth, the game object whose element has the lowest instance ID is in front.
    InstanceID negatedID;
    // A button's text is in front of its picture, in whatever order they were made: a copy turns that round.
    bool isText;
    GUIElement* element;

    auto operator<=>(const Place&) const = default;
};
}  // namespace

// Returns the elements from back to front.
static std::vector<GUIElement*> GetElementsInLayers(uint32_t layerMask) {
    std::vector<Place> places;
    for (GUIElement* element : GetGUIElements()) {
        if (!(layerMask >> element->GetGameObject()->GetLayer() & 1)) continue;
        float depth = FindSibling<Transform>(*element)->GetLocalPosition().z;
        // What is not a number would break the order of the others.
        if (std::isnan(depth)) depth = 0;
        const InstanceID firstID = FindSibling<GUIElement>(*element)->GetInstanceID();
        places.push_back({depth, -firstID, element->IsText(), element});
    }
    std::ranges::sort(places);
    std::vector<GUIElement*> elements(places.size());
    std::ranges::transform(places, elements.begin(), &Place::element);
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
