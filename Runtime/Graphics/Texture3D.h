#pragma once

#include "Runtime/Graphics/Texture2D.h"

// A volume texture, with one image per layer. This device cannot draw it: the pixels are kept for data files.
class Texture3D : public Texture2D {
    ENGINE_CLASS(Texture3D, Texture2D, 117)
    ENGINE_FIELDS

    using Texture2D::Texture2D;

    TextureDimension GetDimension() const override;
    void UploadToDevice() override {}
};
