#pragma once

#include <memory>

#include "Runtime/Camera/Renderer.h"

class Mesh;

// Draws the mesh supplied by the game object's mesh filter or text mesh.
class MeshRenderer : public Renderer {
    ENGINE_CLASS(MeshRenderer, Renderer, 23)

    explicit MeshRenderer(ObjectCreationMode mode);
    ~MeshRenderer() override;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void Render(int32_t subset) override;
    void UpdateTransformInfo(VisibleRenderNode& visible) const override;
    AABB GetLocalAABB() const override;
    int32_t GetStaticBatchKey() const override;

    const PPtr<Mesh>& GetMesh() const { return m_Mesh; }
    void SetMesh(PPtr<Mesh> mesh);

 private:
    void UpdateCachedMesh();
    void UpdateScaledMesh();

    void OnTransformChanged(TransformChange changes);
    void OnDidModifyMesh() { m_IsScaledMeshDirty = true; }
    void OnDidModifyMeshDelete() { m_CachedMesh = nullptr; }

    PPtr<Mesh> m_Mesh;
    Mesh* m_CachedMesh = nullptr;
    IntrusiveListNode<Object> m_MeshUserNode{this};
    // The world matrix has no scale, so the scale is baked into this copy of the mesh. Null for an unscaled
    // transform.
    std::unique_ptr<Mesh> m_ScaledMesh;
    Matrix4x4f m_BakedScale = Matrix4x4f::identity;
    bool m_IsScaledMeshDirty = true;
};
