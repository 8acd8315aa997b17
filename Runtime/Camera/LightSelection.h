#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Color.h"

class Light;
struct SceneNode;

// A light chosen for a renderer. The last one chosen fades out, so that lights do not pop as objects move.
struct SelectedLight {
    PPtr<Light> light;  // scripts may destroy it while the queue is drawn
    float fade = 1;     // 0 to 1: scales the intensity

    bool operator==(const SelectedLight&) const = default;
};

// The lights of one renderer: a range in a list that the whole render queue shares.
struct LightBlock {
    uint32_t firstLight = 0;
    uint32_t lightCount = 0;
    // The sum of the lights that the device has no unit for.
    ColorRGBAf ambient{0, 0, 0, 0};
};

// Chooses the most important lights for a renderer that a camera sees, and appends them, sorted by kind.
LightBlock SelectLightsForRenderer(const SceneNode& node, std::vector<SelectedLight>& lights);

// Loads lights into the device's units and disables the rest. The world matrix has to be the view matrix.
void SetupVertexLights(const SelectedLight* lights, uint32_t count);
void DisableVertexLights();
// For immediate drawing: sets the listed lights, which may include nulls, and the level's ambient light.
void SetupLightsForDrawing(const std::vector<Light*>& lights);

// Sets an object's ambient light on the device and in the shader globals. `objectColor` is its material's
// colour.
void SetupObjectAmbient(const LightBlock& lights, const ColorRGBAf& objectColor);
