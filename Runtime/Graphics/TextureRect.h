#pragma once

#include "Runtime/Graphics/Texture2D.h"

// A texture whose size is not a power of two. This device draws it like any other.
class TextureRect : public Texture2D {
    ENGINE_CLASS(TextureRect, Texture2D, 93)
    ENGINE_FIELDS

    using Texture2D::Texture2D;

    TextureDimension GetDimension() const override;
};
