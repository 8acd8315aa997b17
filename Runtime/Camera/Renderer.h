#pragma once

#include <vector>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/Camera/BaseRenderer.h"
#include "Runtime/Utilities/IntrusiveList.h"

class Transform;
enum TransformChange : int32_t;

// A component that draws its game object. It is in the scene tree while it is enabled, has something to draw
// and its game object is active; it enters the tree with the next ProcessPendingUpdates and leaves it at
// once.
class Renderer : public Component, public BaseRenderer {
    ENGINE_ABSTRACT_CLASS(Renderer, Component, 25)
    ENGINE_FIELDS

    explicit Renderer(ObjectCreationMode mode);
    void Withdraw() override;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void OnEventInterestChanged(EventInterest mask) override;
    void OnGameObjectActivated() override;
    void OnGameObjectDeactivated(DeactivationMode mode) override;

    Matrix4x4f GetWorldMatrix() const override;
    AABB GetWorldAABB() const override;
    void UpdateTransformInfo(VisibleRenderNode& visible) const override;
    void OnBecameVisible() override;
    void OnBecameInvisible() override;
    void OnSceneDestroyed() override;
    uint32_t GetLayer() const override;
    bool IsIntermediate() const override { return false; }
    int32_t GetMaterialCount() const override { return static_cast<int32_t>(m_Materials.size()); }
    PPtr<Material> GetMaterial(int32_t index) const override {
        return m_Materials[static_cast<size_t>(index)];
    }
    int32_t GetSubsetIndex(int32_t material) const override;

    // Adds, updates or removes the scene nodes of the renderers that changed since the last call.
    static void ProcessPendingUpdates();
    // Adds, updates or removes this renderer's scene node.
    virtual void UpdateSceneNode();
    // Must be called whenever the local bounds change.
    void NotifyBoundsChanged();

    bool GetEnabled() const { return m_Enabled; }
    void SetEnabled(bool enabled);
    // Lets a derived class hide the renderer while it has nothing to draw, independently of `enabled`.
    void SetOwnerVisible(bool visible);
    bool IsOwnerVisible() const { return m_IsOwnerVisible; }

    bool GetCastShadows() const { return m_CastShadows; }
    void SetCastShadows(bool cast);
    bool GetReceiveShadows() const { return m_ReceiveShadows; }
    void SetReceiveShadows(bool receive);
    void SetLightmapTilingOffset(const Vector4f& tilingOffset);

    void SetMaterialCount(int32_t count);
    void SetMaterialAt(PPtr<Material> material, int32_t index);
    void SetSubsetIndex(int32_t material, int32_t subMesh);
    void SetMaterials(const std::vector<PPtr<Material>>& materials,
                      const std::vector<uint32_t>& subsetIndices);
    const std::vector<PPtr<Material>>& GetMaterials() const { return m_Materials; }
    const std::vector<uint32_t>& GetSubsetIndices() const { return m_SubsetIndices; }

    // The game object's transform, or the static batch root for a part of a combined mesh.
    const Transform* GetRenderingTransform() const;
    PPtr<Transform> GetStaticBatchRoot() const { return m_StaticBatchRoot; }
    void SetStaticBatchRoot(PPtr<Transform> root) { m_StaticBatchRoot = root; }

 protected:
    void SetPendingUpdate(bool isPending);
    // Transforms world bounds into the game object's local space, ignoring its scale.
    AABB GetUnscaledLocalBounds(const AABB& worldBounds) const;
    // Message handlers. A derived class that handles the same message must call these.
    void OnTransformChanged(TransformChange changes);
    void OnLayersChanged();

 private:
    // Whether the renderer belongs in the scene tree.
    bool IsShown() const { return m_Enabled && m_IsOwnerVisible && IsGameObjectActive(); }
    void RequestImageCopyForGrabPasses() const;

    IntrusiveListNode<Renderer> m_PendingUpdateNode{this};
    std::vector<PPtr<Material>> m_Materials;
    // Empty when material i draws sub-mesh i.
    std::vector<uint32_t> m_SubsetIndices;
    PPtr<Transform> m_StaticBatchRoot;
    bool m_Enabled = true;
    bool m_IsOwnerVisible = true;
};

// Whether the renderer provides its game object's bounds, which it does even while disabled.
bool IsRendererActive(const Renderer& renderer);

// The identity transform used by combined meshes without a root. It lives as long as the engine.
void CreateHiddenTransform();
void DestroyHiddenTransform();
