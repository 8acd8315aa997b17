#pragma once

#include <span>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/Math/Rect.h"
#include "Runtime/Math/Vector2.h"

class Camera;
class Shader;

// A 2D element that GUI layers draw over the camera's image, at the viewport position (0 to 1) given by its
// transform. Rectangles and points are in pixels from the bottom left.
class GUIElement : public Behaviour {
    ENGINE_ABSTRACT_CLASS(GUIElement, Behaviour, 133)

    using Behaviour::Behaviour;

    void AddToManager() override;
    void RemoveFromManager() override;

    // Draws the element, which is the first in the list, for the current camera, with as many of those after
    // it as it can share a draw with. Returns their number.
    virtual size_t DrawElements(std::span<GUIElement* const> elements, Shader* replacementShader,
                                const std::string& replacementTag) = 0;
    virtual bool IsText() const { return false; }
    // A null camera means the whole screen.
    virtual Rectf GetScreenRect(const Camera* camera) const = 0;
    // The left and lower edges belong to the element, the others don't.
    virtual bool HitTest(const Vector2f& point, const Camera* camera) const;
};

// The size, in pixels, of the viewport that elements lie in: that of the camera, or the whole screen.
Vector2f GetGUIViewportSize(const Camera* camera);

// The enabled elements are kept by ascending instance ID. Additions and removals are deferred until this
// call, which a GUI layer makes before it draws.
void ApplyGUIElementChanges();
std::vector<GUIElement*> GetGUIElements();
