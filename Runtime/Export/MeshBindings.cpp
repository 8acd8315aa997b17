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
    Bind<"OrvelEngine.Mesh::get_vertices", &Mesh::GetVertices>();
    Bind<"OrvelEngine.Mesh::set_vertices",
         [](Mesh& mesh, std::span<const Vector3f> vertices) { mesh.SetVertices(vertices); }>();
    Bind<"OrvelEngine.Mesh::get_normals", [](const Mesh& mesh) {
        return GetFromTangentSpace<Vector3f>(mesh, [](const Tangent& frame) { return frame.normal; });
    }>();
    Bind<"OrvelEngine.Mesh::set_normals", &SetChannel<Vector3f, &Mesh::SetNormals>>();
    Bind<"OrvelEngine.Mesh::get_tangents", [](const Mesh& mesh) {
        return GetFromTangentSpace<Vector4f>(mesh, [](const Tangent& frame) {
            return Vector4f{frame.tangent.x, frame.tangent.y, frame.tangent.z, frame.handedness};
        });
    }>();
    Bind<"OrvelEngine.Mesh::set_tangents",
         [](Mesh& mesh, std::span<const Vector4f> tangents) { mesh.SetTangents(tangents); }>();
    Bind<"OrvelEngine.Mesh::get_uv", &Mesh::GetUV>();
    Bind<"OrvelEngine.Mesh::set_uv", &SetChannel<Vector2f, &Mesh::SetUV>>();
    Bind<"OrvelEngine.Mesh::get_uv2", &Mesh::GetUV1>();
    Bind<"OrvelEngine.Mesh::set_uv2", &SetChannel<Vector2f, &Mesh::SetUV1>>();
    Bind<"OrvelEngine.Mesh::get_colors", [](const Mesh& mesh) {
        std::vector<ColorRGBAf> colors(mesh.GetColors().size());
        std::transform(mesh.GetColors().begin(), mesh.GetColors().end(), colors.begin(),
                       ColorRGBAf::FromColorRGBA32);
        return colors;
    }>();
    Bind<"OrvelEngine.Mesh::set_colors", &SetChannel<ColorRGBAf, &Mesh::SetColors>>();
    Bind<"OrvelEngine.Mesh::get_boneWeights",
         [](const Mesh& mesh) -> const std::vector<BoneInfluence>& { return mesh.GetBoneWeights(); }>();
    Bind<"OrvelEngine.Mesh::set_boneWeights", &SetChannel<BoneInfluence, &Mesh::SetBoneWeights>>();
    Bind<"OrvelEngine.Mesh::get_bindposes", &Mesh::GetBindPoses>();
    Bind<"OrvelEngine.Mesh::set_bindposes", &Mesh::SetBindPoses>();
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_RecalculateNormals", &Mesh::RecalculateNormals>();

    Bind<"OrvelEngine.Mesh::get_bounds", &Mesh::GetBounds>();
    Bind<"OrvelEngine.Mesh::set_bounds", &Mesh::SetBounds>();
    Bind<"OrvelEngine.Mesh::INTERNAL_CALL_RecalculateBounds", &Mesh::RecalculateBounds>();

    Bind<"OrvelEngine.Mesh::get_subMeshCount",
         [](const Mesh& mesh) { return static_cast<int32_t>(mesh.GetSubMeshCount()); }>();
    Bind<"OrvelEngine.Mesh::set_subMeshCount", &Mesh::SetSubMeshCount>();
    Bind<"OrvelEngine.Mesh::get_triangles", &Mesh::GetAllTriangles>();
    Bind<"OrvelEngine.Mesh::set_triangles", [](Mesh& mesh, std::span<const uint32_t> triangles) {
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
                             isStrip ? Mesh::kIndicesAreStrip : 0u);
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
    Bind<"OrvelEngine.MeshFilter::get_mesh", &MeshFilter::GetInstantiatedMesh>();
    Bind<"OrvelEngine.MeshFilter::set_mesh", &MeshFilter::SetSharedMesh>();
    Bind<"OrvelEngine.MeshFilter::get_sharedMesh", &MeshFilter::GetSharedMesh>();
    Bind<"OrvelEngine.MeshFilter::set_sharedMesh", &MeshFilter::SetSharedMesh>();
});
