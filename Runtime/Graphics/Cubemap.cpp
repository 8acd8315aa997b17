#include "Runtime/Graphics/Cubemap.h"

#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(Cubemap)

template <class Context>
void Cubemap::Transfer(Context& transfer) {
    Super::Transfer(transfer);
}
IMPLEMENT_ENGINE_FIELDS(Cubemap)

TextureDimension Cubemap::GetDimension() const {
    return kTextureDimensionCube;
}
