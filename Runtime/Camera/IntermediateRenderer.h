#pragma once

#include <memory>
#include <optional>

#include "Runtime/Camera/BaseRenderer.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Shaders/MaterialPropertyBlock.h"
#include "Runtime/Utilities/IntrusiveList.h"

class Camera;
class Mesh;

// A sub-mesh that a script has queued for this frame, with its material and matrix.
class IntermediateRenderer : public BaseRenderer {
 public:
    struct Description {
        Matrix4x4f matrix = Matrix4x4f::identity;
        Mesh* mesh = nullptr;  // null draws nothing
        int32_t subMesh = 0;
        PPtr<Material> material;
        std::optional<MaterialPropertyBlock> properties;
        uint32_t layer = 0;
        bool castShadows = true;
        bool receiveShadows = true;
    };
    explicit IntermediateRenderer(const Description& description);
    ~IntermediateRenderer() override;

    static void* operator new(size_t size);
    static void operator delete(void* renderer);

    void Render(int32_t subset) override;
    PropertySheet* GetOwnProperties() const override { return m_OwnProperties.get(); }
    Matrix4x4f GetWorldMatrix() const override { return m_Visible.worldMatrix; }
    AABB GetWorldAABB() const override { return m_Node.bounds; }
    AABB GetLocalAABB() const override { return m_Visible.bounds; }
    // The transform never changes.
    void UpdateTransformInfo(VisibleRenderNode&) const override {}
    uint32_t GetLayer() const override { return m_Node.layer; }
    bool IsIntermediate() const override { return true; }
    int32_t GetMaterialCount() const override { return 1; }
    PPtr<Material> GetMaterial(int32_t) const override { return m_Material; }

    SceneNode& GetNode() { return m_Node; }

 private:
    Mesh* m_Mesh;
    int32_t m_SubMesh;
    PPtr<Material> m_Material;
    std::unique_ptr<PropertySheet> m_OwnProperties;
    SceneNode m_Node;
    VisibleRenderNode m_Visible;
    // Unlinked when the mesh is destroyed.
    IntrusiveListNode<IntermediateRenderer> m_MeshUserNode{this};
};

// Queues a renderer for one camera, or for all cameras if `camera` is null.
void AddIntermediateRenderer(const IntermediateRenderer::Description& description, Camera* camera);
