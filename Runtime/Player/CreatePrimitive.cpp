#include "Runtime/Player/CreatePrimitive.h"

#include <iterator>

#include "Runtime/Camera/MeshFilter.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Mono/AddComponent.h"
#include "Runtime/Resources/BuiltinResourceManager.h"
#include "Runtime/Shaders/Material.h"

namespace {
struct Primitive {
    const char* name;
    const char* collider;
    const char* mesh;
};
}  // namespace

static constexpr Primitive kPrimitives[] = {
    {"Sphere", "SphereCollider", "New-Sphere.mb"},      {"Capsule", "CapsuleCollider", "New-Capsule.mb"},
    {"Cylinder", "CapsuleCollider", "New-Cylinder.mb"}, {"Cube", "BoxCollider", "Cube.mb"},
    {"Plane", "MeshCollider", "New-Plane.mb"},
};

GameObject* CreatePrimitive(PrimitiveType type) {
    if (type < 0 || type >= static_cast<int32_t>(std::size(kPrimitives))) return nullptr;
    const Primitive& primitive = kPrimitives[type];
    GameObject* gameObject =
        CreateGameObject(primitive.name, {"MeshFilter", primitive.collider, "MeshRenderer"});
    if (MeshFilter* filter = FindComponent<MeshFilter>(*gameObject))
        filter->SetSharedMesh(GetBuiltinResource<Mesh>(primitive.mesh));
    // A new collider takes its size from the mesh.
    if (Component* collider = gameObject->FindComponentByClassID(ClassNameToID("Collider")))
        collider->ApplyDefaults();
    if (Renderer* renderer = FindComponent<Renderer>(*gameObject))
        renderer->SetMaterialAt(GetBuiltinResource<Material>("Default-Diffuse.mat"), 0);
    return gameObject;
}
