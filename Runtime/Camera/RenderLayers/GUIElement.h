#pragma once

#include <string>
#include <vector>

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/Math/Rect.h"
#include "Runtime/Math/Vector2.h"

class Camera;
class Shader;

// Something flat that the GUI layers of the cameras draw over their pictures, at the place in the viewport (0
// to 1) that its transform says. Rectangles and points are in pixels from the lower left.
class GUIElement : public Behaviour {
    ENGINE_ABSTRACT_CLASS(GUIElement, Behaviour, 133)

    using Behaviour::Behaviour;

    void AddToManager() override;
    void RemoveFromManager() override;

    // For the camera that is being rendered.
    virtual void DrawElement(Shader* replacementShader, const std::string& replacementTag) = 0;
    // Null for the whole screen.
    virtual Rectf GetScreenRect(const Camera* camera) const = 0;
    // Of the viewport in which the screen rect is told.
    virtual Vector2f GetReferenceSize(const Camera* camera) const;
    // The left and lower edges belong to the element, the others don't.
    bool HitTest(const Vector2f& point, const Camera* camera) const;
};

// The elements that are on, by ascending instance ID. They come and go when the changes are applied, which is
// before a GUI layer draws.
void ApplyGUIElementChanges();
std::vector<GUIElement*> GetGUIElements();
