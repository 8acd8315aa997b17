#pragma once

#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/ImageFilters.h"
#include "Runtime/Camera/IntermediateRenderer.h"
#include "Runtime/Camera/RenderQueue.h"

// What a camera draws with. A script may destroy the camera in the middle of a picture: whoever is at work
// shares this and brings it to an end.
struct CameraWork {
    Culler culler;
    RenderQueue queue;
    // To be drawn by this camera alone, and once.
    IntermediateRenderers intermediateRenderers;
    CameraImageFilterChain imageFilters;
    // In a cull or a picture, which cannot begin again before its end.
    bool isBusy = false;
};
