#pragma once

#include "Runtime/Filters/Particles/ParticleEmitter.h"

class Mesh;

// Emits particles from the vertices or triangles of the mesh filter's mesh.
class MeshParticleEmitter : public ParticleEmitter {
    ENGINE_CLASS(MeshParticleEmitter, ParticleEmitter, 87)
    ENGINE_FIELDS

    using ParticleEmitter::ParticleEmitter;

    const PPtr<Mesh>& GetMesh() const { return m_Mesh; }
    void SetMesh(PPtr<Mesh> mesh);

 private:
    void SetupParticles(const Vector3f& velocity, const Matrix3x3f& rotation, size_t firstIndex) override;
    size_t ChooseVertex(size_t vertexCount);

    bool m_InterpolateTriangles = false;
    bool m_Systematic = false;  // use the vertices in order
    float m_MinNormalVelocity = 0;
    float m_MaxNormalVelocity = 0;
    PPtr<Mesh> m_Mesh;
    size_t m_NextVertex = 0;
};
