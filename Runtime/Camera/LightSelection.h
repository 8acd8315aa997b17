#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Color.h"

class Light;
struct SceneNode;

// A light that shines on a renderer. At the border to the lights that are left out it fades, so that none
// ever switches on or off while things move.
struct SelectedLight {
    PPtr<Light> light;  // scripts may destroy it while the queue is drawn
    float fade = 1;     // 0 to 1: how much of the light the renderer gets

    bool operator==(const SelectedLight&) const = default;
};

// The lights of one renderer: a run of a list that a whole render queue shares.
struct LightBlock {
    uint32_t firstLight = 0;
    uint32_t lightCount = 0;
    // The sum of the lights that the device has no unit for.
    ColorRGBAf ambient{0, 0, 0, 0};
};

// Chooses the lights for a renderer that a camera sees, the most important first, and appends them.
LightBlock SelectLightsForRenderer(const SceneNode& node, std::vector<SelectedLight>& lights);

// Loads lights into the device's units and turns the other units off. The device's world matrix has to be the
// view.
void SetupVertexLights(const SelectedLight* lights, uint32_t count);
void DisableVertexLights();
// For scripts that draw by hand: the lights of the list, which may have gaps, and the level's ambient light.
void SetupLightsForDrawing(const std::vector<Light*>& lights);

// The ambient light that an object gets, for the device and for the properties of its shader. The colour is
// that of its material.
void SetupObjectAmbient(const LightBlock& lights, const ColorRGBAf& objectColor);
