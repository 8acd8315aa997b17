#pragma once

#include <vector>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/Camera/Renderable.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"

// A glow around a point.
struct HaloDescription {
    Vector3f position;
    ColorRGBA32 color{0, 0, 0, 255};
    float size = 1;  // the radius
    uint32_t layerMask = 1;
};

// Draws all halos of a level at once, for every camera.
class HaloManager : public LevelGameManager, public Renderable {
    ENGINE_CLASS(HaloManager, LevelGameManager, 127)

    explicit HaloManager(ObjectCreationMode mode);
    void Withdraw() override;

    // Returns the new halo's handle, which is never 0.
    int32_t AddHalo();
    // Unknown handles are ignored.
    void UpdateHalo(int32_t handle, const HaloDescription& halo);
    void RemoveHalo(int32_t handle);

    void Render(int32_t queue, Shader* replacementShader, const std::string& replacementTag) override;
    void PreCull() override {}

 private:
    struct Entry {
        int32_t handle;
        HaloDescription halo;
    };

    std::vector<Entry> m_Halos;
};

HaloManager& GetHaloManager();
