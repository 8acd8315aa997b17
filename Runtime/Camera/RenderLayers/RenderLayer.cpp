#include "Runtime/Camera/RenderLayers/RenderLayer.h"

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Camera/Camera.h"

IMPLEMENT_ENGINE_CLASS(RenderLayer)
REQUIRE_COMPONENT(RenderLayer, Camera)

void RenderLayer::AddToManager() {
    if (Camera* camera = FindSibling<Camera>(*this)) camera->AddCameraRenderable(*this);
}

void RenderLayer::RemoveFromManager() {
    if (Camera* camera = FindSibling<Camera>(*this)) camera->RemoveCameraRenderable(*this);
}
