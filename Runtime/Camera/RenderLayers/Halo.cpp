#include "Runtime/Camera/RenderLayers/Halo.h"

#include <utility>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/RenderLayers/HaloManager.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(Halo, &Halo::InitializeClass)
IMPLEMENT_ENGINE_CLASS(HaloLayer)

static const MessageIdentifier kOnTransformChanged("OnTransformChanged", kEngineMessage,
                                                   GetMessageTypeTag<int32_t>());

void Halo::InitializeClass() {
    AddMessageHandler<Halo, &Halo::OnTransformChanged>(kOnTransformChanged);
}

template <class Context>
void Halo::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Color, "m_Color", 0x800);
    transfer.Transfer(m_Size, "m_Size", 0x800);
}
IMPLEMENT_ENGINE_FIELDS(Halo)

void Halo::OnDataReady(int32_t mode) {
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
