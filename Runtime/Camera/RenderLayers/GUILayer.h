#pragma once

#include "Runtime/Camera/RenderLayers/RenderLayer.h"
#include "Runtime/Math/Vector2.h"

class GUIElement;

// Has the camera of its game object draw the GUI elements, last of all.
class GUILayer : public RenderLayer {
    ENGINE_CLASS(GUILayer, RenderLayer, 92)

    using RenderLayer::RenderLayer;

    // The camera finds this layer by itself.
    void AddToManager() override {}
    void RemoveFromManager() override {}
    void PreRender(Shader*, const std::string&) override {}
    void PostRender(Shader* replacementShader, const std::string& replacementTag) override {
        DrawElements(replacementShader, replacementTag);
    }

    // Those of greater z stand in front.
    void DrawElements(Shader* replacementShader, const std::string& replacementTag);
    // The front element at a pixel of the screen, null when there is none in the camera's viewport.
    GUIElement* HitTest(const Vector2f& screenPoint) const;
};
