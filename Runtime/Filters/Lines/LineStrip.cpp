#include "Runtime/Filters/Lines/LineStrip.h"

#include <cmath>

#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Shaders/Shader.h"

Vector3f GetEdgeOffset(const Vector3f& point, const Vector3f& direction, float length) {
    // Perpendicular to the line and to the view ray.
    const Vector3f side = Vector3f::Cross(point, direction);
    const float sideLength = std::hypot(side.x, side.y);
    if (sideLength == 0) return Vector3f::zero;
    return Vector3f{side.x, side.y, 0} * (length / sideLength);
}

static constexpr int kFractionBits = 16;
static constexpr float kRoundingMargin = 3;

void BuildLineStrip(std::span<const Vector3f> points, const Matrix4x4f& worldToCamera, const LineStyle& style,
                    LineVertex* vertices) {
    const float step = 1 / static_cast<float>(points.size() - 1);
    const float widthStep = step * (style.endWidth - style.startWidth);
    // The position in the gradient, as 16.16 fixed point. It stays just below the last colour, which has no
    // successor.
    const uint32_t lastColor = static_cast<uint32_t>((style.colors.size() - 1) * (1 << kFractionBits) - 1);
    const uint32_t colorStep = static_cast<uint32_t>(
        std::max(std::floor(step * static_cast<float>(lastColor) - kRoundingMargin), 0.0f));

    Vector3f center = worldToCamera.MultiplyPoint3(points[0]);
    Vector3f direction;
    float width = style.startWidth;
    float u = 0;
    uint32_t colorPosition = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        const bool isLast = i + 1 == points.size();
        const Vector3f next = isLast ? center : worldToCamera.MultiplyPoint3(points[i + 1]);
        if (!isLast) direction = center - next;
        const Vector3f offset = GetEdgeOffset(center, direction, width * 0.5f);
        const ColorRGBA32* colors = &style.colors[colorPosition >> kFractionBits];
        const ColorRGBA32 color =
            ColorRGBA32::Lerp(colors[0], colors[1], colorPosition >> (kFractionBits - 8) & 255);
        *vertices++ = {center - offset, color, u, 1};
        *vertices++ = {center + offset, color, u, 0};
        center = next;
        width += widthStep;
        u += step;
        colorPosition += colorStep;
    }
}

void DrawLineStrip(std::span<const Vector3f> points, const LineStyle& style) {
    constexpr uint32_t kChannels = 1 << kChannelVertex | 1 << kChannelColor | 1 << kChannelTexCoord0;
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    if (points.size() < 2 || !camera) return;
    DynamicVBO& buffer = gGfxDevice->GetDynamicVBO();
    const uint32_t vertexCount = static_cast<uint32_t>(points.size()) * 2;
    void* vertices;
    if (!buffer.GetChunk(kChannels, vertexCount, 0, kDrawTriangleStrip, &vertices, nullptr)) return;
    BuildLineStrip(points, camera->GetWorldToCameraMatrix(), style, static_cast<LineVertex*>(vertices));
    buffer.ReleaseChunk(vertexCount, 0);
    gGfxDevice->LoadIdentityWorld();
    buffer.DrawChunk(GetCurrentPassChannelBindings());
}
