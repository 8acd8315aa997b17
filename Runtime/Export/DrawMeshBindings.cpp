#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/DrawMesh.h"
#include "Runtime/Camera/IntermediateRenderer.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Shaders/Material.h"

// Meshes that scripts draw without a game object, for one frame.

template <>
inline constexpr ManagedRecord kManagedRecord<MaterialPropertyBlock> = ManagedRecord::kHeldByAddress;

static void DrawMesh(Mesh* mesh, const Matrix4x4f& matrix, PPtr<Material> material, uint32_t layer,
                     Camera* camera, int32_t subMesh, const MaterialPropertyBlock* properties,
                     bool castShadows, bool receiveShadows) {
    IntermediateRenderer::Description description;
    description.matrix = matrix;
    description.mesh = mesh;
    description.subMesh = subMesh;
    description.material = material;
    if (properties) description.properties = *properties;
    description.layer = layer;
    description.castShadows = castShadows;
    description.receiveShadows = receiveShadows;
    AddIntermediateRenderer(description, camera);
}

static const InternalCalls s_DrawMeshCalls([] {
    Bind<"OrvelEngine.Graphics::INTERNAL_CALL_Internal_DrawMeshMatrix", &DrawMesh>();
    Bind<"OrvelEngine.Graphics::INTERNAL_CALL_Internal_DrawMeshTR",
         [](Mesh* mesh, const Vector3f& position, const Quaternionf& rotation, PPtr<Material> material,
            uint32_t layer, Camera* camera, int32_t subMesh, const MaterialPropertyBlock* properties,
            bool castShadows, bool receiveShadows) {
             Matrix4x4f matrix;
             matrix.SetTR(position, rotation);
             DrawMesh(mesh, matrix, material, layer, camera, subMesh, properties, castShadows,
                      receiveShadows);
         }>();
    Bind<"OrvelEngine.Graphics::INTERNAL_CALL_Internal_DrawMeshNow1",
         [](Mesh& mesh, const Vector3f& position, const Quaternionf& rotation, int32_t subMesh) {
             DrawMeshNow(mesh, position, rotation, subMesh);
         }>();
    Bind<"OrvelEngine.Graphics::INTERNAL_CALL_Internal_DrawMeshNow2",
         [](Mesh& mesh, const Matrix4x4f& matrix, int32_t subMesh) { DrawMeshNow(mesh, matrix, subMesh); }>();
});
