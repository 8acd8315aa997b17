#include "Runtime/Camera/IntermediateRenderer.h"

#include <cmath>

#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/DrawMesh.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Utilities/MemoryPool.h"

static MemoryPool& GetPool() {
    // Never destroyed: renderers may live until the program ends.
    static MemoryPool& pool = *new MemoryPool(sizeof(IntermediateRenderer), 256, "IntermediateRenderer");
    return pool;
}

void* IntermediateRenderer::operator new(size_t size) {
    return GetPool().Allocate(size);
}
void IntermediateRenderer::operator delete(void* renderer) {
    GetPool().Deallocate(renderer);
}

static TransformType GetTransformType(const Matrix4x4f& matrix) {
    const auto isClose = [](float a, float b) { return std::abs(a - b) <= 0.0001f * std::abs(b); };
    const Vector3f x = matrix.GetAxis(0), y = matrix.GetAxis(1), z = matrix.GetAxis(2);
    const float sizes[] = {SqrMagnitude(x), SqrMagnitude(y), SqrMagnitude(z)};
    TransformType type = kNoScale;
    if (!isClose(sizes[0], sizes[1]) || !isClose(sizes[1], sizes[2]))
        type = kNonUniformScale;
    else if (!isClose(sizes[0], 1))
        type = kUniformScale;
    return Dot(Vector3f::Cross(x, y), z) < 0 ? type | kNegativeScale : type;
}

IntermediateRenderer::IntermediateRenderer(const Description& description)
    : m_Mesh(description.mesh), m_SubMesh(description.subMesh), m_Material(description.material) {
    if (description.properties) {
        m_OwnProperties = std::make_unique<PropertySheet>();
        description.properties->ApplyTo(*m_OwnProperties);
    }
    m_CastShadows = description.castShadows;
    m_ReceiveShadows = description.receiveShadows;
    if (m_Mesh) m_Mesh->AddIntermediateUser(m_MeshUserNode);

    m_Visible.worldMatrix = description.matrix;
    m_Visible.transformType = GetTransformType(description.matrix);
    m_Visible.bounds = m_Mesh ? m_Mesh->GetBounds() : AABB();
    m_Visible.sceneNode = &m_Node;
    m_Node.renderer = this;
    m_Node.visibleNode = &m_Visible;
    m_Node.layer = description.layer;
    TransformAABBByMatrix(m_Visible.bounds, description.matrix, m_Visible.transformType, m_Node.bounds);
}

IntermediateRenderer::~IntermediateRenderer() = default;

void IntermediateRenderer::Render(int32_t) {
    if (m_MeshUserNode.IsLinked()) DrawMeshSubset(*m_Mesh, m_SubMesh);
}

void AddIntermediateRenderer(const IntermediateRenderer::Description& description, Camera* camera) {
    auto renderer = std::make_unique<IntermediateRenderer>(description);
    if (camera) {
        camera->AddIntermediateRenderer(std::move(renderer));
    } else {
        GetScene().AddIntermediateRenderer(std::move(renderer));
    }
}
