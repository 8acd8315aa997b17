#pragma once

#include <cstdint>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Color.h"

class Texture2D;
namespace Orvel {
class GameObject;
}

enum class DetailRenderMode : int32_t {
    kVertexLit,
    // A single picture for each plant.
    kGrass,
    // Two that cross, so that the plant looks the same from everywhere.
    kGrassBillboard,
};

// A kind of grass or small plant.
//
// Plants thrive in some places more than in others. Where they do they have the first colour and their full
// size, elsewhere the second colour and the least size; in between, something in between.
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
        transfer.Transfer(changeRate, "factorA");
        transfer.Transfer(sway, "factorB");
        transfer.Transfer(lightmapShare, "factorC");
        transfer.Transfer(isObject, "flagA");
        transfer.Transfer(isLitGrey, "flagB");
        transfer.Align();
        transfer.Transfer(renderMode, "renderMode");
    }

    // The plant's mesh and picture, or, for grass, the picture alone.
    PPtr<Orvel::GameObject> objectPrototype;
    PPtr<Texture2D> texturePrototype;
    ColorRGBAf colorA{67 / 255.0f, 249 / 255.0f, 42 / 255.0f, 1};
    ColorRGBAf colorB{205 / 255.0f, 188 / 255.0f, 26 / 255.0f, 1};
    float widthMin = 1;
    float widthMax = 2;
    float heightMin = 1;
    float heightMax = 2;
    // How often the places alternate, for each unit of the ground.
    float changeRate = 0.1f;
    // How far the tips move with the wind, where the device can move them: the opacity of their vertices.
    float sway = 0.1f;
    // How much the ground's lightmap darkens the plant, 0 to 1, and whether by its brightness alone.
    float lightmapShare = 1;
    bool isLitGrey = false;
    bool isObject = false;
    DetailRenderMode renderMode = DetailRenderMode::kGrassBillboard;
};
