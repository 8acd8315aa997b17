#pragma once

#include <vector>

#include "Runtime/Camera/Renderer.h"

class Animation;
class Mesh;
class VBO;

// The values other than kAuto are the number of bones per vertex.
enum class SkinQuality : int32_t { kAuto = 0, kOneBone = 1, kTwoBones = 2, kFourBones = 4 };

// Draws a mesh that follows its bones. While visible, it skins the vertices into its own buffer once per
// frame. Its local space is its transform's without the scale, which is baked into the vertices.
class SkinnedMeshRenderer : public Renderer {
    ENGINE_CLASS(SkinnedMeshRenderer, Renderer, 137)
    ENGINE_FIELDS

    using Renderer::Renderer;
    ~SkinnedMeshRenderer() override;
    void Withdraw() override;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void OnGameObjectActivated() override;
    void OnGameObjectDeactivated(DeactivationMode mode) override;
    void UpdateSceneNode() override;
    void OnBecameVisible() override;
    void OnBecameInvisible() override;
    void UpdateTransformInfo(VisibleRenderNode& visible) const override;
    void Render(int32_t subset) override;
    AABB GetWorldAABB() const override;
    AABB GetLocalAABB() const override;
    AABB GetSceneBounds() const override;

    // Called once per frame, after the animations have moved the bones.
    static void UpdateAllSkins();
    // Call before and after each picture that a script requests: it may pose the bones for that one alone.
    static void ExpectNewPoses();

    const PPtr<Mesh>& GetMesh() const { return m_Mesh; }
    void SetMesh(PPtr<Mesh> mesh);
    // In the order of the mesh's bone indices.
    const std::vector<PPtr<Transform>>& GetBones() const { return m_Bones; }
    void SetBones(const std::vector<PPtr<Transform>>& bones) { m_Bones = bones; }
    SkinQuality GetQuality() const { return m_Quality; }
    void SetQuality(SkinQuality quality);
    bool GetSkinNormals() const { return m_SkinNormals; }
    void SetSkinNormals(bool skinNormals);
    // Whether skin and bounds are also updated while no camera sees the renderer. Otherwise it then has the
    // bounds of its first pose; cameras find it in any pose all the same.
    bool GetUpdateWhenOffscreen() const { return m_UpdateWhenOffscreen; }
    void SetUpdateWhenOffscreen(bool update);

 private:
    void TakeOverMeshRenderer();
    void UpdateCachedMesh();
    void OnDidModifyMesh() { m_IsSourceDirty = true; }
    void OnDidModifyMeshDelete() { m_CachedMesh = nullptr; }

    bool NeedsSkin() const;
    bool HasNewPose() const;
    void UpdateAnimationCulling();
    void Skin(uint32_t neededChannels);
    bool UpdateSource(uint32_t neededChannels);
    const std::vector<Matrix4x4f>& GetBindPoses() const;
    int32_t GetBonesPerVertex() const;
    void RequireBounds() const;
    AABB FindReach() const;

    PPtr<Mesh> m_Mesh;
    Mesh* m_CachedMesh = nullptr;
    IntrusiveListNode<Object> m_MeshUserNode{this};
    std::vector<PPtr<Transform>> m_Bones;
    // Used if the mesh has no bind poses.
    std::vector<Matrix4x4f> m_BindPose;
    // An animation that is paused while no camera sees this renderer.
    PPtr<Animation> m_DisableAnimationWhenOffscreen;
    SkinQuality m_Quality = SkinQuality::kAuto;
    bool m_UpdateWhenOffscreen = false;
    bool m_SkinNormals = true;

    IntrusiveListNode<SkinnedMeshRenderer> m_SkinNode{this};
    bool m_IsVisible = false;
    bool m_NeedsAnimation = false;
    bool m_IsSkinOutdated = false;
    bool m_MayHaveNewPose = false;
    // The pose in which the renderer was last skinned.
    std::vector<Matrix4x4f> m_BoneMatrices;
    Matrix4x4f m_WorldToLocal;
    // Of the vertices as they were last skinned.
    AABB m_Bounds;
    bool m_AreBoundsDirty = true;
    // Found while scripts may still have been posing the bones.
    bool m_AreBoundsProvisional = false;
    // Of the pose in which the bounds were first found.
    AABB m_FirstBounds;
    // Where cameras and lights find the renderer: in it are the vertices in their current pose, whether or
    // not they have been skinned.
    AABB m_Reach;

    VBO* m_VBO = nullptr;
    // All channels that shaders have requested; the mesh may lack some.
    uint32_t m_Channels = 0;
    // The unskinned vertices, in the layout of the buffer.
    std::vector<uint8_t> m_SourceVertices;
    bool m_IsSourceDirty = true;
};
