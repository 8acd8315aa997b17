#pragma once

#include "Runtime/Dynamics/Collider.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Utilities/IntrusiveList.h"

class Mesh;

// Collides with the triangles of a mesh, or with the hull around them. Where the transform has a scale, the
// mesh has to be made ready for it alone, which takes time; all others share their mesh's.
class MeshCollider : public Collider {
    ENGINE_CLASS(MeshCollider, Collider, 64)
    ENGINE_FIELDS

    explicit MeshCollider(ObjectCreationMode mode);
    static void InitializeClass();

    // Takes the mesh that the game object shows.
    void ApplyDefaults() override;
    void ReleaseShape() override;

    Mesh* GetSharedMesh() const;
    void SetSharedMesh(Mesh* mesh);
    bool GetConvex() const { return m_Convex; }
    void SetConvex(bool isConvex);
    // What rolls over the triangles' edges does not stumble there.
    bool GetSmoothSphereCollisions() const { return m_SmoothSphereCollisions; }
    void SetSmoothSphereCollisions(bool isSmooth);

 protected:
    std::optional<PhysicsKit::Geometry> MakeGeometry() override;
    void OnScaleChanged() override;

 private:
    void RecreateExistingShape();

    bool m_SmoothSphereCollisions = false;
    bool m_Convex = false;
    PPtr<Mesh> m_Mesh;
    IntrusiveListNode<Object> m_MeshUser;
    // What the present shape was made for.
    Matrix4x4f m_Scale;
};
