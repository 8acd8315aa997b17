#pragma once

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/Camera/Renderable.h"

// Extra drawing for the camera on the same game object, while the layer is enabled.
class RenderLayer : public Behaviour, public CameraRenderable {
    ENGINE_ABSTRACT_CLASS(RenderLayer, Behaviour, 67)

    using Behaviour::Behaviour;

    void AddToManager() override;
    void RemoveFromManager() override;
};
