#pragma once

#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"

// A device without a window, created at the first call.
GfxDeviceGLES& GetBenchmarkDevice();
