#include "Platform/Surface.h"

#include <SDL_opengles.h>

#include <bit>
#include <memory>

#include "Platform/Canvas.h"
#include "Platform/Font.h"
#include "Platform/Layers.h"
#include "Platform/Window.h"
#include "Runtime/Utilities/Report.h"

namespace Platform {

// The framebuffer calls are an extension of OpenGL ES 1.1, so the library does not export them.
struct FramebufferCalls {
    PFNGLGENFRAMEBUFFERSOESPROC GenFramebuffers;
    PFNGLBINDFRAMEBUFFEROESPROC BindFramebuffer;
    PFNGLDELETEFRAMEBUFFERSOESPROC DeleteFramebuffers;
    PFNGLCHECKFRAMEBUFFERSTATUSOESPROC CheckFramebufferStatus;
    PFNGLFRAMEBUFFERTEXTURE2DOESPROC FramebufferTexture2D;
    PFNGLFRAMEBUFFERRENDERBUFFEROESPROC FramebufferRenderbuffer;
    PFNGLGENRENDERBUFFERSOESPROC GenRenderbuffers;
    PFNGLBINDRENDERBUFFEROESPROC BindRenderbuffer;
    PFNGLDELETERENDERBUFFERSOESPROC DeleteRenderbuffers;
    PFNGLRENDERBUFFERSTORAGEOESPROC RenderbufferStorage;
};

static FramebufferCalls s_GL;
static GLuint s_Framebuffer = 0;
static GLuint s_DepthBuffer = 0;
// Where the window's context composes a picture that is to be read.
static GLuint s_ComposingFramebuffer = 0;
static GLuint s_ComposingBuffer = 0;
static Size s_ComposingSize;
static std::unique_ptr<Font> s_Font;
static bool s_WasPresented = false;

template <class Function>
static bool Find(Function& function, const char* name) {
    function = reinterpret_cast<Function>(FindGLFunction(name));
    if (!function) ReportError(std::string("OpenGL ES lacks ") + name);
    return function != nullptr;
}

static bool FindFramebufferCalls() {
    return Find(s_GL.GenFramebuffers, "glGenFramebuffersOES") &&
           Find(s_GL.BindFramebuffer, "glBindFramebufferOES") &&
           Find(s_GL.DeleteFramebuffers, "glDeleteFramebuffersOES") &&
           Find(s_GL.CheckFramebufferStatus, "glCheckFramebufferStatusOES") &&
           Find(s_GL.FramebufferTexture2D, "glFramebufferTexture2DOES") &&
           Find(s_GL.FramebufferRenderbuffer, "glFramebufferRenderbufferOES") &&
           Find(s_GL.GenRenderbuffers, "glGenRenderbuffersOES") &&
           Find(s_GL.BindRenderbuffer, "glBindRenderbufferOES") &&
           Find(s_GL.DeleteRenderbuffers, "glDeleteRenderbuffersOES") &&
           Find(s_GL.RenderbufferStorage, "glRenderbufferStorageOES");
}

bool PrintGLErrors(const char* place) {
    // GL keeps one flag for each kind of error; a lost context may report errors for ever.
    constexpr int kMaxErrors = 8;
    int count = 0;
    for (; count < kMaxErrors; ++count) {
        const GLenum error = glGetError();
        if (error == GL_NO_ERROR) break;
        PrintConsole("OpenGLES error 0x%04X in %s\n", error, place);
    }
    return count > 0;
}

bool CreateSurface() {
    if (!UseGameContext() || !FindFramebufferCalls()) return false;

    // Reserves the window's texture names before the game can be given one of them.
    for (GLuint texture : {kMovieTexture, kTextTexture, kSurfaceTexture}) BindWindowTexture(texture);
    // The phone's screen has no alpha, so the device leaves it at 1. A format without it would take software
    // drivers several times as long to read.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, kSurfaceWidth, kSurfaceHeight, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 nullptr);
    s_Font = std::make_unique<Font>();
    glBindTexture(GL_TEXTURE_2D, 0);

    s_GL.GenRenderbuffers(1, &s_DepthBuffer);
    s_GL.BindRenderbuffer(GL_RENDERBUFFER_OES, s_DepthBuffer);
    s_GL.GenFramebuffers(1, &s_Framebuffer);
    s_GL.BindFramebuffer(GL_FRAMEBUFFER_OES, s_Framebuffer);
    s_GL.FramebufferTexture2D(GL_FRAMEBUFFER_OES, GL_COLOR_ATTACHMENT0_OES, GL_TEXTURE_2D, kSurfaceTexture,
                              0);
    s_GL.FramebufferRenderbuffer(GL_FRAMEBUFFER_OES, GL_DEPTH_ATTACHMENT_OES, GL_RENDERBUFFER_OES,
                                 s_DepthBuffer);
    GLenum status = 0;
    // With 16 bits a distant hill and the valley behind it get the same depth.
    for (const GLenum depthFormat : {GL_DEPTH_COMPONENT24_OES, GL_DEPTH_COMPONENT16_OES}) {
        s_GL.RenderbufferStorage(GL_RENDERBUFFER_OES, depthFormat, kSurfaceWidth, kSurfaceHeight);
        status = s_GL.CheckFramebufferStatus(GL_FRAMEBUFFER_OES);
        if (status == GL_FRAMEBUFFER_COMPLETE_OES) break;
    }
    s_GL.BindRenderbuffer(GL_RENDERBUFFER_OES, 0);
    if (status != GL_FRAMEBUFFER_COMPLETE_OES) {
        ReportError("The screen's framebuffer is incomplete, status " + std::to_string(status));
        DestroySurface();
        return false;
    }
    glViewport(0, 0, kSurfaceWidth, kSurfaceHeight);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    PrintGLErrors("CreateWindowSurface");
    return true;
}

void DestroySurface() {
    if (s_Framebuffer == 0) return;
    if (s_ComposingFramebuffer != 0 && UseWindowContext()) {
        s_GL.DeleteFramebuffers(1, &s_ComposingFramebuffer);
        s_GL.DeleteRenderbuffers(1, &s_ComposingBuffer);
        s_ComposingFramebuffer = s_ComposingBuffer = 0;
        s_ComposingSize = {};
    }
    if (!UseGameContext()) return;
    s_GL.DeleteFramebuffers(1, &s_Framebuffer);
    s_GL.DeleteRenderbuffers(1, &s_DepthBuffer);
    const GLuint textures[] = {kSurfaceTexture, kMovieTexture, kTextTexture};
    glDeleteTextures(3, textures);
    s_Framebuffer = s_DepthBuffer = 0;
    s_Font.reset();
}

// Finds the texture coordinates of the picture's corners (top left, bottom left, top right, bottom right) in
// the portrait surface, whose origin is its bottom left.
static void FindCornersOnSurface(float (&coordinates)[8]) {
    const Size picture = PictureSize();
    float* next = coordinates;
    for (int x : {0, picture.width}) {
        for (int y : {0, picture.height}) {
            const Point corner = PictureToPhone({float(x), float(y)});
            *next++ = corner.x / kSurfaceWidth;
            *next++ = 1 - corner.y / kSurfaceHeight;
        }
    }
}

// Draws the surface and the layers over it.
static void Compose(const Rect& viewport, RowOrder rowOrder) {
    // The window is opaque: alpha stays 1 whatever is drawn.
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_FALSE);
    Canvas canvas(PictureSize(), viewport, rowOrder, *s_Font);
    // Unscaled, each pixel of the surface covers one of the picture, and filtering would only take time.
    const GLint filter = viewport.width == float(canvas.Picture().width) ? GL_NEAREST : GL_LINEAR;
    glBindTexture(GL_TEXTURE_2D, kSurfaceTexture);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    float corners[8];
    FindCornersOnSurface(corners);
    canvas.DrawTexture(kSurfaceTexture, {0, 0, float(canvas.Picture().width), float(canvas.Picture().height)},
                       corners);
    DrawLayers(canvas);
}

static void BindComposingFramebuffer(Size size) {
    if (s_ComposingFramebuffer == 0) {
        s_GL.GenFramebuffers(1, &s_ComposingFramebuffer);
        s_GL.GenRenderbuffers(1, &s_ComposingBuffer);
    }
    s_GL.BindFramebuffer(GL_FRAMEBUFFER_OES, s_ComposingFramebuffer);
    if (size == s_ComposingSize) return;
    s_ComposingSize = size;
    s_GL.BindRenderbuffer(GL_RENDERBUFFER_OES, s_ComposingBuffer);
    s_GL.RenderbufferStorage(GL_RENDERBUFFER_OES, GL_RGBA8_OES, size.width, size.height);
    s_GL.FramebufferRenderbuffer(GL_FRAMEBUFFER_OES, GL_COLOR_ATTACHMENT0_OES, GL_RENDERBUFFER_OES,
                                 s_ComposingBuffer);
}

// Composes a picture of the given size outside the window and reads its pixels, four bytes each.
static void ComposeInMemory(Size size, const Rect& viewport, RowOrder rowOrder, GLenum format, void* pixels) {
    BindComposingFramebuffer(size);
    Compose(viewport, rowOrder);
    glReadPixels(0, 0, size.width, size.height, format, GL_UNSIGNED_BYTE, pixels);
    s_GL.BindFramebuffer(GL_FRAMEBUFFER_OES, 0);
}

void CopySurface(uint32_t* picture) {
    GLint framebuffer = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING_OES, &framebuffer);
    s_GL.BindFramebuffer(GL_FRAMEBUFFER_OES, s_Framebuffer);
    // Drivers take longer to read BGRA than the loop below to swap the colours.
    static std::vector<uint32_t> surface(size_t(kSurfaceWidth) * kSurfaceHeight);
    glReadPixels(0, 0, kSurfaceWidth, kSurfaceHeight, GL_RGBA, GL_UNSIGNED_BYTE, surface.data());
    s_GL.BindFramebuffer(GL_FRAMEBUFFER_OES, framebuffer);

    const auto findIndex = [](float x, float y) {
        const Point pixel = PictureToPhone({x + 0.5f, y + 0.5f});
        return (kSurfaceHeight - 1 - int(pixel.y)) * kSurfaceWidth + int(pixel.x);
    };
    const int first = findIndex(0, 0), right = findIndex(1, 0) - first, down = findIndex(0, 1) - first;
    const Size size = PictureSize();
    // Square blocks, since in landscape the picture's rows are the surface's columns.
    constexpr int kBlock = 16;
    static_assert(kSurfaceWidth % kBlock == 0 && kSurfaceHeight % kBlock == 0);
    for (int top = 0; top < size.height; top += kBlock) {
        for (int left = 0; left < size.width; left += kBlock) {
            for (int y = top; y < top + kBlock; ++y) {
                const uint32_t* from = &surface[first + y * down + left * right];
                uint32_t* to = picture + y * size.width + left;
#pragma GCC unroll kBlock
                for (int x = 0; x < kBlock; ++x) to[x] = std::rotr(__builtin_bswap32(from[x * right]), 8);
            }
        }
    }
}

static void ComposeInWindow(const WindowMemory& memory) {
    if (memory.pixels) {
        ComposeInMemory(memory.size, PictureViewport(), RowOrder::kTopFirst, GL_BGRA_EXT, memory.pixels);
    } else {
        Compose(PictureViewport(), RowOrder::kBottomFirst);
    }
}

bool PresentSurface() {
    if (s_Framebuffer == 0) return false;
    PrintGLErrors("PresentSurface");
    const WindowMemory memory = GetWindowMemory();
    bool isDrawn = true;
    // A software driver takes longer to compose the window than to draw a simple frame.
    if (memory.pixels && memory.size == PictureSize() && !HasLayers()) {
        CopySurface(static_cast<uint32_t*>(memory.pixels));
    } else {
        isDrawn = UseWindowContext();
        if (isDrawn) ComposeInWindow(memory);
    }
    const bool isSwapped = isDrawn && SwapWindow();
    if (!isSwapped) PrintConsole("Failed to %s. Called from %s\n", "swap renderbuffer", "PresentSurface");
    s_WasPresented = true;
    return UseGameContext() && isSwapped;
}

void RefreshWindow() {
    if (!s_WasPresented) PresentSurface();
    s_WasPresented = false;
}

Picture TakePicture() {
    Picture picture;
    if (s_Framebuffer == 0 || !UseWindowContext()) return picture;
    picture.size = PictureSize();
    picture.pixels.resize(size_t(picture.size.width) * picture.size.height * 4);

    // Not from the window, which may be scaled or obscured.
    ComposeInMemory(picture.size, {0, 0, float(picture.size.width), float(picture.size.height)},
                    RowOrder::kBottomFirst, GL_RGBA, picture.pixels.data());
    UseGameContext();
    return picture;
}

}  // namespace Platform
