#pragma once

#include "Runtime/Graphics/Texture2D.h"

// An image for each layer. This device has no such textures: the pixels are kept for data files.
class Texture3D : public Texture2D {
    ENGINE_CLASS(Texture3D, Texture2D, 117)
    ENGINE_FIELDS

    using Texture2D::Texture2D;

    int32_t GetDimension() const override;
    void UploadToDevice() override {}
};
