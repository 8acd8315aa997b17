#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/Camera/ViewSettings.h"
#include "Runtime/GfxDevice/RenderStateTypes.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Ray.h"
#include "Runtime/Math/Rect.h"
#include "Runtime/Utilities/EnumFlags.h"

class CameraImageFilterChain;
class CameraRenderable;
class Cubemap;
class IntermediateRenderer;
class RenderTexture;
class Shader;
enum TransformChange : int32_t;
struct CameraWork;

// How a camera clears its viewport before it draws.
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
template <>
constexpr bool kIsFlagEnum<CameraRenderFlags> = true;

// Renders the scene to a part of the screen or into a texture, looking along its transform's +z axis.
// Rectangles are in the image as the player sees it, in any orientation, with the origin at the bottom left.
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
    // The projection computed from the settings, ignoring a matrix set by a script.
    Matrix4x4f CalculateProjectionMatrix() const;
    const Matrix4x4f& GetWorldToCameraMatrix() const;
    void SetWorldToCameraMatrix(const Matrix4x4f& matrix);
    void ResetWorldToCameraMatrix();
    Matrix4x4f GetCameraToWorldMatrix() const;
    const Matrix4x4f& GetWorldToClipMatrix() const;

    // The vertical field of view in degrees.
    float GetFieldOfView() const { return m_View.fieldOfView; }
    void SetFieldOfView(float degrees);
    float GetNear() const { return m_View.nearClip; }
    void SetNear(float distance);
    float GetFar() const { return m_View.farClip; }
    void SetFar(float distance);
    bool IsOrthographic() const { return m_View.isOrthographic; }
    void SetOrthographic(bool orthographic);
    // Half the height of an orthographic view.
    float GetOrthographicSize() const { return m_View.orthographicSize; }
    void SetOrthographicSize(float size);
    // Width divided by height. It follows the pixel rect until a script sets it.
    float GetAspect() const { return m_View.aspect; }
    void SetAspect(float aspect);
    void ResetAspect();
    virtual void RefreshAutomaticAspect();

    virtual Rectf GetWindowRect() const;
    // The viewport as a fraction of the target, 0 to 1 on each axis.
    const Rectf& GetNormalizedViewportRect() const { return m_NormalizedViewPortRect; }
    void SetNormalizedViewportRect(const Rectf& rect);
    Rectf GetPixelRect() const;
    void SetPixelRect(const Rectf& rect);
    // The rectangle being rendered: the whole temporary texture while image filters are active.
    Rectf GetRenderTargetRect() const;

    // Screen points are in pixels, viewport points are fractions of the pixel rect, and z is the distance in
    // front of the camera. A point that cannot be projected gives zero.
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
    // In units per second, measured between the last two renderings.
    const Vector3f& GetVelocity() const { return m_Velocity; }

    CameraClearFlags GetClearFlags() const { return m_ClearFlags; }
    void SetClearFlags(CameraClearFlags flags) { m_ClearFlags = flags; }
    const ColorRGBAf& GetBackgroundColor() const { return m_BackGroundColor; }
    void SetBackgroundColor(const ColorRGBAf& color) { m_BackGroundColor = color; }
    uint32_t GetCullingMask() const { return m_CullingMask.m_Bits; }
    void SetCullingMask(uint32_t mask) { m_CullingMask.m_Bits = mask; }
    // Cameras of lower depth draw first.
    float GetDepth() const { return m_Depth; }
    void SetDepth(float depth);
    // Null renders to the screen.
    RenderTexture* GetTargetTexture() const;
    void SetTargetTexture(RenderTexture* texture);
    // The culling distance of each layer; 0 uses the far plane.
    const std::array<float, kLayerCount>& GetLayerCullDistances() const { return m_LayerCullDistances; }
    void SetLayerCullDistances(const std::array<float, kLayerCount>& distances) {
        m_LayerCullDistances = distances;
    }
    // Each layer's culling distance minus the far plane's.
    std::array<float, kLayerCount> GetLayerFarPlaneOffsets() const;
    // Copies the other camera's transform and settings, except the layer culling distances.
    void CopyFrom(const Camera& other);

    // Whether the viewport and the clip planes leave anything to be seen.
    bool HasView() const;
    // Cull finds the visible renderers, and RenderCamera draws them. Both do nothing for an empty view.
    void Cull(bool cullEvenIfDisabled, const Vector3f& position);
    // Notifies the renderers that this camera sees them no longer.
    void ReleaseVisibleRenderers();
    // With a replacement shader no messages are sent and no image filters run.
    virtual void RenderCamera(CameraRenderFlags flags, Shader* replacementShader,
                              const std::string& replacementTag);
    // Another one for each picture that any camera draws.
    int64_t GetPictureNumber() const { return m_PictureNumber; }
    // Renders immediately. Unless `dontRestore` is set, the previous render state is restored afterwards.
    void Render(bool dontRestore, Shader* replacementShader, const std::string& replacementTag);
    // This device has no cube maps: both only report invalid arguments, and return false.
    bool RenderToCubemap(const Cubemap* cubemap, int32_t faceMask);
    bool RenderToCubemapRT(const RenderTexture& texture, int32_t faceMask);
    // Makes a camera current for immediate drawing. Null selects the screen and no camera.
    static void SetupCurrent(Camera* camera);
    // Returns false if the target texture cannot be created.
    bool SetupRenderState(CameraRenderFlags flags);
    // Clears, or draws the skybox, according to the clear flags.
    void DoClear();
    // The replacement shader is used instead of the materials' own.
    void SetReplacementShader(Shader* shader, const std::string& tag);
    void ResetReplacementShader() { SetReplacementShader(nullptr, ""); }

    void AddCameraRenderable(CameraRenderable& renderable) { m_RenderLayers.push_back(&renderable); }
    void RemoveCameraRenderable(CameraRenderable& renderable);
    CameraImageFilterChain& GetImageFilters();
    // Queues a renderer for this camera's next rendering in this frame.
    void AddIntermediateRenderer(std::unique_ptr<IntermediateRenderer> renderer);
    const std::vector<std::unique_ptr<IntermediateRenderer>>& GetIntermediateRenderers() const;
    void DeleteIntermediateRenderers();
    // The material of the camera's Skybox component, or else the level's; null if there is neither.
    Material* GetSkyboxMaterial() const;

 private:
    struct CachedMatrix {
        Matrix4x4f value = Matrix4x4f::identity;
        bool isDirty = true;
        bool isAutomatic = true;
    };

    void OnTransformChanged(TransformChange changes);
    void InvalidateView();
    void InvalidateProjection();
    void UpgradeClearFlags();

    // The rectangle of the whole target texture or window.
    Rectf GetReferenceRect() const;
    bool ClearsColor() const {
        return m_ClearFlags == kClearWithSkybox || m_ClearFlags == kClearColorAndDepth;
    }
    void PrepareImageFilters(RenderTexture* target, const RectInt& viewport);
    bool UnprojectScreenPoint(const Vector3f& point, Vector3f& seen) const;

    void UpdateVelocity();
    void SetShaderTimeGlobals() const;
    void ClearTarget(ClearedBuffers buffers) const;
    void ClearOrDrawSky(Shader* shader, const std::string& tag) const;
    void CullScene(bool cullEvenIfDisabled, const Vector3f& position);
    void DrawPicture(CameraRenderFlags flags, bool isReplaced, Shader* shader, const std::string& tag);
    void DrawCulledObjects(bool sendsMessages, Shader* shader, const std::string& tag);
    void CallPreRenderLayers(Shader* shader, const std::string& tag);
    void CallPostRenderLayers(Shader* shader, const std::string& tag);
    void DrawGUILayer(Shader* shader, const std::string& tag) const;

    CameraClearFlags m_ClearFlags = kClearWithSkybox;
    ColorRGBAf m_BackGroundColor;
    Rectf m_NormalizedViewPortRect = {0, 0, 1, 1};
    ViewSettings m_View = {.nearClip = 0.3f, .farClip = 1000, .orthographicSize = 100};
    float m_Depth = 0;
    BitField m_CullingMask{0xFFFFFFFF};
    PPtr<RenderTexture> m_TargetTexture;

    mutable CachedMatrix m_WorldToCamera;
    mutable CachedMatrix m_Projection;
    mutable CachedMatrix m_WorldToClip;
    bool m_IsAspectAutomatic = true;
    std::array<float, kLayerCount> m_LayerCullDistances{};

    int64_t m_PictureNumber = 0;
    Vector3f m_Velocity;
    Vector3f m_LastPosition;
    // The target texture, or the temporary that the first image filter reads.
    PPtr<RenderTexture> m_CurrentTarget;
    PPtr<Shader> m_ReplacementShader;
    std::string m_ReplacementTag;

    std::vector<CameraRenderable*> m_RenderLayers;
    const std::unique_ptr<CameraWork> m_Work;
};
