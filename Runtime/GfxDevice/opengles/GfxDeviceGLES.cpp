#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "Platform/Surface.h"
#include "Platform/Window.h"
#include "Runtime/GfxDevice/opengles/DeviceState.h"
#include "Runtime/Images/Image.h"
#include "Runtime/Utilities/Report.h"

GfxDeviceGLES* gGfxDevice = nullptr;

constexpr size_t kPixelSize = 4;  // bytes of RGBA

template <class Function>
static void FindCall(Function& function, const char* name) {
    function = reinterpret_cast<Function>(Platform::FindGLFunction(name));
    if (!function) ReportFatal(std::string("OpenGL ES lacks ") + name);
}

static void FindFramebufferCalls(FramebufferCalls& calls) {
    FindCall(calls.genFramebuffers, "glGenFramebuffersOES");
    FindCall(calls.deleteFramebuffers, "glDeleteFramebuffersOES");
    FindCall(calls.bindFramebuffer, "glBindFramebufferOES");
    FindCall(calls.checkFramebufferStatus, "glCheckFramebufferStatusOES");
    FindCall(calls.framebufferTexture2D, "glFramebufferTexture2DOES");
    FindCall(calls.framebufferRenderbuffer, "glFramebufferRenderbufferOES");
    FindCall(calls.genRenderbuffers, "glGenRenderbuffersOES");
    FindCall(calls.deleteRenderbuffers, "glDeleteRenderbuffersOES");
    FindCall(calls.bindRenderbuffer, "glBindRenderbufferOES");
    FindCall(calls.renderbufferStorage, "glRenderbufferStorageOES");
}

GfxDeviceGLES::GfxDeviceGLES(int32_t screenWidth, int32_t screenHeight, void (*present)())
    : m_State(std::make_unique<State>()), m_Screen{0, 0, screenWidth, screenHeight} {
    FindFramebufferCalls(m_State->framebuffers);
    m_State->present = present;
    GLint framebuffer = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING_OES, &framebuffer);
    m_State->screenFramebuffer = framebuffer;
    // Image rows are tightly packed in every format.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    m_ScreenViewport = m_Screen;
    SetViewport(m_Screen);
    UpdateFrontFace();
}

GfxDeviceGLES::~GfxDeviceGLES() = default;

void GfxDeviceGLES::EndFrame() {
    // Otherwise a software driver starts drawing only in PresentFrame, after the game has slept, and keeps it
    // waiting.
    glFlush();
    m_TrianglesSinceFlush = 0;
}

void GfxDeviceGLES::PresentFrame() {
    FlushRetainedDrawCalls();
    if (m_State->present) m_State->present();
}

void GfxDeviceGLES::InvalidateState() {
    FlushRetainedDrawCalls();
    m_State->gl = {};
    UpdateFrontFace();
}

void GfxDeviceGLES::SetCapability(std::optional<bool>& cached, uint32_t capability, bool enabled) {
    if (Changes(cached, enabled)) (enabled ? glEnable : glDisable)(capability);
}

void GfxDeviceGLES::Clear(ClearedBuffers buffers, const ColorRGBAf& color, float depth) {
    if (!buffers) return;
    FlushRetainedDrawCalls();
    GLState& gl = m_State->gl;
    const ColorWriteMask colorMask = gl.colorMask.value_or(kColorWriteAll);
    const bool depthWrites = gl.depthWrites.value_or(true);
    // With the alpha even on the screen: drivers take longer to clear a part of the channels.
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    gl.colorMask.reset();
    SetDepthWrites(true);
    glClearColor(color.r, color.g, color.b, IsScreenTarget() ? 1 : color.a);
    glClearDepthf(depth);
    glClear((buffers & kClearColorBuffer ? GL_COLOR_BUFFER_BIT : 0) |
            (buffers & kClearDepthBuffer ? GL_DEPTH_BUFFER_BIT : 0));
    SetColorMask(colorMask);
    SetDepthWrites(depthWrites);
}

void GfxDeviceGLES::SetViewport(const RectInt& viewport) {
    m_Viewport = viewport;
    if (Changes(m_State->gl.viewport, viewport))
        glViewport(viewport.x, viewport.y, std::max(viewport.width, 0), std::max(viewport.height, 0));
}

void GfxDeviceGLES::SetScissorEnabled(bool enabled) {
    SetCapability(m_State->gl.scissorEnabled, GL_SCISSOR_TEST, enabled);
}

void GfxDeviceGLES::SetScissorRect(const RectInt& rect) {
    if (Changes(m_State->gl.scissorRect, rect))
        glScissor(rect.x, rect.y, std::max(rect.width, 0), std::max(rect.height, 0));
}

void GfxDeviceGLES::SetRenderTarget(const RenderSurface* surface) {
    if (surface == m_Target) return;
    FlushRetainedDrawCalls();
    m_Target = surface;
    m_State->framebuffers.bindFramebuffer(GL_FRAMEBUFFER_OES,
                                          surface ? surface->framebuffer : m_State->screenFramebuffer);
    // The same mask keeps the alpha of the screen, and writes that of a texture.
    if (const auto colorMask = std::exchange(m_State->gl.colorMask, {})) SetColorMask(*colorMask);
    SetViewport(surface ? surface->viewport : m_ScreenViewport);
}

Platform::Orientation GfxDeviceGLES::GetTargetOrientation() const {
    return IsScreenTarget() ? Platform::GetOrientation() : Platform::kPortrait;
}

// Converts a pixel position in the image as the player sees it to one on the portrait surface.
static void PictureToScreen(Platform::Orientation orientation, const RectInt& screen, int32_t& x,
                            int32_t& y) {
    const int32_t pictureX = x, pictureY = y;
    switch (orientation) {
        case Platform::kPortraitUpsideDown:
            x = screen.width - 1 - pictureX;
            y = screen.height - 1 - pictureY;
            break;
        case Platform::kLandscapeLeft:
            x = pictureY;
            y = screen.height - 1 - pictureX;
            break;
        case Platform::kLandscapeRight:
            x = screen.width - 1 - pictureY;
            y = pictureX;
            break;
        default:
            break;
    }
}

Image GfxDeviceGLES::ReadUpright(const RectInt& rect) {
    FlushRetainedDrawCalls();
    Image stored(rect.width, rect.height, kTextureFormatRGBA32);
    if (stored.IsEmpty()) return stored;
    glReadPixels(rect.x, rect.y, rect.width, rect.height, GL_RGBA, GL_UNSIGNED_BYTE, stored.GetPixels());
    const Platform::Orientation orientation = GetTargetOrientation();
    if (orientation == Platform::kPortrait) return stored;

    Image upright = IsLandscape(orientation) ? Image(rect.height, rect.width, kTextureFormatRGBA32)
                                             : Image(rect.width, rect.height, kTextureFormatRGBA32);
    const ImageView from = stored, to = upright;
    for (int32_t row = 0; row < to.height; ++row) {
        for (int32_t column = 0; column < to.width; ++column) {
            int32_t x = column, y = row;
            PictureToScreen(orientation, rect, x, y);
            std::memcpy(to.GetRow(row) + column * kPixelSize, from.GetRow(y) + x * kPixelSize, kPixelSize);
        }
    }
    return upright;
}

bool GfxDeviceGLES::ReadPixelsRGBA(int32_t x, int32_t y, int32_t width, int32_t height, uint8_t* buffer) {
    const RectInt target = m_Target ? RectInt{0, 0, m_Target->width, m_Target->height} : m_Screen;
    const Platform::Orientation orientation = GetTargetOrientation();
    // The first and last pixel of the request that lie inside the picture.
    const int32_t left = std::max(x, 0), bottom = std::max(y, 0);
    int32_t lastX = std::min(x + width, IsLandscape(orientation) ? target.height : target.width) - 1;
    int32_t lastY = std::min(y + height, IsLandscape(orientation) ? target.width : target.height) - 1;
    if (lastX < left || lastY < bottom) return true;
    int32_t firstX = left, firstY = bottom;
    PictureToScreen(orientation, target, firstX, firstY);
    PictureToScreen(orientation, target, lastX, lastY);

    FlushRetainedDrawCalls();
    Platform::PrintGLErrors("the calls before ReadPixels");
    const Image image = ReadUpright({std::min(firstX, lastX), std::min(firstY, lastY),
                                     std::abs(lastX - firstX) + 1, std::abs(lastY - firstY) + 1});
    const ImageView pixels = image;
    for (int32_t row = 0; row < pixels.height; ++row)
        std::memcpy(buffer + (static_cast<size_t>(bottom - y + row) * width + (left - x)) * kPixelSize,
                    pixels.GetRow(row), pixels.width * kPixelSize);
    return !Platform::PrintGLErrors("ReadPixels");
}
