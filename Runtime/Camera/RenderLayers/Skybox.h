#pragma once

#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Camera/RenderLayers/RenderLayer.h"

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

    Material* GetMaterial() const;
    void SetMaterial(Material* material);

    // Draws a skybox around the current camera. A material with six passes has one for each cube face (+z,
    // -z, +x, -x, +y, -y); any other is drawn as a flat background. Set `clearsDepth` if nothing was cleared
    // before.
    static void DrawSky(Material* material, bool clearsDepth, Shader* replacementShader,
                        const std::string& replacementTag);

 private:
    PPtr<Material> m_CustomSkybox;
};
