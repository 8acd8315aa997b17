#pragma once

#include "Runtime/BaseClasses/Component.h"

class Mesh;

// Holds a game object's mesh, and passes it to the components that draw or use it.
class MeshFilter : public Component {
    ENGINE_CLASS(MeshFilter, Component, 33)
    ENGINE_FIELDS

    using Component::Component;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;

    const PPtr<Mesh>& GetSharedMesh() const { return m_Mesh; }
    void SetSharedMesh(PPtr<Mesh> mesh);
    // Returns this filter's private copy of the mesh, which the first call creates.
    Mesh* GetInstantiatedMesh();

 private:
    void AssignMeshToRenderers();

    PPtr<Mesh> m_Mesh;
};
