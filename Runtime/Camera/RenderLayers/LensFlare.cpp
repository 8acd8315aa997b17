#include "Runtime/Camera/RenderLayers/LensFlare.h"

#include <utility>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/RenderLayers/Flare.h"
#include "Runtime/Camera/RenderLayers/FlareManager.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(LensFlare, &LensFlare::InitializeClass)
REQUIRE_COMPONENT(LensFlare, Transform)

void LensFlare::InitializeClass() {
    AddMessageHandler<LensFlare, &LensFlare::OnTransformChanged>(kOnTransformChanged);
    AddMessageHandler<LensFlare, &LensFlare::OnLayersChanged>(kOnLayersChanged);
}

template <class Context>
void LensFlare::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Flare, "m_Flare", kMetaSetting);
    transfer.Transfer(m_Color, "m_Color", kMetaSetting);
    transfer.Transfer(m_Brightness, "m_Brightness");
    transfer.Transfer(m_Directional, "m_Directional");
}
IMPLEMENT_ENGINE_FIELDS(LensFlare)

void LensFlare::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    UpdateFlare();
}

void LensFlare::AddToManager() {
    m_Handle = GetFlareManager().AddFlare();
    UpdateFlare();
}

void LensFlare::RemoveFromManager() {
    GetFlareManager().RemoveFlare(std::exchange(m_Handle, 0));
}

Flare* LensFlare::GetFlare() const {
    return m_Flare;
}

void LensFlare::SetFlare(Flare* flare) {
    m_Flare = flare;
    UpdateFlare();
}

void LensFlare::SetBrightness(float brightness) {
    m_Brightness = brightness;
    UpdateFlare();
}

void LensFlare::SetColor(const ColorRGBAf& color) {
    m_Color = color;
    UpdateFlare();
}

void LensFlare::UpdateFlare() const {
    if (m_Handle == 0) return;
    const Transform& transform = *FindSibling<Transform>(*this);
    GetFlareManager().UpdateFlare(
        m_Handle,
        {.flare = m_Flare,
         .position = m_Directional ? transform.TransformDirection(Vector3f::zAxis) : transform.GetPosition(),
         .isDirectional = m_Directional,
         .brightness = m_Brightness,
         .color = m_Color,
         .layerMask = 1u << GetGameObject()->GetLayer()});
}
