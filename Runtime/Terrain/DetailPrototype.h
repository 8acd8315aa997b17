#pragma once

#include <cstdint>

#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Color.h"

class Texture2D;
enum class DetailRenderMode : int32_t {
    kVertexLit,
    // One quad per plant.
    kGrass,
    // Two crossed quads, so that the plant looks alike from all sides.
    kGrassBillboard,
};

// A kind of grass or small plant.
//
// A noise pattern varies the plants between healthy (colorA, maximum size) and dry (colorB, minimum size).
struct DetailPrototype {
    static constexpr const char* kTypeName = "DetailPrototype";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(objectPrototype, "objectPrototype");
        transfer.Transfer(texturePrototype, "texturePrototype");
        transfer.Transfer(colorA, "colorA");
        transfer.Transfer(colorB, "colorB");
        transfer.Transfer(widthMin, "widthMin");
        transfer.Transfer(widthMax, "widthMax");
        transfer.Transfer(heightMin, "heightMin");
        transfer.Transfer(heightMax, "heightMax");
        transfer.Transfer(noiseFrequency, "factorA");
        transfer.Transfer(sway, "factorB");
        transfer.Transfer(lightmapFactor, "factorC");
        transfer.Transfer(isObject, "flagA");
        transfer.Transfer(isLitGrey, "flagB");
        transfer.Align();
        transfer.Transfer(renderMode, "renderMode");
    }

    // The object supplies a mesh and its texture; grass needs only the texture.
    PPtr<GameObject> objectPrototype;
    PPtr<Texture2D> texturePrototype;
    ColorRGBAf colorA{67 / 255.0f, 249 / 255.0f, 42 / 255.0f, 1};
    ColorRGBAf colorB{205 / 255.0f, 188 / 255.0f, 26 / 255.0f, 1};
    float widthMin = 1;
    float widthMax = 2;
    float heightMin = 1;
    float heightMax = 2;
    // The frequency of the noise pattern, per world unit.
    float noiseFrequency = 0.1f;
    // How far the tips move in the wind. Stored in the vertex alpha, for devices with vertex programs.
    float sway = 0.1f;
    // How strongly the lightmap darkens the plant (0 to 1), and whether only its brightness is used.
    float lightmapFactor = 1;
    bool isLitGrey = false;
    bool isObject = false;
    DetailRenderMode renderMode = DetailRenderMode::kGrassBillboard;
};
