#include "Runtime/Dynamics/Kit/ConcavePairAlgorithm.h"

#include <BulletCollision/CollisionDispatch/btCollisionDispatcher.h>
#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionDispatch/btManifoldResult.h>
#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/ContactFinder.h"

namespace PhysicsKit {

// Contacts whose normals differ by less than this have to share four points.
constexpr float kSameSideCosine = 0.95f;

namespace {

struct Triangle {
    btTriangleShape shape;
    // Towards the middle of the solid, which may be behind the triangle.
    btVector3 normal;
};

// Collects the triangles near a solid, with their corners in the world.
struct TriangleCollector final : btTriangleCallback {
    void processTriangle(btVector3* corners, int, int) override {
        const btVector3 a = pose * corners[0], b = pose * corners[1], c = pose * corners[2];
        btVector3 normal = (b - a).cross(c - a);
        const btScalar area = normal.length();
        if (!(area > 0)) return;
        normal /= area;
        if (normal.dot(solid->GetCenter() - a) < 0) normal = -normal;
        if (-solid->GetReach(-normal) - normal.dot(a) > reach) return;
        triangles.push_back({btTriangleShape(a, b, c), normal});
        triangles.back().shape.setMargin(0);
    }

    btTransform pose;
    const Solid* solid;
    btScalar reach;
    std::vector<Triangle> triangles;
};

// The contacts of one solid with the triangles around it.
class MeshContactFinder {
 public:
    void Find(const Solid& solid, const btConcaveShape& mesh, const btTransform& meshPose);
    std::vector<Contact>& GetContacts() { return m_Contacts; }

    btScalar reach = 0;

 private:
    void AddTriangle(const Solid& solid, const Triangle& triangle);
    bool IsInnerEdge(const Triangle& own, const Separation& separation) const;

    TriangleCollector m_Collector;
    ContactFinder m_Finder;
    std::vector<Contact> m_Contacts;
};

}  // namespace

// How far inside the edges a point lies, negative outside.
static btScalar GetInset(const Triangle& triangle, const btVector3& point) {
    const btVector3* corners = triangle.shape.m_vertices1;
    const btVector3 up = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    btScalar inset = BT_LARGE_FLOAT;
    for (int i = 0; i < 3; ++i) {
        const btVector3 inwards = up.cross(corners[(i + 1) % 3] - corners[i]);
        inset = std::min(inset, inwards.dot(point - corners[i]) / inwards.length());
    }
    return inset;
}

// The meshes of this engine offer only the parts of their triangles that lie around others, as Bullet's own
// search needs it. Here, whole triangles make fewer edges.
static void VisitTriangles(const btConcaveShape& shape, const btVector3& min, const btVector3& max,
                           btTriangleCallback& callback) {
    if (const auto* mesh = dynamic_cast<const btBvhTriangleMeshShape*>(&shape)) {
        mesh->btBvhTriangleMeshShape::processAllTriangles(&callback, min, max);
    } else {
        shape.processAllTriangles(&callback, min, max);
    }
}

void MeshContactFinder::Find(const Solid& solid, const btConcaveShape& mesh, const btTransform& meshPose) {
    m_Contacts.clear();
    m_Collector.triangles.clear();
    m_Collector.pose = meshPose;
    m_Collector.solid = &solid;
    m_Collector.reach = reach;
    btVector3 min, max;
    solid.GetShape().getAabb(meshPose.inverseTimes(solid.GetPose()), min, max);
    const btVector3 around(reach, reach, reach);
    VisitTriangles(mesh, min - around, max + around, m_Collector);
    for (const Triangle& triangle : m_Collector.triangles) AddTriangle(solid, triangle);
}

// Whether a triangle that shares the touched edge or corner rises above it, so that nothing can touch the
// mesh from this direction.
bool MeshContactFinder::IsInnerEdge(const Triangle& own, const Separation& separation) const {
    constexpr float kTolerance = 0.002f, kFlatSine = 0.01f;
    return std::ranges::any_of(m_Collector.triangles, [&](const Triangle& other) {
        if (&other == &own) return false;
        const btVector3* corners = other.shape.m_vertices1;
        if (btFabs(other.normal.dot(separation.point - corners[0])) > kTolerance ||
            GetInset(other, separation.point) < -kTolerance)
            return false;
        return std::any_of(corners, corners + 3, [&](const btVector3& corner) {
            const btVector3 offset = corner - separation.point;
            return offset.dot(separation.normal) > kFlatSine * offset.length() + kTolerance;
        });
    });
}

void MeshContactFinder::AddTriangle(const Solid& solid, const Triangle& triangle) {
    const Solid surface(triangle.shape, btTransform::getIdentity());
    if (m_Finder.TryFace(solid, surface, triangle.normal, reach, m_Contacts)) return;
    const std::optional<Separation> separation = m_Finder.FindSeparation(solid, surface, reach);
    if (!separation) return;
    constexpr float kSameNormalCosine = 0.9995f;
    const bool isFace = separation->normal.dot(triangle.normal) > kSameNormalCosine;
    if (isFace || IsInnerEdge(triangle, *separation)) {
        m_Finder.AddCommonArea(solid, surface, triangle.normal, reach, m_Contacts);
    } else {
        m_Finder.AddContacts(solid, surface, *separation, reach, m_Contacts);
    }
}

namespace {

class ConcavePairAlgorithm final : public btCollisionAlgorithm {
 public:
    using btCollisionAlgorithm::btCollisionAlgorithm;
    ~ConcavePairAlgorithm() override {
        for (btPersistentManifold* manifold : m_Manifolds) m_dispatcher->releaseManifold(manifold);
    }

    void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                          const btDispatcherInfo& info, btManifoldResult*) override {
        // Kept to save allocations.
        static MeshContactFinder finder;
        static std::vector<btManifoldPoint> oldPoints;
        static std::vector<Contact> side;
        if (a->getCollisionShape()->isConcave()) std::swap(a, b);
        const Solid solid(static_cast<const btConvexShape&>(*a->getCollisionShape()), a->getWorldTransform());
        finder.reach = GetContactReach(*a->getCollisionObject(), *b->getCollisionObject(), info.m_timeStep);
        finder.Find(solid, static_cast<const btConcaveShape&>(*b->getCollisionShape()),
                    b->getWorldTransform());

        oldPoints.clear();
        for (btPersistentManifold* manifold : m_Manifolds)
            for (int i = 0; i < manifold->getNumContacts(); ++i)
                oldPoints.push_back(manifold->getContactPoint(i));
        std::vector<Contact>& contacts = finder.GetContacts();
        size_t used = 0;
        while (!contacts.empty()) {
            const btVector3 normal = std::ranges::min(contacts, {}, &Contact::distance).normal;
            const auto sameSide = std::ranges::partition(contacts, [&](const Contact& contact) {
                return contact.normal != normal && contact.normal.dot(normal) < kSameSideCosine;
            });
            side.assign(sameSide.begin(), sameSide.end());
            contacts.erase(sameSide.begin(), sameSide.end());
            ReduceContacts(side, a->getWorldTransform());
            if (used == m_Manifolds.size())
                m_Manifolds.push_back(
                    m_dispatcher->getNewManifold(a->getCollisionObject(), b->getCollisionObject()));
            RenewManifold(*m_Manifolds[used++], oldPoints, side, *a, *b);
        }
        for (; m_Manifolds.size() > used; m_Manifolds.pop_back())
            m_dispatcher->releaseManifold(m_Manifolds.back());
    }

    btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&,
                                   btManifoldResult*) override {
        return 1;
    }

    void getAllContactManifolds(btManifoldArray& manifolds) override {
        for (btPersistentManifold* manifold : m_Manifolds) manifolds.push_back(manifold);
    }

 private:
    // One for each side from which the solid touches.
    std::vector<btPersistentManifold*> m_Manifolds;
};

struct ConcavePairFactory final : btCollisionAlgorithmCreateFunc {
    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                   const btCollisionObjectWrapper*,
                                                   const btCollisionObjectWrapper*) override {
        return new (info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(ConcavePairAlgorithm)))
            ConcavePairAlgorithm(info);
    }
};

}  // namespace

void RegisterConcavePairAlgorithm(btCollisionDispatcher& dispatcher) {
    static ConcavePairFactory factory;
    for (const int solid : {BOX_SHAPE_PROXYTYPE, CONVEX_HULL_SHAPE_PROXYTYPE, CAPSULE_SHAPE_PROXYTYPE,
                            SPHERE_SHAPE_PROXYTYPE}) {
        for (const int mesh : {TRIANGLE_MESH_SHAPE_PROXYTYPE, FAST_CONCAVE_MESH_PROXYTYPE}) {
            dispatcher.registerCollisionCreateFunc(solid, mesh, &factory);
            dispatcher.registerCollisionCreateFunc(mesh, solid, &factory);
        }
    }
}

}  // namespace PhysicsKit
