#pragma once

#include <vector>

#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Rect.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"

class Texture;

// One of the images that make up a flare.
struct FlareElement {
    static constexpr const char* kTypeName = "FlareElement";
    template <class Context>
    void Transfer(Context& transfer);

    uint32_t m_ImageIndex = 0;
    // The position on the line from the source (0) through the view's centre (1) to the opposite side (2).
    float m_Position = 0;
    // Half the width, in hundredths of the distance from the camera, so the size on screen is constant.
    float m_Size = 0.5f;
    ColorRGBAf m_Color{1, 1, 1, 0};
    bool m_UseLightColor = true;
    // Rotates a corner of the image towards the view's centre.
    bool m_Rotate = false;
    // Shrinks as the flare fades.
    bool m_Zoom = true;
    // Dims as the flare fades. An element that does not use the light's colour always does.
    bool m_Fade = true;
};

// How a flare's images are arranged in its texture.
enum FlareTextureLayout : int32_t {
    kFlareLayoutLargeAndSmall = 0,        // one large image above four small ones
    kFlareLayoutLargeMediumAndSmall = 1,  // one large image above two medium and eight small ones
    kFlareLayoutSingle = 2,               // each further value is a grid with one more image per side
};

// The asset that describes a lens flare.
class Flare : public NamedObject {
    ENGINE_CLASS(Flare, NamedObject, 121)
    ENGINE_FIELDS

    using NamedObject::NamedObject;

    Texture* GetTexture() const;
    // The rectangle of an image in the texture, from the top left. The inset avoids sampling its neighbours.
    static Rectf GetImageRect(FlareTextureLayout layout, uint32_t image, const Vector2f& inset);
    // Draws in view space; the pass and an identity world matrix must be set. `visibility` is 0 to 1, times
    // the source's brightness.
    void Draw(const Vector3f& source, float visibility, const ColorRGBAf& sourceColor) const;

 private:
    PPtr<Texture> m_FlareTexture;
    FlareTextureLayout m_TextureLayout = kFlareLayoutLargeAndSmall;
    std::vector<FlareElement> m_Elements = std::vector<FlareElement>(1);
    bool m_UseFog = true;
};
