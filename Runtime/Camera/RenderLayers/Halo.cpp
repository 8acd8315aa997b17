#include "Runtime/Camera/RenderLayers/Halo.h"

#include <utility>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/RenderLayers/HaloManager.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(Halo, &Halo::InitializeClass)
REQUIRE_COMPONENT(Halo, Transform)
IMPLEMENT_ENGINE_CLASS(HaloLayer)

void Halo::InitializeClass() {
    AddMessageHandler<Halo, &Halo::OnTransformChanged>(kOnTransformChanged);
    AddMessageHandler<Halo, &Halo::OnLayersChanged>(kOnLayersChanged);
}

template <class Context>
void Halo::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Color, "m_Color", kMetaSetting);
    transfer.Transfer(m_Size, "m_Size", kMetaSetting);
}
IMPLEMENT_ENGINE_FIELDS(Halo)

void Halo::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    UpdateHalo();
}

void Halo::AddToManager() {
    m_Handle = GetHaloManager().AddHalo();
    UpdateHalo();
}

void Halo::RemoveFromManager() {
    GetHaloManager().RemoveHalo(std::exchange(m_Handle, 0));
}

void Halo::UpdateHalo() const {
    if (m_Handle == 0) return;
    GetHaloManager().UpdateHalo(m_Handle, {FindSibling<Transform>(*this)->GetPosition(), m_Color, m_Size,
                                           1u << GetGameObject()->GetLayer()});
}
