#pragma once

#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"

// A device without a window, made at the first call.
GfxDeviceGLES& GetBenchmarkDevice();
