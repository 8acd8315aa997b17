#pragma once

#include <map>
#include <vector>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"

class Camera;
class Flare;

// Something bright that shows a flare in the lenses of cameras.
struct FlareSource {
    PPtr<Flare> flare;
    // Of a directional source, which is infinitely far away: the direction in which its light travels.
    Vector3f position;
    bool isDirectional = false;
    float brightness = 0;
    ColorRGBAf color;
    uint32_t layerMask = 0xFFFFFFFF;
};

// Knows the sources of all flares, and how visible each is to every camera that shows flares.
class FlareManager {
 public:
    // Gives the number by which the source is known from then on; never 0.
    int32_t AddFlare();
    // Numbers that no source has are ignored.
    void UpdateFlare(int32_t handle, const FlareSource& source);
    void RemoveFlare(int32_t handle);

    // To a new camera all flares are invisible at first.
    void AddCamera(InstanceID camera);
    void RemoveCamera(InstanceID camera);
    // Flares fade in while the camera sees their sources, and out while it doesn't: by one frame's step.
    void UpdateVisibility(const Camera& camera);

    struct VisibleFlare {
        const FlareSource& source;
        float visibility;  // 0 to 1
    };
    // Those that the camera shows at the moment, in the order in which they were added.
    std::vector<VisibleFlare> GetVisibleFlares(const Camera& camera) const;

 private:
    struct Entry {
        int32_t handle;
        FlareSource source;
    };

    std::vector<Entry> m_Flares;
    // For each camera one value per flare, in the order of the flares.
    std::map<InstanceID, std::vector<float>> m_Visibilities;
};

FlareManager& GetFlareManager();
