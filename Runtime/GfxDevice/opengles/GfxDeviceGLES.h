#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "Runtime/GfxDevice/TextureCombiners.h"
#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Rect.h"

class DynamicVBO;
class Image;
class VBO;
class VertexChannelBindings;
struct DeviceLight;
struct ImageView;
struct VertexSource;

// Counted since the last frame was presented.
struct GfxDeviceStats {
    int32_t drawCalls = 0;
    int32_t batchedDrawCalls = 0;  // recorded draws that went out together with another
    int32_t triangles = 0;
    int32_t vertices = 0;
    int64_t cullingTicks = 0;  // nanoseconds

    void Reset() { *this = {}; }
};

// The one graphics device: OpenGL ES 1.1 with a cache of its state. Every setter compares with the value in
// force and does nothing when it is the same. Draws recorded for dynamic batching go out before any state
// they depend on changes.
class GfxDeviceGLES {
 public:
    // What the device is, for code that serves several kinds.
    static constexpr int32_t kRendererKind = 3;
    static constexpr bool kHasBottomLeftOrigin = true;
    static constexpr bool kHasHalfTexelOffset = false;

    static constexpr int32_t kMaxTextureUnits = 8;
    static constexpr int32_t kMaxLights = 8;

    // Needs a current GL context. The framebuffer that is bound is the screen, upright and of the given size;
    // `present` shows it.
    GfxDeviceGLES(int32_t screenWidth, int32_t screenHeight, void (*present)() = nullptr);
    ~GfxDeviceGLES();
    GfxDeviceGLES(const GfxDeviceGLES&) = delete;
    GfxDeviceGLES& operator=(const GfxDeviceGLES&) = delete;

    // ---- Frame and target

    bool BeginFrame() { return true; }
    void EndFrame() {}
    void PresentFrame();
    GfxDeviceStats& GetStats() { return m_Stats; }
    // Forgets what is known of the GL state, which somebody else may have changed.
    void InvalidateState();

    // Clears the whole target, or the scissor rectangle, whatever colour mask and depth writes say.
    void Clear(bool clearColor, bool clearDepth, const ColorRGBAf& color, float depth);
    // Pixels are counted from the bottom left of the target, in the units of the target's surface.
    void SetViewport(const RectInt& viewport);
    const RectInt& GetViewport() const { return m_Viewport; }
    void SetScissorEnabled(bool enabled);
    void SetScissorRect(const RectInt& rect);
    // Reads the target, bottom row first; the screen as the player sees it, however the phone is held. What
    // lies outside the target is left alone.
    bool ReadPixelsRGBA(int32_t x, int32_t y, int32_t width, int32_t height, uint8_t* buffer);

    // Copies the viewport's pixels, upright as the player sees them, to the bottom left of another surface.
    void CopyViewportTo(const RenderSurface& surface);
    // The screen with null. Callers use RenderTexture::SetActive.
    void SetRenderTarget(const RenderSurface* surface);
    bool IsScreenTarget() const { return m_Target == nullptr; }
    // The viewport of the screen's current camera, which the screen gets back when it becomes the target.
    void SetScreenViewport(const RectInt& viewport) { m_ScreenViewport = viewport; }

    // ---- Matrices

    void SetWorldMatrix(const Matrix4x4f& matrix);
    void MultiplyWorldMatrix(const Matrix4x4f& matrix);
    void LoadIdentityWorld() { SetWorldMatrix(Matrix4x4f::identity); }
    const Matrix4x4f& GetWorldMatrix() const { return m_WorldMatrix; }
    void PushWorldMatrix();
    void PopWorldMatrix();
    void SetProjectionMatrix(const Matrix4x4f& matrix);
    const Matrix4x4f& GetProjectionMatrix() const { return m_ProjectionMatrix; }
    // World and projection matrix together.
    void PushMatrices();
    void PopMatrices();

    // Front faces are clockwise on the screen; each of the two flips turns that round.
    void SetMirrorFlip(bool flip);
    void SetUserBackfaceFlip(bool flip);
    // No target of this device is upside down.
    bool GetProjectionFlip() const { return false; }
    // Normals: 0 as they are, 1 rescaled, 2 normalised.
    void SetNormalization(int32_t mode);

    // ---- Fixed-function state. The numbers are those of the shader language.

    void EnableFog(int32_t mode, float start, float end, float density, const ColorRGBAf& color);
    void DisableFog();
    void SetDepthState(int32_t writeMode, int32_t function);
    // What depth-write mode 2 stands for: on in an object's first pass.
    void SetDepthWriteMode2(bool writes) { m_DepthWriteMode2 = writes; }
    void SetPolygonOffset(float factor, float units);
    // Added to every offset that is set from now on.
    void SetPolygonOffsetBias(float factor, float units);
    void SetColorMask(int32_t mask);
    void SetAlphaTest(int32_t function, float reference);
    void SetCullMode(int32_t mode);
    void SetBlendFunc(int32_t source, int32_t destination);
    void SetLighting(bool enabled);
    void SetColorMaterial(int32_t mode);
    void SetMaterial(const ColorRGBAf& ambient, const ColorRGBAf& diffuse, const ColorRGBAf& specular,
                     const ColorRGBAf& emission, float shininess);
    void SetColor(const ColorRGBAf& color);

    // ---- Lights

    void SetAmbient(const ColorRGBAf& color);
    // Under the world matrix in force, which has to be the view.
    void SetLight(int32_t unit, const DeviceLight& light);
    void EnableLight(int32_t unit);
    void DisableLight(int32_t unit);

    // ---- Texture units

    void SetTexture(int32_t unit, uint32_t name, int32_t dimension);
    void SetTextureMatrix(int32_t unit, int32_t texGenMode, bool isIdentity, const Matrix4x4f& matrix);
    void SetTextureLODBias(int32_t unit, float bias);
    // What the caller last set the unit up from; cleared when the unit is turned off.
    TexEnvStamp& GetTexEnvStamp(int32_t unit);

    // Null when the device cannot run the stages: too many of them, a kind of texture that it lacks, or a
    // function of three operands other than lerp.
    std::unique_ptr<TextureCombiners> CreateTextureCombiners(const std::vector<CombinerStage>& stages) const;
    void DeleteTextureCombiners(std::unique_ptr<TextureCombiners>& combiners);
    // Whether these were applied last and would come out the same.
    bool HasTextureCombiners(const CombinerInputs& inputs) const;
    // Sets each unit's functions and constant colour and turns the units after them off. The caller has set
    // the textures of the units.
    void SetTextureCombiners(const CombinerInputs& inputs, const std::vector<ColorRGBAf>& constantColors);
    void InvalidateCombinerCache();

    // ---- Textures. Their names are their owners' instance IDs.

    // The levels of one image, the largest first. Formats that the device cannot read are converted.
    void UploadTexture(uint32_t name, const std::vector<ImageView>& levels);
    // Replaces a rectangle of an uploaded mip level; (x, y) is its lower left corner.
    void UploadTextureRect(uint32_t name, int32_t level, int32_t x, int32_t y, const ImageView& pixels);
    void SetTextureSampling(uint32_t name, const TextureSampling& sampling);
    void DeleteTexture(uint32_t name);
    // Depth formats: 0 none, 1 16 bits, 2 24 bits. False when the device refuses.
    bool CreateRenderSurface(uint32_t textureName, int32_t width, int32_t height, int32_t depthFormat,
                             RenderSurface& surface);
    void DestroyRenderSurface(RenderSurface& surface);

    // ---- Geometry

    VBO* CreateVBO();
    void DeleteVBO(VBO* vbo);
    DynamicVBO& GetDynamicVBO();

    // A few vertices at a time, drawn by ImmediateEnd. Modes are those of the dynamic buffer.
    void ImmediateBegin(int32_t mode);
    void ImmediateColor(const ColorRGBAf& color);
    void ImmediateTexCoordAll(float x, float y, float z);
    void ImmediateVertex(float x, float y, float z);
    void ImmediateEnd();

    // Between these two, draws through vertex buffers are recorded, each with the batching matrix, which
    // takes its mesh to world space, and the batching key. They will be seen through the view matrix.
    void BeginDynamicBatching(const Matrix4x4f& view);
    void EndDynamicBatching();
    void SetBatchingMatrix(const Matrix4x4f& matrix);
    void SetBatchingKey(int32_t key);
    // Draws what was recorded, small neighbours together.
    void FlushRetainedDrawCalls();

    // While one lives, draws go out at once under the world matrix: for scripts called in the middle of a
    // batch.
    class BatchingPause {
     public:
        explicit BatchingPause(GfxDeviceGLES& device);
        ~BatchingPause();
        BatchingPause(const BatchingPause&) = delete;
        BatchingPause& operator=(const BatchingPause&) = delete;

     private:
        GfxDeviceGLES& m_Device;
        bool m_WasRecording;
        Matrix4x4f m_View;
    };

 private:
    friend class VBO;
    friend class DynamicVBO;
    friend class DynamicBatching;
    struct State;
    class TextureChange;

    // Keeps the new value. False when it is the one in force; otherwise the draws recorded under the old one
    // go out.
    template <class T>
    bool Changes(std::optional<T>& cached, const T& value);
    void SetCapability(std::optional<bool>& cached, uint32_t capability, bool enabled);
    void SetDepthWrites(bool enabled);
    void UpdateFrontFace();
    void UseTextureUnit(int32_t unit);
    void DisableTextureUnitsFrom(int32_t first);
    // Pictures in textures stand upright.
    int32_t GetTargetOrientation() const;
    // Reads a rectangle given in the coordinates of the target's surface, and rotates it as the player sees
    // it.
    Image ReadUpright(const RectInt& rect);

    // Before each draw: points the pipeline's inputs at the vertices and brings its matrices up to date.
    void PrepareDraw(const VertexSource& vertices, const VertexChannelBindings& bindings,
                     const Matrix4x4f& modelView);
    void SetVertexArrays(const VertexSource& vertices, const VertexChannelBindings& bindings);
    void SwitchVertexArrays(uint32_t arrays);
    void LoadProjection();
    void LoadModelView(const Matrix4x4f& modelView);
    void LoadTextureMatrices(const Matrix4x4f& modelView);
    void CountDraw(size_t triangles, size_t vertices);

    std::unique_ptr<State> m_State;
    std::unique_ptr<DynamicVBO> m_DynamicVBO;
    GfxDeviceStats m_Stats;
    Matrix4x4f m_WorldMatrix = Matrix4x4f::identity;
    Matrix4x4f m_ProjectionMatrix = Matrix4x4f::identity;
    RectInt m_Screen;
    RectInt m_ScreenViewport;
    RectInt m_Viewport;
    const RenderSurface* m_Target = nullptr;
    bool m_DepthWriteMode2 = true;
};

// Made by CreateGfxDevice.
extern GfxDeviceGLES* gGfxDevice;
