#pragma once

#include <cstdint>

#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector4.h"

class PropertySheet;
struct SceneNode;
struct VisibleRenderNode;

// Anything that cameras cull and draw: renderer components, and meshes queued for one frame.
class BaseRenderer {
 public:
    virtual ~BaseRenderer() = default;

    // Draws a sub-mesh with the pass that was set last.
    virtual void Render(int32_t subset) = 0;
    // Property values that take precedence over the material's; null if there are none.
    virtual PropertySheet* GetOwnProperties() const { return nullptr; }

    // Rotation and translation only: the scale is baked into the geometry.
    virtual Matrix4x4f GetWorldMatrix() const = 0;
    virtual AABB GetWorldAABB() const = 0;
    virtual AABB GetLocalAABB() const = 0;
    // By which cameras and lights find the renderer, in world space.
    virtual AABB GetSceneBounds() const { return GetWorldAABB(); }
    // Writes the matrix and bounds into the node that the cameras share.
    virtual void UpdateTransformInfo(VisibleRenderNode& visible) const = 0;

    // Called when the first camera sees the renderer, and when the last one stops seeing it.
    virtual void OnBecameVisible() {}
    virtual void OnBecameInvisible() {}

    virtual uint32_t GetLayer() const = 0;
    uint32_t GetLayerMask() const {
        const uint32_t layer = GetLayer();
        return layer < kLayerCount ? 1u << layer : 0;
    }
    virtual bool IsIntermediate() const = 0;

    virtual int32_t GetMaterialCount() const = 0;
    virtual PPtr<Material> GetMaterial(int32_t index) const = 0;
    // The sub-mesh that a material draws.
    virtual int32_t GetSubsetIndex(int32_t material) const { return material; }
    // Equal for renderers that draw parts of one combined mesh; 0 for all others.
    virtual int32_t GetStaticBatchKey() const { return 0; }

    // -1 means no lightmap.
    int32_t GetLightmapIndex() const { return m_LightmapIndex == kNoLightmap ? -1 : m_LightmapIndex; }
    void SetLightmapIndex(int32_t index);
    // Scale in x and y, offset in z and w.
    const Vector4f& GetLightmapTilingOffset() const { return m_LightmapTilingOffset; }

    void RemoveFromScene();
    virtual void OnSceneDestroyed() { RemoveFromScene(); }
    // Whether any camera saw the renderer in its last culling.
    bool IsVisibleInScene() const;

 protected:
    static constexpr uint8_t kNoLightmap = 255;

    // Null while the renderer is not in the scene tree.
    SceneNode* m_SceneNode = nullptr;
    Vector4f m_LightmapTilingOffset = {1, 1, 0, 0};
    bool m_CastShadows = true;
    bool m_ReceiveShadows = true;
    uint8_t m_LightmapIndex = kNoLightmap;
};
