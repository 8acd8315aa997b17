#include "Runtime/GUI/GUIClip.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/ViewportMapping.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Shaders/BuiltinTextures.h"
#include "Runtime/Utilities/Report.h"

namespace {
struct Area {
    // In absolute coordinates.
    Rectf screenRect;
    // The origin, from the corner of the rect.
    Vector2f scrollOffset;
    // Subtracted from the positions of what is drawn.
    Vector2f renderOffset;

    Vector2f GetOrigin() const { return Vector2f{screenRect.x, screenRect.y} + scrollOffset; }
    bool Contains(const Vector2f& point) const {
        return point.x >= screenRect.x && point.x < screenRect.x + screenRect.width &&
               point.y >= screenRect.y && point.y < screenRect.y + screenRect.height;
    }
};
}  // namespace

// Far beyond every screen.
constexpr float kBorder = 10000;
constexpr Rectf kUnbounded = {-kBorder, -kBorder, 4 * kBorder, 4 * kBorder};

static std::vector<Area> s_Areas;
static Matrix4x4f s_Matrix = Matrix4x4f::identity;
static Matrix4x4f s_InverseMatrix = Matrix4x4f::identity;
static Vector2f s_MousePosition;
static Vector2f s_PreviousMousePosition;
static Vector2f s_Scroll;
static Rectf s_VisibleRect;
static bool s_IsMouseInside = false;

static Vector2f Project(const Matrix4x4f& matrix, const Vector2f& point) {
    Vector3f projected;
    matrix.ProjectPoint({point.x, point.y, 0}, projected);
    return {projected.x, projected.y};
}

void GUIClip::Begin(Event& event, GUIEventType type) {
    s_MousePosition = event.mousePosition;
    s_PreviousMousePosition = s_MousePosition - event.delta;
    s_Matrix = s_InverseMatrix = Matrix4x4f::identity;
    s_Areas = {{kUnbounded, s_Scroll + Vector2f{kBorder, kBorder}, {}}};
    Reapply(event, type);
}

void GUIClip::End(GUIEventType type) {
    const bool isReported = type != kIgnore && type != kUsed;
    if (isReported && s_Areas.size() != 1) {
        const std::string mistake = s_Areas.empty() ? "popping more GUIClips than you are pushing"
                                                    : "pushing more GUIClips than you are popping";
        ReportError("GUI Error: You are " + mistake +
                    ". Make sure they are balanced (type:" + std::to_string(type) + ")");
    }
    if (!s_Areas.empty()) s_Areas.pop_back();
}

void GUIClip::EndThroughException() {
    s_Areas.clear();
}

void GUIClip::Push(Event& event, GUIEventType type, const Rectf& rect, const Vector2f& scrollOffset,
                   const Vector2f& renderOffset, bool resetOffset) {
    if (s_Areas.empty()) {
        ReportError("GUIClip pushing empty stack not allowed.");
        return;
    }
    const Area outer = s_Areas.back();
    const Vector2f outerCorner = {outer.screenRect.x, outer.screenRect.y};
    const Vector2f corner = outer.GetOrigin() + Vector2f{rect.x, rect.y};
    const Vector2f left = {std::max(corner.x, outerCorner.x), std::max(corner.y, outerCorner.y)};
    const Vector2f right = {std::min(corner.x + rect.width, outerCorner.x + outer.screenRect.width),
                            std::min(corner.y + rect.height, outerCorner.y + outer.screenRect.height)};

    Area area;
    area.screenRect = {left.x, left.y, std::max(right.x - left.x, 0.0f), std::max(right.y - left.y, 0.0f)};
    // Clipping the area must not move its content.
    area.scrollOffset = scrollOffset + corner - left;
    area.renderOffset = resetOffset ? area.GetOrigin() + renderOffset : outer.renderOffset;
    s_Areas.push_back(area);
    Reapply(event, type);
}

void GUIClip::Pop(Event& event, GUIEventType type) {
    if (s_Areas.size() <= 1) {
        ReportError("Invalid GUIClip stack popping");
        return;
    }
    s_Areas.pop_back();
    Reapply(event, type);
}

void GUIClip::Reapply(Event& event, GUIEventType type) {
    if (s_Areas.empty()) return;
    event.mousePosition = Clip(s_MousePosition);
    if (type != kOtherInput) event.delta = event.mousePosition - Clip(s_PreviousMousePosition);
    const Area& area = s_Areas.back();
    s_IsMouseInside = area.Contains(Project(s_InverseMatrix, s_MousePosition));
    if (type != kRepaint) return;

    s_VisibleRect = {-area.scrollOffset.x, -area.scrollOffset.y, area.screenRect.width,
                     area.screenRect.height};
    SetGUIClipRect(s_VisibleRect);
    SetViewportFromRect(GetRenderManager().GetWindowRectAtOrigin());
    gGfxDevice->SetProjectionMatrix(GetProjection());
    gGfxDevice->LoadIdentityWorld();
}

Matrix4x4f GUIClip::GetProjection() {
    const Rectf& screen = GetRenderManager().GetWindowRect();
    Matrix4x4f projection;
    projection.SetOrtho(0, screen.width, screen.height, 0, -1, 100);
    projection.MultiplyAssign(s_Matrix);
    if (s_Areas.empty()) return projection;
    const Area& area = s_Areas.back();
    // Groups begin on whole pixels, where texts are sharp.
    projection.Translate({std::round(area.screenRect.x - area.renderOffset.x) + area.scrollOffset.x,
                          std::round(area.screenRect.y - area.renderOffset.y) + area.scrollOffset.y, 0});
    return projection;
}

const Matrix4x4f& GUIClip::GetMatrix() {
    return s_Matrix;
}

// What grows from nothing, or turns over, has no width or height for a moment.
static bool IsFlat(const Matrix4x4f& matrix) {
    constexpr float kRounding = 1e-6f;
    const float a = matrix.Get(0, 0) * matrix.Get(1, 1), b = matrix.Get(0, 1) * matrix.Get(1, 0);
    return matrix.Get(3, 3) != 0 && std::abs(a - b) <= kRounding * std::abs(a);
}

void GUIClip::SetMatrix(Event& event, GUIEventType type, const Matrix4x4f& matrix) {
    Matrix4x4f inverse;
    if (!InvertMatrix4x4(matrix, inverse)) {
        if (!IsFlat(matrix)) {
            ReportError(
                "Ignoring invalid matrix assinged to GUI.matrix - the matrix needs to be invertible. Did you scale by 0 on Z-axis?");
            return;
        }
        // Nobody can touch what is not visible.
        inverse.SetScale({0, 0, 0});
        inverse.SetTranslation({-2 * kBorder, -2 * kBorder, 0});
    }
    s_Matrix = matrix;
    s_InverseMatrix = inverse;
    Reapply(event, type);
}

Vector2f GUIClip::Clip(const Vector2f& point) {
    if (s_Areas.empty()) return {};
    return Project(s_InverseMatrix, point) - s_Areas.back().GetOrigin();
}

Vector2f GUIClip::Unclip(const Vector2f& point) {
    if (s_Areas.empty()) return {};
    return Project(s_Matrix, point + s_Areas.back().GetOrigin());
}

Rectf GUIClip::ClipRect(const Rectf& rect) {
    if (s_Areas.empty()) return {};
    const Vector2f origin = s_Areas.back().GetOrigin();
    return {rect.x - origin.x, rect.y - origin.y, rect.width, rect.height};
}

Rectf GUIClip::UnclipRect(const Rectf& rect) {
    if (s_Areas.empty()) return {};
    const Vector2f origin = s_Areas.back().GetOrigin();
    return {rect.x + origin.x, rect.y + origin.y, rect.width, rect.height};
}

const Rectf& GUIClip::GetVisibleRect() {
    return s_VisibleRect;
}

bool GUIClip::GetEnabled() {
    return s_IsMouseInside;
}

void GUIClip::SetEnabled(bool enabled) {
    s_IsMouseInside = enabled;
}

void GUIClip::SetAbsoluteGUIScroll(const Vector2f& scroll) {
    s_Scroll = scroll;
}

void GUIClip::SetAbsoluteMousePosition(const Vector2f& position) {
    s_MousePosition = position;
}

const Vector2f& GUIClip::GetAbsoluteMousePosition() {
    return s_MousePosition;
}

static const FastPropertyName& GetClipMatrixProperty() {
    static const FastPropertyName name("_GUIClipTextureMatrix");
    return name;
}

// GUI shaders multiply their alpha by this texture, which is opaque only in its middle.
static void RequireClipTexture() {
    static PPtr<Texture2D> texture;
    if (texture.Resolve()) return;
    texture = MakeBuiltinTexture(4, 4, kTextureFormatAlpha8,
                                 [](int32_t x, int32_t y, int32_t width, int32_t height) -> uint8_t {
                                     return x == 0 || y == 0 || x == width - 1 || y == height - 1 ? 0 : 255;
                                 });
    texture->SetFilterMode(kFilterPoint);
    texture->SetWrapMode(kTextureWrapClamp);
    TexEnv& environment = GetGlobalPropertySheet()->SetTexture(FastPropertyName("_GUIClipTexture"), texture);
    environment.SetMatrixProperty(GetClipMatrixProperty());
    environment.SetTexGen(kTexGenEyeLinear);
}

// Scripts may draw with styles before there is any GUI event.
static Rectf s_ClipRect = kUnbounded;

const Rectf& GetGUIClipRect() {
    return s_ClipRect;
}

// The rectangle covers the inner half of the texture's width and height, which is opaque.
void SetGUIClipRect(const Rectf& rect) {
    // Avoids a division by zero; a rectangle this small contains no pixel centre.
    constexpr float kLeastSize = 0.001f;
    const float scaleX = 0.5f / std::max(rect.width, kLeastSize);
    const float scaleY = 0.5f / std::max(rect.height, kLeastSize);
    RequireClipTexture();
    s_ClipRect = rect;
    Matrix4x4f toTexture;
    toTexture.SetScale({scaleX, scaleY, 0});
    toTexture.SetTranslation({0.25f - rect.x * scaleX, 0.25f - rect.y * scaleY, 1});
    GetGlobalPropertySheet()->SetMatrix(GetClipMatrixProperty(), toTexture);
}

GUIClipRectScope::GUIClipRectScope(const Rectf& rect) : m_Outer(GetGUIClipRect()) {
    const float left = std::max(rect.x, m_Outer.x), top = std::max(rect.y, m_Outer.y);
    const float right = std::min(rect.x + rect.width, m_Outer.x + m_Outer.width);
    const float bottom = std::min(rect.y + rect.height, m_Outer.y + m_Outer.height);
    SetGUIClipRect({left, top, std::max(right - left, 0.0f), std::max(bottom - top, 0.0f)});
}
