#include "Platform/Surface.h"

#include <SDL_opengles.h>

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

static FramebufferCalls gl;
static GLuint framebuffer = 0;
static GLuint depthBuffer = 0;
static std::unique_ptr<Font> font;
static bool wasPresented = false;

template <class Function>
static bool Find(Function& function, const char* name) {
    function = reinterpret_cast<Function>(FindGLFunction(name));
    if (function == nullptr) ReportError(std::string("OpenGL ES lacks ") + name);
    return function != nullptr;
}

static bool FindFramebufferCalls() {
    return Find(gl.GenFramebuffers, "glGenFramebuffersOES") &&
           Find(gl.BindFramebuffer, "glBindFramebufferOES") &&
           Find(gl.DeleteFramebuffers, "glDeleteFramebuffersOES") &&
           Find(gl.CheckFramebufferStatus, "glCheckFramebufferStatusOES") &&
           Find(gl.FramebufferTexture2D, "glFramebufferTexture2DOES") &&
           Find(gl.FramebufferRenderbuffer, "glFramebufferRenderbufferOES") &&
           Find(gl.GenRenderbuffers, "glGenRenderbuffersOES") &&
           Find(gl.BindRenderbuffer, "glBindRenderbufferOES") &&
           Find(gl.DeleteRenderbuffers, "glDeleteRenderbuffersOES") &&
           Find(gl.RenderbufferStorage, "glRenderbufferStorageOES");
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
    // Without alpha, like the phone's screen.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, kSurfaceWidth, kSurfaceHeight, 0, GL_RGB, GL_UNSIGNED_BYTE,
                 nullptr);
    font = std::make_unique<Font>();
    glBindTexture(GL_TEXTURE_2D, 0);

    gl.GenRenderbuffers(1, &depthBuffer);
    gl.BindRenderbuffer(GL_RENDERBUFFER_OES, depthBuffer);
    gl.GenFramebuffers(1, &framebuffer);
    gl.BindFramebuffer(GL_FRAMEBUFFER_OES, framebuffer);
    gl.FramebufferTexture2D(GL_FRAMEBUFFER_OES, GL_COLOR_ATTACHMENT0_OES, GL_TEXTURE_2D, kSurfaceTexture, 0);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER_OES, GL_DEPTH_ATTACHMENT_OES, GL_RENDERBUFFER_OES, depthBuffer);
    GLenum status = 0;
    // With 16 bits a distant hill and the valley behind it get the same depth.
    for (const GLenum depthFormat : {GL_DEPTH_COMPONENT24_OES, GL_DEPTH_COMPONENT16_OES}) {
        gl.RenderbufferStorage(GL_RENDERBUFFER_OES, depthFormat, kSurfaceWidth, kSurfaceHeight);
        status = gl.CheckFramebufferStatus(GL_FRAMEBUFFER_OES);
        if (status == GL_FRAMEBUFFER_COMPLETE_OES) break;
    }
    gl.BindRenderbuffer(GL_RENDERBUFFER_OES, 0);
    if (status != GL_FRAMEBUFFER_COMPLETE_OES) {
        ReportError("The screen's framebuffer is incomplete, status " + std::to_string(status));
        DestroySurface();
        return false;
    }
    glViewport(0, 0, kSurfaceWidth, kSurfaceHeight);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    PrintGLErrors("CreateWindowSurface");
    return true;
}

void DestroySurface() {
    if (framebuffer == 0 || !UseGameContext()) return;
    gl.DeleteFramebuffers(1, &framebuffer);
    gl.DeleteRenderbuffers(1, &depthBuffer);
    const GLuint textures[] = {kSurfaceTexture, kMovieTexture, kTextTexture};
    glDeleteTextures(3, textures);
    framebuffer = depthBuffer = 0;
    font.reset();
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
static void Compose(const Rect& viewport) {
    // The window is opaque: alpha stays 1 whatever is drawn.
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_FALSE);
    Canvas canvas(PictureSize(), viewport, *font);
    float corners[8];
    FindCornersOnSurface(corners);
    canvas.DrawTexture(kSurfaceTexture, {0, 0, float(canvas.Picture().width), float(canvas.Picture().height)},
                       corners);
    DrawLayers(canvas);
}

bool PresentSurface() {
    if (framebuffer == 0) return false;
    PrintGLErrors("PresentSurface");
    bool isSwapped = UseWindowContext();
    if (isSwapped) {
        Compose(PictureViewport());
        isSwapped = SwapWindow();
    }
    if (!isSwapped) PrintConsole("Failed to %s. Called from %s\n", "swap renderbuffer", "PresentSurface");
    wasPresented = true;
    return UseGameContext() && isSwapped;
}

void RefreshWindow() {
    if (!wasPresented) PresentSurface();
    wasPresented = false;
}

Picture TakePicture() {
    Picture picture;
    if (framebuffer == 0 || !UseWindowContext()) return picture;
    picture.size = PictureSize();
    picture.pixels.resize(size_t(picture.size.width) * picture.size.height * 4);

    // Uses an offscreen buffer, because the window may be scaled or obscured.
    GLuint colour, target;
    gl.GenRenderbuffers(1, &colour);
    gl.BindRenderbuffer(GL_RENDERBUFFER_OES, colour);
    gl.RenderbufferStorage(GL_RENDERBUFFER_OES, GL_RGBA8_OES, picture.size.width, picture.size.height);
    gl.GenFramebuffers(1, &target);
    gl.BindFramebuffer(GL_FRAMEBUFFER_OES, target);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER_OES, GL_COLOR_ATTACHMENT0_OES, GL_RENDERBUFFER_OES, colour);

    Compose({0, 0, float(picture.size.width), float(picture.size.height)});
    glReadPixels(0, 0, picture.size.width, picture.size.height, GL_RGBA, GL_UNSIGNED_BYTE,
                 picture.pixels.data());

    gl.BindFramebuffer(GL_FRAMEBUFFER_OES, 0);
    gl.DeleteFramebuffers(1, &target);
    gl.DeleteRenderbuffers(1, &colour);
    UseGameContext();
    return picture;
}

}  // namespace Platform
