#include "Runtime/Camera/GameObjectBounds.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/MeshFilter.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Mesh/Mesh.h"

static const Renderer* FindActiveRenderer(const GameObject& gameObject) {
    const Renderer* renderer = FindComponent<Renderer>(gameObject);
    return renderer && IsRendererActive(*renderer) ? renderer : nullptr;
}

static const Mesh* FindMesh(const GameObject& gameObject) {
    const MeshFilter* filter = FindComponent<MeshFilter>(gameObject);
    return filter ? filter->GetSharedMesh().Resolve() : nullptr;
}

bool GetGameObjectLocalAABB(const GameObject& gameObject, AABB& bounds) {
    bounds = {};
    if (const Renderer* renderer = FindActiveRenderer(gameObject)) bounds = renderer->GetLocalAABB();
    // A renderer may have nothing to draw yet.
    if (bounds.m_Extent != Vector3f::zero) return true;
    const Mesh* mesh = FindMesh(gameObject);
    bounds = mesh ? mesh->GetBounds() : AABB{};
    return mesh != nullptr;
}

bool GetGameObjectWorldAABB(const GameObject& gameObject, AABB& bounds) {
    bounds = {};
    if (const Renderer* renderer = FindActiveRenderer(gameObject)) {
        bounds = renderer->GetWorldAABB();
        return true;
    }
    const Mesh* mesh = FindMesh(gameObject);
    const Transform* transform = FindComponent<Transform>(gameObject);
    if (!mesh || !transform) return false;
    Matrix4x4f localToWorld;
    const TransformType type = transform->CalculateLocalToWorld(localToWorld);
    TransformAABBByMatrix(mesh->GetBounds(), localToWorld, type, bounds);
    return true;
}
