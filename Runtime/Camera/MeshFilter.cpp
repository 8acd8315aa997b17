#include "Runtime/Camera/MeshFilter.h"

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/MeshRenderer.h"
#include "Runtime/Filters/Particles/MeshParticleEmitter.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TypeConversion.h"

IMPLEMENT_ENGINE_CLASS(MeshFilter, &MeshFilter::InitializeClass)
REQUIRE_COMPONENT(MeshFilter, Transform)

void MeshFilter::InitializeClass() {
    RegisterFieldRename("MeshFilter", "m_LodMesh", "m_Mesh");
    RegisterTypeEquivalence("PPtr<LodMesh>", "PPtr<Mesh>");
    AddMessageHandler<MeshFilter, &MeshFilter::AssignMeshToRenderers>(kOnDidAddComponent);
}

void MeshFilter::OnDataReady(DataReadyMode) {
    AssignMeshToRenderers();
}

void MeshFilter::AssignMeshToRenderers() {
    MeshRenderer* renderer = FindSibling<MeshRenderer>(*this);
    if (renderer && renderer->GetMesh() != m_Mesh) renderer->SetMesh(m_Mesh);
    MeshParticleEmitter* emitter = FindSibling<MeshParticleEmitter>(*this);
    if (emitter && emitter->GetMesh() != m_Mesh) emitter->SetMesh(m_Mesh);
}

void MeshFilter::SetSharedMesh(PPtr<Mesh> mesh) {
    m_Mesh = mesh;
    AssignMeshToRenderers();
    MarkChanged();
}

Mesh* MeshFilter::GetInstantiatedMesh() {
    Mesh* instance = ::GetInstantiatedMesh(m_Mesh, *this);
    if (m_Mesh != PPtr<Mesh>(instance)) SetSharedMesh(instance);
    return instance;
}

template <class Context>
void MeshFilter::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Mesh, "m_Mesh", kMetaSetting | kMetaKeepReference);
}
IMPLEMENT_ENGINE_FIELDS(MeshFilter)
