#pragma once

#include <vector>

#include "Runtime/Camera/Renderer.h"

class Animation;
class Mesh;
class VBO;

// Draws a mesh that follows its bones. Once a frame, while a camera sees it, the vertices are bent into a
// buffer of its own. Its space is that of its transform without the scale, which is in the vertices.
class SkinnedMeshRenderer : public Renderer {
    ENGINE_CLASS(SkinnedMeshRenderer, Renderer, 137)
    ENGINE_FIELDS

    using Renderer::Renderer;
    ~SkinnedMeshRenderer() override;
    void Withdraw() override;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void OnGameObjectActivated() override;
    void OnGameObjectDeactivated(int32_t mode) override;
    void OnBecameVisible() override;
    void OnBecameInvisible() override;
    void UpdateTransformInfo(VisibleRenderNode& visible) const override;
    void Render(int32_t subset) override;
    AABB GetWorldAABB() const override;
    AABB GetLocalAABB() const override;

    // Once a frame, when the animations have moved the bones.
    static void UpdateAllSkins();

    const PPtr<Mesh>& GetMesh() const { return m_Mesh; }
    void SetMesh(PPtr<Mesh> mesh);
    // In the order of the mesh's bone indices.
    const std::vector<PPtr<Transform>>& GetBones() const { return m_Bones; }
    void SetBones(const std::vector<PPtr<Transform>>& bones) { m_Bones = bones; }
    // Bones that move a vertex: 1, 2, 4, or 0 for as many as the quality settings say.
    int32_t GetQuality() const { return m_Quality; }
    void SetQuality(int32_t bonesPerVertex);
    bool GetSkinNormals() const { return m_SkinNormals; }
    void SetSkinNormals(bool skinNormals);
    // Also bends, and follows with its bounds, what no camera sees.
    bool GetUpdateWhenOffscreen() const { return m_UpdateWhenOffscreen; }
    void SetUpdateWhenOffscreen(bool update);

 private:
    void TakeOverMeshRenderer();
    void UpdateCachedMesh();
    void OnDidModifyMesh() { m_IsSourceDirty = true; }
    void OnDidModifyMeshDelete() { m_CachedMesh = nullptr; }

    void UpdateSkinListMembership(bool isActive);
    void Skin(uint32_t neededChannels);
    bool UpdateSource(uint32_t neededChannels);
    const std::vector<Matrix4x4f>* FindBindPoses() const;
    int32_t GetBonesPerVertex() const;
    void RequireBounds() const;

    PPtr<Mesh> m_Mesh;
    Mesh* m_CachedMesh = nullptr;
    IntrusiveListNode<Object> m_MeshUserNode{this};
    std::vector<PPtr<Transform>> m_Bones;
    // For meshes that have none.
    std::vector<Matrix4x4f> m_BindPose;
    // An animation that rests while no camera sees what it moves.
    PPtr<Animation> m_DisableAnimationWhenOffscreen;
    int32_t m_Quality = 0;
    bool m_UpdateWhenOffscreen = false;
    bool m_SkinNormals = true;

    IntrusiveListNode<SkinnedMeshRenderer> m_SkinNode{this};
    bool m_IsVisible = false;
    bool m_IsSkinOutdated = false;
    AABB m_Bounds;
    bool m_AreBoundsDirty = true;

    VBO* m_VBO = nullptr;
    // All that shaders have asked for; the mesh may lack some of it.
    uint32_t m_Channels = 0;
    // The mesh as it was modelled, in the layout of the buffer.
    std::vector<uint8_t> m_SourceVertices;
    bool m_IsSourceDirty = true;
};
