#pragma once

#include "Runtime/Graphics/Texture2D.h"

// Six square images, one for each face: +X, -X, +Y, -Y, +Z, -Z. This device has no cube maps: the pixels are
// kept for scripts and data files.
class Cubemap : public Texture2D {
    ENGINE_CLASS(Cubemap, Texture2D, 89)
    ENGINE_FIELDS

    using Texture2D::Texture2D;

    TextureDimension GetDimension() const override;
    void UploadToDevice() override {}
};
