#include "Runtime/Graphics/Texture3D.h"

#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(Texture3D)

template <class Context>
void Texture3D::Transfer(Context& transfer) {
    Super::Transfer(transfer);
}
IMPLEMENT_ENGINE_FIELDS(Texture3D)

TextureDimension Texture3D::GetDimension() const {
    return kTextureDimension3D;
}
