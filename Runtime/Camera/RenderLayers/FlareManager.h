#pragma once

#include <map>
#include <vector>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"

class Camera;
class Flare;

// A light or LensFlare component that causes a flare.
struct FlareSource {
    PPtr<Flare> flare;
    // A world position, or the direction in which a directional source shines.
    Vector3f position;
    bool isDirectional = false;
    float brightness = 0;
    ColorRGBAf color;
    uint32_t layerMask = 0xFFFFFFFF;
};

// Keeps all flare sources, and the visibility of each to every camera with a flare layer.
class FlareManager {
 public:
    // Returns the new source's handle, which is never 0.
    int32_t AddFlare();
    // Unknown handles are ignored.
    void UpdateFlare(int32_t handle, const FlareSource& source);
    void RemoveFlare(int32_t handle);

    // All flares start invisible for a new camera.
    void AddCamera(InstanceID camera);
    void RemoveCamera(InstanceID camera);
    // Advances the fading by one frame: in while the camera sees the source, out otherwise.
    void UpdateVisibility(const Camera& camera);

    struct VisibleFlare {
        const FlareSource& source;
        float visibility;  // 0 to 1
    };
    // The flares that the camera currently shows, in the order in which they were added.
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
