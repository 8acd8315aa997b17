#include "Platform/Window.h"

#include <SDL.h>
#include <SDL_opengles.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>
#include <vector>

#include "Platform/Clock.h"
#include "Platform/Folders.h"
#include "Platform/Surface.h"
#include "Runtime/Utilities/Report.h"

namespace Platform {

static SDL_Window* s_Window = nullptr;
static SDL_GLContext s_GameContext = nullptr;
static SDL_GLContext s_WindowContext = nullptr;
static SDL_Window* s_GameWindow = nullptr;  // the window of the game's context; null if it needs none
static bool s_SharesMemory = false;         // whether the window shows memory instead of its context
static std::vector<uint32_t> s_Pixels;      // to be converted, if the screen has another format
static Size s_RequestedSize;
static Orientation s_Orientation = kPortrait;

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
    if (!HasDisplay() && !SDL_getenv("SDL_VIDEODRIVER")) {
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
    SDL_GetWindowSize(s_Window, &size.width, &size.height);
    if (size != s_RequestedSize) return;
    s_RequestedSize = ComfortableSize();
    SDL_SetWindowSize(s_Window, s_RequestedSize.width, s_RequestedSize.height);
    SDL_SetWindowPosition(s_Window, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED);
}

static bool IsSoftwareRenderer() {
    const std::string name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name.find("llvmpipe") != std::string::npos || name.find("softpipe") != std::string::npos;
}

// Software drivers for X11 send each picture through the server's socket and wait while it is read, which
// takes longer than all else in a simple frame. On screens of 16 bits they show noise. SDL's window surface
// is memory shared with the server.
static bool CanShareMemory() {
    if (!IsVideoDriver("x11") || !IsSoftwareRenderer()) return false;
    // Without this hint the surface would be drawn by the same driver.
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    return SDL_GetWindowSurface(s_Window) && SDL_GL_MakeCurrent(nullptr, s_WindowContext) == 0;
}

static bool CreateContexts() {
    SDL_GL_SetAttribute(SDL_GL_SHARE_WITH_CURRENT_CONTEXT, 0);
    s_GameContext = SDL_GL_CreateContext(s_Window);
    if (!s_GameContext) return false;
    SDL_GL_SetAttribute(SDL_GL_SHARE_WITH_CURRENT_CONTEXT, 1);
    s_WindowContext = SDL_GL_CreateContext(s_Window);
    if (!s_WindowContext) return false;
    // Vertical sync avoids tearing; recorded input runs as fast as it can.
    SDL_GL_SetSwapInterval(IsClockDrivenByFrames() ? 0 : 1);
    s_SharesMemory = CanShareMemory();
    // The game draws into a framebuffer of its own. With the window, software drivers for X11 would ask the
    // server for its size after each frame, and so wait until that is shown. SDL's other drivers accept a
    // missing window, but then make no context current.
    const bool needsNoWindow = IsVideoDriver("x11") && SDL_GL_MakeCurrent(nullptr, s_GameContext) == 0;
    s_GameWindow = needsNoWindow ? nullptr : s_Window;
    return UseGameContext();
}

bool OpenWindow() {
    if (!StartVideo()) return false;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 1);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 1);
    const std::string name = GetBundleInfo("name");
    s_RequestedSize = ComfortableSize();
    s_Window = SDL_CreateWindow(name.empty() ? "Orvel" : name.c_str(), SDL_WINDOWPOS_CENTERED,
                                SDL_WINDOWPOS_CENTERED, s_RequestedSize.width, s_RequestedSize.height,
                                SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!s_Window || !CreateContexts()) {
        ReportError(std::string("Cannot create an OpenGL ES 1.1 window: ") + SDL_GetError());
        CloseWindow();
        return false;
    }
    // Text input, and with it the input method, is needed only while the keyboard is open.
    SDL_StopTextInput();
    SDL_SetWindowMinimumSize(s_Window, kSurfaceWidth / 2, kSurfaceWidth / 2);
    return true;
}

void CloseWindow() {
    if (s_WindowContext) SDL_GL_DeleteContext(s_WindowContext);
    if (s_GameContext) SDL_GL_DeleteContext(s_GameContext);
    if (s_Window) SDL_DestroyWindow(s_Window);
    s_WindowContext = s_GameContext = nullptr;
    s_Window = s_GameWindow = nullptr;
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool IsWindowOpen() {
    return s_Window != nullptr;
}

void SetOrientation(Orientation newOrientation) {
    const Size before = PictureSize();
    s_Orientation = newOrientation;
    if (s_Window && PictureSize().width != before.width) TurnWindow();
}

Orientation GetOrientation() {
    return s_Orientation;
}

Size PictureSize() {
    return IsLandscape(s_Orientation) ? Size{kSurfaceHeight, kSurfaceWidth}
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
    SDL_GetWindowSize(s_Window, &width, &height);
    const Rect place = FitPicture(width, height);
    const Size picture = PictureSize();
    return {(point.x - place.x) * picture.width / place.width,
            (point.y - place.y) * picture.height / place.height};
}

Point WindowPartToPicture(Point part) {
    int width, height;
    SDL_GetWindowSize(s_Window, &width, &height);
    return WindowToPicture({part.x * width, part.y * height});
}

Point PictureToPhone(Point picture) {
    switch (s_Orientation) {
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
    return SDL_GL_MakeCurrent(s_GameWindow, s_GameContext) == 0;
}

bool UseWindowContext() {
    return SDL_GL_MakeCurrent(s_SharesMemory ? nullptr : s_Window, s_WindowContext) == 0;
}

Rect PictureViewport() {
    int width, height;
    SDL_GL_GetDrawableSize(s_Window, &width, &height);
    return FitPicture(width, height);
}

WindowMemory GetWindowMemory() {
    // SDL replaces the surface when the window changes its size.
    const SDL_Surface* surface = s_SharesMemory ? SDL_GetWindowSurface(s_Window) : nullptr;
    if (!surface) return {};
    const Size size = {surface->w, surface->h};
    if (surface->format->format == SDL_PIXELFORMAT_RGB888) return {size, surface->pixels};
    s_Pixels.resize(size_t(size.width) * size.height);
    return {size, s_Pixels.data()};
}

static bool ShowMemory() {
    const SDL_Surface* surface = SDL_GetWindowSurface(s_Window);
    if (!surface) return false;
    if (surface->format->format != SDL_PIXELFORMAT_RGB888) {
        SDL_ConvertPixels(surface->w, surface->h, SDL_PIXELFORMAT_RGB888, s_Pixels.data(),
                          surface->w * int(sizeof(uint32_t)), surface->format->format, surface->pixels,
                          surface->pitch);
    }
    return SDL_UpdateWindowSurface(s_Window) == 0;
}

bool SwapWindow() {
    if (s_SharesMemory) return ShowMemory();
    // SDL reports a failed swap only through its error text.
    SDL_ClearError();
    SDL_GL_SwapWindow(s_Window);
    return *SDL_GetError() == '\0';
}

void* FindGLFunction(const char* name) {
    return SDL_GL_GetProcAddress(name);
}

}  // namespace Platform
