#pragma once

#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/ImageFilters.h"
#include "Runtime/Camera/IntermediateRenderer.h"
#include "Runtime/Camera/RenderQueue.h"

// A camera's working data. It is a separate type to keep these headers out of Camera.h.
struct CameraWork {
    Culler culler;
    RenderQueue queue;
    // Queued for this camera's next rendering in this frame.
    IntermediateRenderers intermediateRenderers;
    CameraImageFilterChain imageFilters;
    // Set during culling and rendering, which are not re-entrant.
    bool isBusy = false;
};
