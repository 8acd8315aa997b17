#pragma once

// Included by the sources of this folder only.

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>

namespace PhysicsKit {

// A triangle mesh of which others meet only the parts around them. Bullet's search for the distance loses its
// precision between a long triangle and a small shape.
class NearMeshShape final : public btBvhTriangleMeshShape {
 public:
    using btBvhTriangleMeshShape::btBvhTriangleMeshShape;

    void processAllTriangles(btTriangleCallback* callback, const btVector3& min,
                             const btVector3& max) const override;
};

// Bullet sweeps shapes over a mesh without asking the class above, but not over other concave shapes.
class SweptMeshShape final : public btConcaveShape {
 public:
    explicit SweptMeshShape(const btConcaveShape& mesh) : m_Mesh(mesh) {
        m_shapeType = CUSTOM_CONCAVE_SHAPE_TYPE;
        setMargin(mesh.getMargin());
        setUserPointer(mesh.getUserPointer());
    }

    void getAabb(const btTransform& pose, btVector3& min, btVector3& max) const override {
        m_Mesh.getAabb(pose, min, max);
    }
    void processAllTriangles(btTriangleCallback* callback, const btVector3& min,
                             const btVector3& max) const override {
        m_Mesh.processAllTriangles(callback, min, max);
    }
    void setLocalScaling(const btVector3&) override {}
    const btVector3& getLocalScaling() const override { return m_Mesh.getLocalScaling(); }
    void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }
    const char* getName() const override { return "SweptMesh"; }

 private:
    const btConcaveShape& m_Mesh;
};

}  // namespace PhysicsKit
