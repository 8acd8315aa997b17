#pragma once

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Camera/RenderLayers/RenderLayer.h"

namespace Orvel {
class Material;
}

// Overrides the level's skybox for the camera on the same game object.
class Skybox : public RenderLayer {
    ENGINE_CLASS(Skybox, RenderLayer, 45)
    ENGINE_FIELDS

    using RenderLayer::RenderLayer;

    // The camera looks the skybox up when it clears, so it does not register.
    void AddToManager() override {}
    void RemoveFromManager() override {}
    void PreRender(Shader*, const std::string&) override {}
    void PostRender(Shader*, const std::string&) override {}

    Orvel::Material* GetMaterial() const;
    void SetMaterial(Orvel::Material* material);

    // Draws a skybox around the current camera. A material with six passes has one for each cube face (+z,
    // -z, +x, -x, +y, -y); any other is drawn as a flat background. Set `clearsDepth` if nothing was cleared
    // before.
    static void DrawSky(Orvel::Material* material, bool clearsDepth, Shader* replacementShader,
                        const std::string& replacementTag);

 private:
    PPtr<Orvel::Material> m_CustomSkybox;
};
