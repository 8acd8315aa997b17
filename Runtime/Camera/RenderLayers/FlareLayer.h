#pragma once

#include "Runtime/Camera/RenderLayers/RenderLayer.h"

// Lets the camera of its game object show flares.
class FlareLayer : public RenderLayer {
    ENGINE_CLASS(FlareLayer, RenderLayer, 124)

    using RenderLayer::RenderLayer;

    void AddToManager() override;
    void RemoveFromManager() override;
    void PreRender(Shader*, const std::string&) override {}
    void PostRender(Shader* replacementShader, const std::string& replacementTag) override {
        DrawFlares(replacementShader, replacementTag);
    }

 private:
    void DrawFlares(Shader* replacementShader, const std::string& replacementTag) const;

    // Whose flares fade; 0 while the layer is off.
    InstanceID m_Camera = 0;
};
