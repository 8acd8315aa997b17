#pragma once

#include "Runtime/Dynamics/Collider.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Utilities/IntrusiveList.h"

class Mesh;

// Collides with the triangles of a mesh or with their convex hull. Unscaled colliders share the mesh's cooked
// data; a scaled one cooks its own, which is slow.
class MeshCollider : public Collider {
    ENGINE_CLASS(MeshCollider, Collider, 64)
    ENGINE_FIELDS

    explicit MeshCollider(ObjectCreationMode mode);
    static void InitializeClass();

    // Takes the mesh of the game object's mesh filter.
    void ApplyDefaults() override;
    void ReleaseShape() override;

    const PPtr<Mesh>& GetSharedMesh() const { return m_Mesh; }
    void SetSharedMesh(Mesh* mesh);
    bool GetConvex() const { return m_Convex; }
    void SetConvex(bool isConvex) { Set(m_Convex, isConvex); }
    // Whether balls roll over the triangles as over a round surface.
    bool GetSmoothSphereCollisions() const { return m_SmoothSphereCollisions; }
    void SetSmoothSphereCollisions(bool isSmooth) { Set(m_SmoothSphereCollisions, isSmooth); }

 protected:
    std::optional<PhysicsKit::Geometry> MakeGeometry() override;
    void OnScaleChanged() override;

 private:
    void Set(bool& setting, bool value);

    bool m_SmoothSphereCollisions = false;
    bool m_Convex = false;
    PPtr<Mesh> m_Mesh;
    IntrusiveListNode<Object> m_MeshUser;
    // The world scale that the current shape was cooked with.
    Matrix4x4f m_Scale;
};
