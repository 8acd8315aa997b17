#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Ray.h"
#include "Runtime/Math/Rect.h"

class CameraImageFilterChain;
class CameraRenderable;
class Cubemap;
class IntermediateRenderer;
class RenderTexture;
class Shader;
struct CameraWork;

namespace Orvel {
class Material;
}

// What a camera does with its part of the target before it draws.
enum CameraClearFlags : uint32_t {
    kClearWithSkybox = 1,
    kClearColorAndDepth = 2,
    kClearDepth = 3,
    kClearNothing = 4,
};

// Options of RenderCamera and SetupRenderState.
enum CameraRenderFlags : uint32_t {
    // A disabled camera draws its layers and its GUI too.
    kRenderDisabledCamera = 1,
    kSetTargetAndViewport = 2,
    kPrepareImageFilters = 4,
};

// An eye that turns the scene into pixels, on a part of the screen or in a texture. It looks along the +z
// axis of its transform. Rectangles are those of the picture as the player sees it, however the phone is
// held, with the origin at the bottom left.
class Camera : public Behaviour {
    ENGINE_CLASS(Camera, Behaviour, 20)
    ENGINE_FIELDS

    explicit Camera(ObjectCreationMode mode);
    ~Camera() override;
    void Withdraw() override;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void AddToManager() override;
    void RemoveFromManager() override;

    // Projection and view. Each is computed from the settings and the transform until a script sets one.
    const Matrix4x4f& GetProjectionMatrix() const;
    void SetProjectionMatrix(const Matrix4x4f& matrix);
    void ResetProjectionMatrix();
    bool IsProjectionAutomatic() const { return m_Projection.isAutomatic; }
    // The one that the settings alone give.
    Matrix4x4f CalculateProjectionMatrix() const;
    const Matrix4x4f& GetWorldToCameraMatrix() const;
    void SetWorldToCameraMatrix(const Matrix4x4f& matrix);
    void ResetWorldToCameraMatrix();
    Matrix4x4f GetCameraToWorldMatrix() const;
    const Matrix4x4f& GetWorldToClipMatrix() const;

    // Degrees, from the lower to the upper edge.
    float GetFieldOfView() const { return m_FieldOfView; }
    void SetFieldOfView(float degrees);
    float GetNear() const { return m_NearClip; }
    void SetNear(float distance);
    float GetFar() const { return m_FarClip; }
    void SetFar(float distance);
    bool IsOrthographic() const { return m_Orthographic; }
    void SetOrthographic(bool orthographic);
    // Half the height of an orthographic view.
    float GetOrthographicSize() const { return m_OrthographicSize; }
    void SetOrthographicSize(float size);
    // Width over height. That of the pixel rect until a script sets one.
    float GetAspect() const { return m_Aspect; }
    void SetAspect(float aspect);
    void ResetAspect();
    virtual void RefreshAutomaticAspect();

    virtual Rectf GetWindowRect() const;
    // As a part of the target, 0 to 1 along each side.
    const Rectf& GetNormalizedViewportRect() const { return m_NormalizedViewPortRect; }
    void SetNormalizedViewportRect(const Rectf& rect);
    Rectf GetPixelRect() const;
    void SetPixelRect(const Rectf& rect);
    // Where the camera draws at the moment: all of a texture that its image filters read.
    Rectf GetRenderTargetRect() const;

    // Screen points are pixels, viewport points parts of the pixel rect; z is the distance in front of the
    // camera. Zero where there is no such point.
    Vector3f WorldToScreenPoint(const Vector3f& point) const;
    Vector3f ScreenToWorldPoint(const Vector3f& point) const;
    Vector3f ScreenToViewportPoint(const Vector3f& point) const;
    Vector3f ViewportToScreenPoint(const Vector3f& point) const;
    Vector3f WorldToViewportPoint(const Vector3f& point) const;
    Vector3f ViewportToWorldPoint(const Vector3f& point) const;
    Ray ScreenPointToRay(const Vector3f& point) const;
    Ray ViewportPointToRay(const Vector3f& point) const;
    // How wide the view is at the far plane.
    float GetFarPlaneWorldWidth() const;
    Vector3f GetPosition() const;
    // Units a second, from one picture to the next.
    const Vector3f& GetVelocity() const { return m_Velocity; }

    uint32_t GetClearFlags() const { return m_ClearFlags; }
    void SetClearFlags(uint32_t flags) { m_ClearFlags = flags; }
    const ColorRGBAf& GetBackgroundColor() const { return m_BackGroundColor; }
    void SetBackgroundColor(const ColorRGBAf& color) { m_BackGroundColor = color; }
    uint32_t GetCullingMask() const { return m_CullingMask.m_Bits; }
    void SetCullingMask(uint32_t mask) { m_CullingMask.m_Bits = mask; }
    // Cameras of lower depth draw first.
    float GetDepth() const { return m_Depth; }
    void SetDepth(float depth);
    // Null is the screen.
    RenderTexture* GetTargetTexture() const;
    void SetTargetTexture(RenderTexture* texture);
    // Where each layer ends; 0 is the far plane.
    const std::array<float, kLayerCount>& GetLayerCullDistances() const { return m_LayerCullDistances; }
    void SetLayerCullDistances(const std::array<float, kLayerCount>& distances) {
        m_LayerCullDistances = distances;
    }
    // How far behind the far plane each layer ends.
    std::array<float, kLayerCount> GetLayerFarPlaneOffsets() const;
    // Everything but the layers' distances, with the place of the other camera.
    void CopyFrom(const Camera& other);

    // Finds what the camera sees, then draws it. Neither does anything for a view without extent.
    void Cull(bool cullEvenIfDisabled, const Vector3f& position);
    // `flags` are CameraRenderFlags. A replacement shader draws the scene alone: no messages, no image
    // filters.
    virtual void RenderCamera(uint32_t flags, Shader* replacementShader, const std::string& replacementTag);
    // Draws now, outside the frame's order. Unless `dontRestore`, everything is then as it was before.
    void Render(bool dontRestore, Shader* replacementShader, const std::string& replacementTag);
    // This device has no cube maps: both only say what is wrong with the request, and give false.
    bool RenderToCubemap(const Cubemap* cubemap, int32_t faceMask);
    bool RenderToCubemapRT(const RenderTexture& texture, int32_t faceMask);
    // For drawing by hand. Null makes the screen the target, with no camera.
    static void SetupCurrent(Camera* camera);
    // False when there is nothing to draw into.
    bool SetupRenderState(uint32_t flags);
    // As the clear flags say.
    void DoClear();
    // Shaders that draw in place of the materials' own.
    void SetReplacementShader(Shader* shader, const std::string& tag);
    void ResetReplacementShader() { SetReplacementShader(nullptr, ""); }

    void AddCameraRenderable(CameraRenderable& renderable) { m_RenderLayers.push_back(&renderable); }
    void RemoveCameraRenderable(CameraRenderable& renderable);
    CameraImageFilterChain& GetImageFilters();
    // To be drawn by this camera alone, and once.
    void AddIntermediateRenderer(std::unique_ptr<IntermediateRenderer> renderer);
    const std::vector<std::unique_ptr<IntermediateRenderer>>& GetIntermediateRenderers() const;
    void DeleteIntermediateRenderers();
    // The game object's own sky, or the level's; null where there is none.
    Orvel::Material* GetSkyboxMaterial() const;

 private:
    struct CachedMatrix {
        Matrix4x4f value = Matrix4x4f::identity;
        bool isDirty = true;
        bool isAutomatic = true;
    };

    void OnTransformChanged(int32_t changeMask);
    void InvalidateView();
    void InvalidateProjection();
    void UpgradeClearFlags();

    // The width and height of what the camera draws into.
    Rectf GetReferenceRect() const;
    bool HasView() const;
    bool ClearsColor() const {
        return m_ClearFlags == kClearWithSkybox || m_ClearFlags == kClearColorAndDepth;
    }
    void PrepareImageFilters(RenderTexture* target, const RectInt& viewport);
    bool UnprojectScreenPoint(const Vector3f& point, Vector3f& world) const;

    void UpdateVelocity();
    void SetShaderTimeGlobals() const;
    void ClearTarget(bool clearColor, bool clearDepth) const;
    void ClearOrDrawSky(Shader* shader, const std::string& tag) const;
    void CullScene(CameraWork& work, bool cullEvenIfDisabled, const Vector3f& position);
    void DrawPicture(CameraWork& work, uint32_t flags, bool isReplaced, Shader* shader,
                     const std::string& tag);
    void DrawCulledObjects(CameraWork& work, bool sendsMessages, Shader* shader, const std::string& tag);
    void CallPreRenderLayers(Shader* shader, const std::string& tag);
    void CallPostRenderLayers(Shader* shader, const std::string& tag);
    void DrawGUILayer(Shader* shader, const std::string& tag) const;

    uint32_t m_ClearFlags = kClearWithSkybox;
    ColorRGBAf m_BackGroundColor;
    Rectf m_NormalizedViewPortRect = {0, 0, 1, 1};
    float m_NearClip = 0.3f;
    float m_FarClip = 1000;
    float m_FieldOfView = 60;
    bool m_Orthographic = false;
    float m_OrthographicSize = 100;
    float m_Depth = 0;
    BitField m_CullingMask{0xFFFFFFFF};
    PPtr<RenderTexture> m_TargetTexture;

    mutable CachedMatrix m_WorldToCamera;
    mutable CachedMatrix m_Projection;
    mutable CachedMatrix m_WorldToClip;
    float m_Aspect = 1;
    bool m_IsAspectAutomatic = true;
    std::array<float, kLayerCount> m_LayerCullDistances{};

    Vector3f m_Velocity;
    Vector3f m_LastPosition;
    // The target, or the texture that the image filters read first.
    PPtr<RenderTexture> m_CurrentTarget;
    PPtr<Shader> m_ReplacementShader;
    std::string m_ReplacementTag;

    std::vector<CameraRenderable*> m_RenderLayers;
    std::shared_ptr<CameraWork> m_Work;
};
