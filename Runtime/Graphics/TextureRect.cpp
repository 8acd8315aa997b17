#include "Runtime/Graphics/TextureRect.h"

#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(TextureRect)

template <class Context>
void TextureRect::Transfer(Context& transfer) {
    Super::Transfer(transfer);
}
IMPLEMENT_ENGINE_FIELDS(TextureRect)

TextureDimension TextureRect::GetDimension() const {
    return kTextureDimensionRectangle;
}
