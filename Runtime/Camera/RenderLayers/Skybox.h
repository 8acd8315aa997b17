#pragma once

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Camera/RenderLayers/RenderLayer.h"

namespace Orvel {
class Material;
}

// Gives the camera of its game object a sky of its own.
class Skybox : public RenderLayer {
    ENGINE_CLASS(Skybox, RenderLayer, 45)
    ENGINE_FIELDS

    using RenderLayer::RenderLayer;

    // The camera asks for the sky when it clears.
    void AddToManager() override {}
    void RemoveFromManager() override {}
    void PreRender(Shader*, const std::string&) override {}
    void PostRender(Shader*, const std::string&) override {}

    Orvel::Material* GetMaterial() const;
    void SetMaterial(Orvel::Material* material);

    // Draws a sky around the current camera. A material with six passes has one for each side of a cube: +z,
    // -z, +x, -x, +y and -y; any other is a picture behind everything. `clearsDepth` when nothing was cleared
    // before.
    static void DrawSky(Orvel::Material* material, bool clearsDepth, Shader* replacementShader,
                        const std::string& replacementTag);

 private:
    PPtr<Orvel::Material> m_CustomSkybox;
};
