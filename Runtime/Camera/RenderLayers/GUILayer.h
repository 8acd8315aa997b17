#pragma once

#include "Runtime/Camera/RenderLayers/RenderLayer.h"
#include "Runtime/Math/Vector2.h"

class GUIElement;

// Draws the GUI elements for the camera on the same game object, after everything else.
class GUILayer : public RenderLayer {
    ENGINE_CLASS(GUILayer, RenderLayer, 92)

    using RenderLayer::RenderLayer;

    // The camera looks this layer up, so it does not register.
    void AddToManager() override {}
    void RemoveFromManager() override {}
    void PreRender(Shader*, const std::string&) override {}
    void PostRender(Shader* replacementShader, const std::string& replacementTag) override {
        DrawElements(replacementShader, replacementTag);
    }

    // Elements with greater z are drawn in front.
    void DrawElements(Shader* replacementShader, const std::string& replacementTag);
    // Returns the frontmost element at a screen pixel inside the camera's viewport, or null.
    GUIElement* HitTest(const Vector2f& screenPoint) const;
};
