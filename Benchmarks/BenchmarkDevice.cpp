#include "Benchmarks/BenchmarkDevice.h"

#include <cstdlib>

#include "Platform/Surface.h"
#include "Platform/Window.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"

GfxDeviceGLES& GetBenchmarkDevice() {
    if (gGfxDevice) return *gGfxDevice;
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    if (!Platform::OpenWindow() || !Platform::CreateSurface()) std::abort();
    FillGraphicsCaps(gGraphicsCaps);
    gGfxDevice = new GfxDeviceGLES(Platform::kSurfaceWidth, Platform::kSurfaceHeight);
    return *gGfxDevice;
}
