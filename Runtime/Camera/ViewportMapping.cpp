#include "Runtime/Camera/ViewportMapping.h"

#include <cmath>

#include <algorithm>
#include "Platform/Window.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Math/FloatConversion.h"

// The near plane is negative, so that z = 0 lies inside the view.
constexpr float kPixelMatrixNear = -1;
constexpr float kPixelMatrixFar = 100;

RectInt RoundRectToInt(const Rectf& rect) {
    // Larger than any target, and small enough that sums of coordinates do not overflow.
    constexpr int32_t kMaxPixels = 1 << 24;
    const auto round = [](float value) {
        return std::clamp(FloatToIntSaturated(std::round(value)), -kMaxPixels, +kMaxPixels);
    };
    return {round(rect.x), round(rect.y), round(rect.width), round(rect.height)};
}

RectInt MapRectToScreen(const RectInt& rect) {
    const Rectf& window = GetRenderManager().GetWindowRect();
    const int32_t fromRight = static_cast<int32_t>(window.width) - (rect.x + rect.width);
    const int32_t fromTop = static_cast<int32_t>(window.height) - (rect.y + rect.height);
    switch (Platform::GetOrientation()) {
        case Platform::kPortraitUpsideDown:
            return {fromRight, fromTop, rect.width, rect.height};
        case Platform::kLandscapeLeft:
            return {rect.y, fromRight, rect.height, rect.width};
        case Platform::kLandscapeRight:
            return {fromTop, rect.x, rect.height, rect.width};
        default:
            return rect;
    }
}

RectInt OrientViewportRect(const RectInt& rect) {
    return gGfxDevice->IsScreenTarget() ? MapRectToScreen(rect) : rect;
}

void SetViewportFromRect(const Rectf& rect) {
    gGfxDevice->SetViewport(OrientViewportRect(RoundRectToInt(rect)));
}

Matrix4x4f OrthoMatrixFromRect(const Rectf& rect) {
    Matrix4x4f matrix;
    matrix.SetOrtho(rect.x, rect.x + rect.width, rect.y, rect.y + rect.height, kPixelMatrixNear,
                    kPixelMatrixFar);
    return matrix;
}

void LoadPixelMatrix(const Rectf& rect, bool loadIdentityModelview) {
    gGfxDevice->SetProjectionMatrix(OrthoMatrixFromRect(rect));
    if (loadIdentityModelview) gGfxDevice->LoadIdentityWorld();
}

void LoadOrthoProjection() {
    LoadPixelMatrix({0, 0, 1, 1}, true);
}

void DrawFullScreenQuad() {
    static constexpr float kCorners[][2] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    gGfxDevice->ImmediateBegin(kDrawQuads);
    for (const auto [x, y] : kCorners) {
        gGfxDevice->ImmediateTexCoordAll(x, y, 0);
        gGfxDevice->ImmediateVertex(x, y, 0);
    }
    gGfxDevice->ImmediateEnd();
}
