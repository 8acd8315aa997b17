#pragma once

#include "Runtime/BaseClasses/Component.h"

class Mesh;

// Says which mesh its game object shows, and tells the components that draw or use it.
class MeshFilter : public Component {
    ENGINE_CLASS(MeshFilter, Component, 33)
    ENGINE_FIELDS

    using Component::Component;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;

    const PPtr<Mesh>& GetSharedMesh() const { return m_Mesh; }
    void SetSharedMesh(PPtr<Mesh> mesh);
    // A copy of the mesh that belongs to this filter alone; made at the first call.
    Mesh* GetInstantiatedMesh();

 private:
    void AssignMeshToRenderers();

    PPtr<Mesh> m_Mesh;
};
