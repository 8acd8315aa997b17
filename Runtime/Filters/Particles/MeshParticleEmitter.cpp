#include "Runtime/Filters/Particles/MeshParticleEmitter.h"

#include <span>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Math/Random.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

IMPLEMENT_ENGINE_CLASS(MeshParticleEmitter)

static Rand s_Rand{1};

template <class Context>
void MeshParticleEmitter::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_InterpolateTriangles, "m_InterpolateTriangles");
    transfer.Transfer(m_Systematic, "m_Systematic");
    transfer.Transfer(m_MinNormalVelocity, "m_MinNormalVelocity");
    transfer.Transfer(m_MaxNormalVelocity, "m_MaxNormalVelocity");
    transfer.Transfer(m_Mesh, "m_Mesh");
}
IMPLEMENT_ENGINE_FIELDS(MeshParticleEmitter)

void MeshParticleEmitter::SetMesh(PPtr<Mesh> mesh) {
    m_Mesh = mesh;
    MarkChanged();
}

namespace {

// In mesh space. The normal is zero if the mesh has none.
struct SurfacePoint {
    Vector3f position;
    Vector3f normal;
};

// The triangles of a mesh's first sub-mesh, from which particles are emitted.
class Surface {
 public:
    Surface(const Mesh& mesh, const uint16_t* indices)
        : m_Mesh(mesh),
          m_Indices(indices, mesh.GetSubMesh(0).indexCount),
          m_IsStrip(mesh.GetSubMesh(0).isTriStrip) {}

    SurfacePoint GetVertex(size_t index) const {
        const std::vector<Tangent>& frames = m_Mesh.GetTangentSpace();
        return {m_Mesh.GetVertices()[index], frames.empty() ? Vector3f::zero : frames[index].normal};
    }

    bool HasTriangles() const {
        if (!m_IsStrip) return m_Indices.size() >= 3;
        for (size_t end = 2; end < m_Indices.size(); ++end)
            if (IsStripTriangle(end)) return true;
        return false;
    }

    SurfacePoint RandomPoint(Rand& rand) const {
        const size_t first = m_IsStrip ? RandomStripTriangle(rand) : rand.Get() % (m_Indices.size() / 3) * 3;
        float a = rand.GetFloat();
        float b = rand.GetFloat();
        if (a + b > 1) {
            a = 1 - a;
            b = 1 - b;
        }
        const float c = 1 - a - b;
        const SurfacePoint corners[] = {GetVertex(m_Indices[first]), GetVertex(m_Indices[first + 1]),
                                        GetVertex(m_Indices[first + 2])};
        return {a * corners[0].position + b * corners[1].position + c * corners[2].position,
                a * corners[0].normal + b * corners[1].normal + c * corners[2].normal};
    }

 private:
    // Strips contain degenerate triangles.
    bool IsStripTriangle(size_t end) const {
        const uint16_t a = m_Indices[end - 2], b = m_Indices[end - 1], c = m_Indices[end];
        return a != b && b != c && c != a;
    }
    size_t RandomStripTriangle(Rand& rand) const {
        const auto drawEnd = [&] { return 2 + rand.Get() % (m_Indices.size() - 2); };
        size_t end = drawEnd();
        if (!IsStripTriangle(end)) {
            end = drawEnd();
            while (!IsStripTriangle(end))
                if (++end == m_Indices.size()) end = drawEnd();
        }
        return end - 2;
    }

    const Mesh& m_Mesh;
    std::span<const uint16_t> m_Indices;
    bool m_IsStrip;
};

// Triangles may refer to vertices that the mesh no longer has.
bool HasUsableTriangles(const Mesh& mesh) {
    if (mesh.GetSubMeshCount() == 0) return false;
    const SubMesh& subMesh = mesh.GetSubMesh(0);
    return subMesh.indexCount > 0 && subMesh.firstVertex + subMesh.vertexCount <= mesh.GetVertexCount();
}

}  // namespace

size_t MeshParticleEmitter::ChooseVertex(size_t vertexCount) {
    if (!m_Systematic) return s_Rand.Get() % vertexCount;
    const size_t vertex = m_NextVertex < vertexCount ? m_NextVertex : 0;
    m_NextVertex = vertex + 1;
    return vertex;
}

// Without a usable mesh the new particles stay dead.
void MeshParticleEmitter::SetupParticles(const Vector3f& velocity, const Matrix3x3f& rotation,
                                         size_t firstIndex) {
    const Mesh* mesh = m_Mesh;
    if (!mesh || !HasUsableTriangles(*mesh)) return;
    const uint16_t* indices = mesh->GetIndices16(mesh->GetSubMesh(0));
    if (!indices) {
        ReportError(
            "Mesh particle emitter requires 16 bit index buffers. Please use a mesh with fewer vertices.",
            this);
        return;
    }
    const Surface surface(*mesh, indices);
    const bool usesTriangles = m_InterpolateTriangles && !m_Systematic;
    if (usesTriangles && !surface.HasTriangles()) return;

    Matrix3x3f rotationAndScale = rotation;
    rotationAndScale.MultiplyAssign(FindSibling<Transform>(*this)->GetWorldScale());
    Matrix3x3f normalMatrix = rotationAndScale;
    normalMatrix.InvertTranspose();

    for (size_t i = firstIndex; i < m_Particles.GetCount(); ++i) {
        ParticleData& particle = m_Particles.data[i];
        const size_t vertex = usesTriangles ? 0 : ChooseVertex(mesh->GetVertexCount());
        particle.energy = RandomEnergy(s_Rand);
        const SurfacePoint start = usesTriangles ? surface.RandomPoint(s_Rand) : surface.GetVertex(vertex);
        const Vector3f position =
            RandomPointOnPath(s_Rand, velocity) + rotationAndScale.MultiplyVector3(start.position);
        const Vector3f normal = NormalizeVector3fSafe(normalMatrix.MultiplyVector3(start.normal));
        particle.velocity = velocity + normal * RandomRange(s_Rand, m_MinNormalVelocity, m_MaxNormalVelocity);
        particle.velocity += rotation.MultiplyVector3(RandomPointInsideEllipsoid(s_Rand, rndVelocity));
        particle.color = kOpaqueWhite;
        particle.size = RandomSize(s_Rand);
        m_Particles.positions[i] = position;
        m_Info.bounds.Encapsulate(position);
    }
}
