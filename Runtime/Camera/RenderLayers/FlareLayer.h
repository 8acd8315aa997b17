#pragma once

#include "Runtime/Camera/RenderLayers/RenderLayer.h"

// Draws lens flares for the camera on the same game object.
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

    // The camera registered with the flare manager; 0 while the layer is disabled.
    InstanceID m_Camera = 0;
};
