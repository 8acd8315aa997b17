#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "Platform/Orientation.h"
#include "Runtime/GfxDevice/RenderStateTypes.h"
#include "Runtime/GfxDevice/TextureCombiners.h"
#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/GfxDevice/opengles/DynamicVBO.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Rect.h"

class Image;
class VBO;
class VertexChannelBindings;
struct DeviceLight;
struct ImageView;
struct VertexSource;

// Statistics since the last frame was presented.
struct GfxDeviceStats {
    int32_t drawCalls = 0;
    int32_t batchedDrawCalls = 0;  // draws that were merged with others
    int32_t triangles = 0;
    int32_t vertices = 0;
    int64_t cullingTicks = 0;  // nanoseconds

    void Reset() { *this = {}; }
};

// The graphics device: OpenGL ES 1.1 with a state cache. Setters skip values that are already set, and flush
// the draws recorded for dynamic batching before they change anything.
class GfxDeviceGLES {
 public:
    static constexpr int32_t kMaxTextureUnits = 8;
    static constexpr int32_t kMaxLights = 8;

    // Needs a current GL context, whose bound framebuffer is the portrait screen of the given size. `present`
    // shows that framebuffer.
    GfxDeviceGLES(int32_t screenWidth, int32_t screenHeight, void (*present)() = nullptr);
    ~GfxDeviceGLES();
    GfxDeviceGLES(const GfxDeviceGLES&) = delete;
    GfxDeviceGLES& operator=(const GfxDeviceGLES&) = delete;

    // ---- Frame and target

    bool BeginFrame() { return true; }
    void EndFrame();
    void PresentFrame();
    GfxDeviceStats& GetStats() { return m_Stats; }
    // Discards the state cache, after other code may have changed the GL state.
    void InvalidateState();

    // Clears the target, or its scissor rectangle, regardless of the colour mask and depth writes.
    void Clear(ClearedBuffers buffers, const ColorRGBAf& color, float depth);
    // In pixels from the bottom left of the target's surface, which does not rotate with the phone.
    void SetViewport(const RectInt& viewport);
    const RectInt& GetViewport() const { return m_Viewport; }
    void SetScissorEnabled(bool enabled);
    void SetScissorRect(const RectInt& rect);
    // Reads the target, bottom row first; the screen is read as the player sees it, in any orientation.
    // Pixels of the buffer that lie outside the target are left unchanged.
    bool ReadPixelsRGBA(int32_t x, int32_t y, int32_t width, int32_t height, uint8_t* buffer);

    // Copies the viewport's pixels, upright as the player sees them, to the bottom left of another surface.
    void CopyViewportTo(const RenderSurface& surface);
    // Null selects the screen. Engine code calls RenderTexture::SetActive instead.
    void SetRenderTarget(const RenderSurface* surface);
    bool IsScreenTarget() const { return !m_Target; }
    // The viewport to restore whenever the screen becomes the target: that of the current screen camera.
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
    // These push and pop both the world and the projection matrix.
    void PushMatrices();
    void PopMatrices();

    // Front faces are clockwise on the screen; each of the two flips reverses the winding.
    void SetMirrorFlip(bool flip);
    void SetUserBackfaceFlip(bool flip);
    // This device never renders upside down.
    bool GetProjectionFlip() const { return false; }
    void SetNormalization(Normalization mode);

    // ---- Fixed-function state. Colours are clamped as OpenGL ES wants it, which some drivers forget.

    void EnableFog(FogMode mode, float start, float end, float density, const ColorRGBAf& color);
    void DisableFog();
    void SetDepthState(DepthWriteMode writeMode, CompareFunction function);
    // What kDepthWriteFirstPass resolves to: true during an object's first pass.
    void SetDepthWriteMode2(bool writes) { m_DepthWriteMode2 = writes; }
    void SetPolygonOffset(float factor, float units);
    // Added to every offset that is set from now on.
    void SetPolygonOffsetBias(float factor, float units);
    void SetColorMask(ColorWriteMask mask);
    void SetAlphaTest(CompareFunction function, float reference);
    void SetCullMode(CullMode mode);
    void SetBlendFunc(BlendFactor source, BlendFactor destination);
    void SetLighting(bool enabled);
    void SetColorMaterial(ColorMaterialMode mode);
    void SetMaterial(const ColorRGBAf& ambient, const ColorRGBAf& diffuse, const ColorRGBAf& specular,
                     const ColorRGBAf& emission, float shininess);
    void SetColor(const ColorRGBAf& color);

    // ---- Lights

    void SetAmbient(const ColorRGBAf& color);
    // The current world matrix has to be the view matrix.
    void SetLight(int32_t unit, const DeviceLight& light);
    void EnableLight(int32_t unit);
    void DisableLight(int32_t unit);

    // ---- Texture units

    void SetTexture(int32_t unit, uint32_t name, TextureDimension dimension);
    void SetTextureMatrix(int32_t unit, TexGenMode texGenMode, bool isIdentity, const Matrix4x4f& matrix);
    void SetTextureLODBias(int32_t unit, float bias);
    // The TexEnv state that the unit was last set up from; cleared when the unit is disabled.
    TexEnvStamp& GetTexEnvStamp(int32_t unit);

    // Returns null if the device cannot run the stages: there are too many, one uses an unsupported kind of
    // texture, or one uses a three-operand function other than lerp.
    std::unique_ptr<TextureCombiners> CreateTextureCombiners(const std::vector<CombinerStage>& stages,
                                                             bool isLit = false) const;
    void DeleteTextureCombiners(std::unique_ptr<TextureCombiners>& combiners);
    // Whether the combiners were last set from the same inputs.
    bool HasTextureCombiners(const CombinerInputs& inputs) const;
    // Sets each unit's functions and constant colour, and disables the remaining units. The caller binds the
    // textures first.
    void SetTextureCombiners(const CombinerInputs& inputs, const std::vector<ColorRGBAf>& constantColors);
    void InvalidateCombinerCache();

    // ---- Textures. Their names are their owners' instance IDs.

    // The levels of one image, the largest first. Formats that the device cannot read are converted.
    void UploadTexture(uint32_t name, const std::vector<ImageView>& levels);
    // Replaces a rectangle of an uploaded mip level; (x, y) is its lower left corner.
    void UploadTextureRect(uint32_t name, int32_t level, int32_t x, int32_t y, const ImageView& pixels);
    void SetTextureSampling(uint32_t name, const TextureSampling& sampling);
    void DeleteTexture(uint32_t name);
    // Returns false if GL cannot create the surface.
    bool CreateRenderSurface(uint32_t textureName, int32_t width, int32_t height, DepthFormat depthFormat,
                             RenderSurface& surface);
    void DestroyRenderSurface(RenderSurface& surface);

    // ---- Geometry

    VBO* CreateVBO();
    void DeleteVBO(VBO* vbo);
    DynamicVBO& GetDynamicVBO();

    // Collects a few vertices, which ImmediateEnd draws.
    void ImmediateBegin(DynamicRenderMode mode);

    void ImmediateTexCoordAll(float x, float y, float z);
    void ImmediateVertex(float x, float y, float z);
    void ImmediateEnd();

    // Between these two calls, VBO draws are recorded with the batching matrix (object to world) and the
    // batching key, and are later drawn with the view matrix.
    void BeginDynamicBatching(const Matrix4x4f& view);
    void EndDynamicBatching();
    void SetBatchingMatrix(const Matrix4x4f& matrix);
    void SetBatchingKey(int32_t key);
    // Issues the recorded draws, merging consecutive small ones.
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

    // Stores the value and returns whether it differs from the cached one. Flushes the recorded draws first
    // if it does.
    template <class T>
    bool Changes(std::optional<T>& cached, const T& value);
    void SetCapability(std::optional<bool>& cached, uint32_t capability, bool enabled);
    void SetDepthWrites(bool enabled);
    void UpdateFrontFace();
    void UseTextureUnit(int32_t unit);
    void DisableTextureUnitsFrom(int32_t first);
    // Only the screen rotates; render textures are always upright.
    Platform::Orientation GetTargetOrientation() const;
    // Reads a rectangle given in the coordinates of the target's surface, and rotates it as the player sees
    // it.
    Image ReadUpright(const RectInt& rect);

    // Called before each draw: sets the vertex arrays and loads the matrices that changed. `objectToVertices`
    // is the part of the object's matrix that the vertices have been transformed by already.
    void PrepareDraw(const VertexSource& vertices, const VertexChannelBindings& bindings,
                     const Matrix4x4f& modelView, const Matrix4x4f& objectToVertices = Matrix4x4f::identity);
    void SetVertexArrays(const VertexSource& vertices, const VertexChannelBindings& bindings);
    void SwitchVertexArrays(uint32_t arrays);
    void LoadProjection();
    void LoadModelView(const Matrix4x4f& modelView);
    void LoadTextureMatrices(const Matrix4x4f& modelView, const Matrix4x4f& objectToVertices);
    void FinishDraw(size_t triangles, size_t vertices);

    std::unique_ptr<State> m_State;
    std::unique_ptr<DynamicVBO> m_DynamicVBO;
    GfxDeviceStats m_Stats;
    size_t m_TrianglesSinceFlush = 0;
    Matrix4x4f m_WorldMatrix = Matrix4x4f::identity;
    Matrix4x4f m_ProjectionMatrix = Matrix4x4f::identity;
    RectInt m_Screen;
    RectInt m_ScreenViewport;
    RectInt m_Viewport;
    const RenderSurface* m_Target = nullptr;
    bool m_DepthWriteMode2 = true;
};

// Created by CreateGfxDevice.
extern GfxDeviceGLES* gGfxDevice;
