#include "Platform/Window.h"

#include <SDL.h>
#include <SDL_opengles.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>

#include "Platform/Clock.h"
#include "Platform/Folders.h"
#include "Platform/Surface.h"
#include "Runtime/Utilities/Report.h"

namespace Platform {

static SDL_Window* window = nullptr;
static SDL_GLContext gameContext = nullptr;
static SDL_GLContext windowContext = nullptr;
static SDL_Window* gameWindow = nullptr;  // the window of the game's context; null if it needs none
static bool sharesMemory = false;         // whether the window shows memory instead of its context
static Size requestedSize;
static Orientation orientation = kPortrait;

static bool IsVideoDriver(const char* name) {
    return std::strcmp(SDL_GetCurrentVideoDriver(), name) == 0;
}

static bool HasDisplay() {
    return !IsVideoDriver("offscreen") && !IsVideoDriver("dummy");
}

static bool StartVideo() {
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    // MouseFingers emulates touches, so SDL must not turn touches into mouse events as well.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        ReportError(std::string("Cannot initialize video: ") + SDL_GetError());
        return false;
    }
    if (!HasDisplay() && SDL_getenv("SDL_VIDEODRIVER") == nullptr) {
        PrintConsole("No display was found: playing without a window\n");
    }
    return true;
}

// Returns the largest multiple of 0.5 by which the phone can be scaled and fit the display in both
// orientations.
static float ComfortableScale() {
    SDL_Rect usable;
    if (!HasDisplay() || SDL_GetDisplayUsableBounds(0, &usable) != 0) return 1;
    constexpr float kRoomForTitleBar = 0.95f;
    const float fits = std::min(usable.w, usable.h) * kRoomForTitleBar / kSurfaceHeight;
    return std::max(1.0f, std::floor(fits * 2) / 2);
}

static Size ComfortableSize() {
    const float scale = ComfortableScale();
    const Size picture = PictureSize();
    return {int(std::lround(picture.width * scale)), int(std::lround(picture.height * scale))};
}

// A window that the user or the window manager has sized keeps its size: a manager may ignore the request,
// and SDL would believe it granted.
static void TurnWindow() {
    Size size;
    SDL_GetWindowSize(window, &size.width, &size.height);
    if (size != requestedSize) return;
    requestedSize = ComfortableSize();
    SDL_SetWindowSize(window, requestedSize.width, requestedSize.height);
    SDL_SetWindowPosition(window, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED);
}

static bool IsSoftwareRenderer() {
    const std::string name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name.find("llvmpipe") != std::string::npos || name.find("softpipe") != std::string::npos;
}

// Software drivers for X11 send each picture through the server's socket and wait while it is read, which
// takes longer than all else in a simple frame. SDL's window surface is memory shared with the server.
static bool CanShareMemory() {
    if (!IsVideoDriver("x11") || !IsSoftwareRenderer()) return false;
    // Without this hint the surface would be drawn by the same driver.
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    const SDL_Surface* surface = SDL_GetWindowSurface(window);
    return surface != nullptr && surface->format->format == SDL_PIXELFORMAT_RGB888 &&
           SDL_GL_MakeCurrent(nullptr, windowContext) == 0;
}

static bool CreateContexts() {
    SDL_GL_SetAttribute(SDL_GL_SHARE_WITH_CURRENT_CONTEXT, 0);
    gameContext = SDL_GL_CreateContext(window);
    if (gameContext == nullptr) return false;
    SDL_GL_SetAttribute(SDL_GL_SHARE_WITH_CURRENT_CONTEXT, 1);
    windowContext = SDL_GL_CreateContext(window);
    if (windowContext == nullptr) return false;
    // Vertical sync avoids tearing; recorded input runs as fast as it can.
    SDL_GL_SetSwapInterval(IsClockDrivenByFrames() ? 0 : 1);
    sharesMemory = CanShareMemory();
    // The game draws into a framebuffer of its own. With the window, software drivers for X11 would ask the
    // server for its size after each frame, and so wait until that is shown. SDL's other drivers accept a
    // missing window, but then make no context current.
    const bool needsNoWindow = IsVideoDriver("x11") && SDL_GL_MakeCurrent(nullptr, gameContext) == 0;
    gameWindow = needsNoWindow ? nullptr : window;
    return UseGameContext();
}

bool OpenWindow() {
    if (!StartVideo()) return false;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 1);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 1);
    const std::string name = GetBundleInfo("name");
    requestedSize = ComfortableSize();
    window = SDL_CreateWindow(name.empty() ? "Orvel" : name.c_str(), SDL_WINDOWPOS_CENTERED,
                              SDL_WINDOWPOS_CENTERED, requestedSize.width, requestedSize.height,
                              SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (window == nullptr || !CreateContexts()) {
        ReportError(std::string("Cannot create an OpenGL ES 1.1 window: ") + SDL_GetError());
        CloseWindow();
        return false;
    }
    // Text input, and with it the input method, is needed only while the keyboard is open.
    SDL_StopTextInput();
    SDL_SetWindowMinimumSize(window, kSurfaceWidth / 2, kSurfaceWidth / 2);
    return true;
}

void CloseWindow() {
    if (windowContext != nullptr) SDL_GL_DeleteContext(windowContext);
    if (gameContext != nullptr) SDL_GL_DeleteContext(gameContext);
    if (window != nullptr) SDL_DestroyWindow(window);
    windowContext = gameContext = nullptr;
    window = gameWindow = nullptr;
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool IsWindowOpen() {
    return window != nullptr;
}

void SetOrientation(Orientation newOrientation) {
    const Size before = PictureSize();
    orientation = newOrientation;
    if (window != nullptr && PictureSize().width != before.width) TurnWindow();
}

Orientation GetOrientation() {
    return orientation;
}

Size PictureSize() {
    return IsLandscape(orientation) ? Size{kSurfaceHeight, kSurfaceWidth}
                                    : Size{kSurfaceWidth, kSurfaceHeight};
}

// Returns the largest centred rectangle with the picture's aspect ratio.
static Rect FitPicture(int width, int height) {
    const Size picture = PictureSize();
    const float scale = std::min(float(width) / picture.width, float(height) / picture.height);
    const float fittedWidth = std::round(picture.width * scale);
    const float fittedHeight = std::round(picture.height * scale);
    return {std::floor((width - fittedWidth) / 2), std::floor((height - fittedHeight) / 2), fittedWidth,
            fittedHeight};
}

Point WindowToPicture(Point point) {
    int width, height;
    SDL_GetWindowSize(window, &width, &height);
    const Rect place = FitPicture(width, height);
    const Size picture = PictureSize();
    return {(point.x - place.x) * picture.width / place.width,
            (point.y - place.y) * picture.height / place.height};
}

Point WindowPartToPicture(Point part) {
    int width, height;
    SDL_GetWindowSize(window, &width, &height);
    return WindowToPicture({part.x * width, part.y * height});
}

Point PictureToPhone(Point picture) {
    switch (orientation) {
        case kPortraitUpsideDown:
            return {kSurfaceWidth - picture.x, kSurfaceHeight - picture.y};
        case kLandscapeLeft:
            return {kSurfaceWidth - picture.y, picture.x};
        case kLandscapeRight:
            return {picture.y, kSurfaceHeight - picture.x};
        default:
            return picture;
    }
}

bool UseGameContext() {
    return SDL_GL_MakeCurrent(gameWindow, gameContext) == 0;
}

bool UseWindowContext() {
    return SDL_GL_MakeCurrent(sharesMemory ? nullptr : window, windowContext) == 0;
}

Rect PictureViewport() {
    int width, height;
    SDL_GL_GetDrawableSize(window, &width, &height);
    return FitPicture(width, height);
}

WindowMemory GetWindowMemory() {
    // SDL replaces the surface when the window changes its size.
    const SDL_Surface* surface = sharesMemory ? SDL_GetWindowSurface(window) : nullptr;
    return surface != nullptr ? WindowMemory{{surface->w, surface->h}, surface->pixels} : WindowMemory{};
}

bool SwapWindow() {
    if (sharesMemory) return SDL_UpdateWindowSurface(window) == 0;
    // SDL reports a failed swap only through its error text.
    SDL_ClearError();
    SDL_GL_SwapWindow(window);
    return *SDL_GetError() == '\0';
}

void* FindGLFunction(const char* name) {
    return SDL_GL_GetProcAddress(name);
}

}  // namespace Platform
