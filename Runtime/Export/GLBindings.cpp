#include "External/lumishade/Library/LumishadeLibrary.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/ViewportMapping.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Utilities/Report.h"

// Render state for scripts that draw immediately. This device ignores individual vertices, so scripts draw
// meshes.

static void Begin(int32_t mode) {
    constexpr int32_t kLines = 1, kTriangles = 4, kTriangleStrip = 5, kQuads = 7;
    if (mode != kLines && mode != kTriangles && mode != kTriangleStrip && mode != kQuads)
        ReportError("Invalid mode for GL.Begin");
}

static void LoadPixelMatrixOfCurrentCamera() {
    if (const Camera* camera = GetRenderManager().GetCurrentCamera())
        LoadPixelMatrix(camera->GetPixelRect(), true);
}

static const InternalCalls s_GLCalls([] {
    Bind<"OrvelEngine.GL::INTERNAL_CALL_Begin", &Begin>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_End", [] {}>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_Vertex", [](const Vector3f&) {}>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_Vertex3", [](float, float, float) {}>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_Color", [](const ColorRGBAf&) {}>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_TexCoord", [](const Vector3f&) {}>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_TexCoord2", [](float, float) {}>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_TexCoord3", [](float, float, float) {}>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_MultiTexCoord", [](int32_t, const Vector3f&) {}>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_MultiTexCoord2", [](int32_t, float, float) {}>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_MultiTexCoord3", [](int32_t, float, float, float) {}>();

    Bind<"OrvelEngine.GL::INTERNAL_CALL_LoadOrtho", &LoadOrthoProjection>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_LoadPixelMatrix", &LoadPixelMatrixOfCurrentCamera>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_LoadPixelMatrixArgs",
         [](float left, float right, float bottom, float top) {
             LoadPixelMatrix({left, bottom, right - left, top - bottom}, true);
         }>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_Viewport", &SetViewportFromRect>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_LoadProjectionMatrix",
         [](const Matrix4x4f& matrix) { gGfxDevice->SetProjectionMatrix(matrix); }>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_LoadIdentity", [] { gGfxDevice->LoadIdentityWorld(); }>();
    BindProperty<"OrvelEngine.GL", "modelview", [] { return gGfxDevice->GetWorldMatrix(); },
                 [](const Matrix4x4f& matrix) { gGfxDevice->SetWorldMatrix(matrix); }>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_MultMatrix",
         [](const Matrix4x4f& matrix) { gGfxDevice->MultiplyWorldMatrix(matrix); }>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_PushMatrix", [] { gGfxDevice->PushMatrices(); }>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_PopMatrix", [] { gGfxDevice->PopMatrices(); }>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_SetRevertBackfacing",
         [](bool revert) { gGfxDevice->SetUserBackfaceFlip(revert); }>();
    Bind<"OrvelEngine.GL::INTERNAL_CALL_Clear",
         [](bool clearDepth, bool clearColor, const ColorRGBAf& color) {
             ClearedBuffers buffers = {};
             if (clearColor) buffers |= kClearColorBuffer;
             if (clearDepth) buffers |= kClearDepthBuffer;
             GLClear(buffers, color, 1);
         }>();
});
