#pragma once

#include <vector>

#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Rect.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"

class Texture;

// One of the pictures that a flare is made of.
struct FlareElement {
    static constexpr const char* kTypeName = "FlareElement";
    template <class Context>
    void Transfer(Context& transfer);

    uint32_t m_ImageIndex = 0;
    // On the line from the source, 0, through the middle of the view, 1, to the other side, 2.
    float m_Position = 0;
    // Half its width, in hundredths of the distance from the camera: the same on the screen at all distances.
    float m_Size = 0.5f;
    ColorRGBAf m_Color{1, 1, 1, 0};
    bool m_UseLightColor = true;
    // Turns a corner of the picture towards the middle of the view.
    bool m_Rotate = false;
    // Shrinks as the flare fades.
    bool m_Zoom = true;
    // Dims as the flare fades. An element that has not the light's colour always does.
    bool m_Fade = true;
};

// What a bright light makes in the lens of a camera.
class Flare : public NamedObject {
    ENGINE_CLASS(Flare, NamedObject, 121)
    ENGINE_FIELDS

    using NamedObject::NamedObject;
    void ApplyDefaults() override;

    Texture* GetTexture() const;
    // The part of the texture that an image fills, from the top left. Layouts are 0: a large image above four
    // small ones; 1: a large one above two medium and eight small ones; from 2 on a grid with one image less
    // along each side. The inset keeps out what lies beside an image.
    static Rectf GetImageRect(int32_t layout, uint32_t image, const Vector2f& inset);
    // In view space, with the pass and an identity world matrix set on the device. Visibility runs from 0
    // to 1, times the brightness of the source.
    void Draw(const Vector3f& source, float visibility, const ColorRGBAf& sourceColor) const;

 private:
    PPtr<Texture> m_FlareTexture;
    int32_t m_TextureLayout = 0;
    std::vector<FlareElement> m_Elements;
    bool m_UseFog = true;
};
