#include <algorithm>

#include "Runtime/Camera/MeshFilter.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Mesh/Mesh.h"

// For the optional channels, which null empties like an empty array.
template <class T, bool (Mesh::*kSetter)(std::span<const T>)>
static void SetChannel(Mesh& mesh, std::optional<std::span<const T>> values) {
    (mesh.*kSetter)(values.value_or(std::span<const T>()));
}

template <class T, class Convert>
static std::vector<T> GetFromTangentSpace(const Mesh& mesh, Convert convert) {
    std::vector<T> values(mesh.GetTangentSpace().size());
    std::transform(mesh.GetTangentSpace().begin(), mesh.GetTangentSpace().end(), values.begin(), convert);
    return values;
}

static const InternalCalls s_MeshCalls([] {
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_Internal_Create",
         [](MonoObject* wrapper) { AttachManagedWrapper(*NewObject<Mesh>(), wrapper); }>();
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_Clear", &Mesh::Clear>();

    Bind<"OrvelEngine.Mesh::get_vertexCount",
         [](const Mesh& mesh) { return static_cast<int32_t>(mesh.GetVertexCount()); }>();
    BindProperty<"OrvelEngine.Mesh", "vertices", &Mesh::GetVertices,
                 [](Mesh& mesh, std::span<const Vector3f> vertices) { mesh.SetVertices(vertices); }>();
    BindProperty<"OrvelEngine.Mesh", "normals",
                 [](const Mesh& mesh) {
                     return GetFromTangentSpace<Vector3f>(mesh,
                                                          [](const Tangent& frame) { return frame.normal; });
                 },
                 &SetChannel<Vector3f, &Mesh::SetNormals>>();
    BindProperty<"OrvelEngine.Mesh", "tangents",
                 [](const Mesh& mesh) {
                     return GetFromTangentSpace<Vector4f>(mesh, [](const Tangent& frame) {
                         return Vector4f{frame.tangent.x, frame.tangent.y, frame.tangent.z, frame.handedness};
                     });
                 },
                 [](Mesh& mesh, std::span<const Vector4f> tangents) { mesh.SetTangents(tangents); }>();
    BindProperty<"OrvelEngine.Mesh", "uv", &Mesh::GetUV, &SetChannel<Vector2f, &Mesh::SetUV>>();
    BindProperty<"OrvelEngine.Mesh", "uv2", &Mesh::GetUV1, &SetChannel<Vector2f, &Mesh::SetUV1>>();
    BindProperty<"OrvelEngine.Mesh", "colors",
                 [](const Mesh& mesh) {
                     std::vector<ColorRGBAf> colors(mesh.GetColors().size());
                     std::transform(mesh.GetColors().begin(), mesh.GetColors().end(), colors.begin(),
                                    ColorRGBAf::FromColorRGBA32);
                     return colors;
                 },
                 &SetChannel<ColorRGBAf, &Mesh::SetColors>>();
    BindProperty<"OrvelEngine.Mesh", "boneWeights",
                 [](const Mesh& mesh) -> const std::vector<BoneInfluence>& { return mesh.GetBoneWeights(); },
                 &SetChannel<BoneInfluence, &Mesh::SetBoneWeights>>();
    BindProperty<"OrvelEngine.Mesh", "bindposes", &Mesh::GetBindPoses, &Mesh::SetBindPoses>();
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_RecalculateNormals", &Mesh::RecalculateNormals>();

    BindProperty<"OrvelEngine.Mesh", "bounds", &Mesh::GetBounds, &Mesh::SetBounds>();
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_RecalculateBounds", &Mesh::RecalculateBounds>();

    BindProperty<"OrvelEngine.Mesh", "subMeshCount",
                 [](const Mesh& mesh) { return static_cast<int32_t>(mesh.GetSubMeshCount()); },
                 &Mesh::SetSubMeshCount>();
    BindProperty<"OrvelEngine.Mesh", "triangles", &Mesh::GetAllTriangles,
                 [](Mesh& mesh, std::span<const uint32_t> triangles) {
                     mesh.SetSubMeshCount(1);
                     mesh.SetTriangles(triangles, 0);
                 }>();
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_GetTriangles", &Mesh::GetTriangles>();
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_SetTriangles",
         [](Mesh& mesh, std::span<const uint32_t> triangles, int32_t subMesh) {
             mesh.SetTriangles(triangles, subMesh);
         }>();
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_SetTrianglesDontRebuildCollisionTriangles",
         [](Mesh& mesh, std::span<const uint32_t> triangles, bool isStrip, int32_t subMesh) {
             mesh.SetIndices(triangles.data(), triangles.size(), subMesh,
                             isStrip ? kIndicesAreStrip : IndexFlags{});
         }>();
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_GetTriangleStrip", &Mesh::GetTriangleStrip>();
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_SetTriangleStrip",
         [](Mesh& mesh, std::span<const uint32_t> strip, int32_t subMesh) {
             mesh.SetTriangles(strip, subMesh, true);
         }>();
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_HasStrips", &Mesh::HasStrips>();
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_Optimize", &Mesh::Optimize>();
});

static const InternalCalls s_MeshFilterCalls([] {
    BindProperty<"OrvelEngine.MeshFilter", "mesh", &MeshFilter::GetInstantiatedMesh,
                 &MeshFilter::SetSharedMesh>();
    BindProperty<"OrvelEngine.MeshFilter", "sharedMesh", &MeshFilter::GetSharedMesh,
                 &MeshFilter::SetSharedMesh>();
});
