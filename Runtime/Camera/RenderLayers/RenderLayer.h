#pragma once

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/Camera/Renderable.h"

// What the camera of the same game object draws besides the scene, while it is enabled.
class RenderLayer : public Behaviour, public CameraRenderable {
    ENGINE_ABSTRACT_CLASS(RenderLayer, Behaviour, 67)

    using Behaviour::Behaviour;

    void AddToManager() override;
    void RemoveFromManager() override;
};
