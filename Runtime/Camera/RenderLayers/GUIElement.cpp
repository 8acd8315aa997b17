#include "Runtime/Camera/RenderLayers/GUIElement.h"

#include <set>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderManager.h"

IMPLEMENT_ENGINE_CLASS(GUIElement)
REQUIRE_COMPONENT(GUIElement, Transform)

namespace {
struct ElementChange {
    bool isAdded;
    InstanceID element;
};
}  // namespace

static std::set<InstanceID> s_Elements;
static std::vector<ElementChange> s_Changes;

void GUIElement::AddToManager() {
    s_Changes.push_back({true, GetInstanceID()});
}

void GUIElement::RemoveFromManager() {
    s_Changes.push_back({false, GetInstanceID()});
}

void ApplyGUIElementChanges() {
    for (const ElementChange& change : s_Changes) {
        if (change.isAdded) {
            s_Elements.insert(change.element);
        } else {
            s_Elements.erase(change.element);
        }
    }
    s_Changes.clear();
}

std::vector<GUIElement*> GetGUIElements() {
    std::vector<GUIElement*> elements;
    for (const InstanceID instanceID : s_Elements)
        if (GUIElement* element = ResolveInstanceID<GUIElement>(instanceID)) elements.push_back(element);
    return elements;
}

Vector2f GetGUIViewportSize(const Camera* camera) {
    const Rectf viewport = camera ? camera->GetPixelRect() : GetRenderManager().GetWindowRect();
    return {viewport.width, viewport.height};
}

bool GUIElement::HitTest(const Vector2f& point, const Camera* camera) const {
    const Rectf rect = GetScreenRect(camera);
    return point.x >= rect.x && point.x < rect.x + rect.width && point.y >= rect.y &&
           point.y < rect.y + rect.height;
}
