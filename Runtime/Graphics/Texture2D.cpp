#include "Runtime/Graphics/Texture2D.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Images/CompressedImage.h"
#include "Runtime/Images/MipMaps.h"
#include "Runtime/Images/PictureFiles.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

IMPLEMENT_ENGINE_CLASS(Texture2D)

template <class Context>
void Texture2D::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Width, "m_Width");
    transfer.Transfer(m_Height, "m_Height");
    transfer.Transfer(m_TextureFormat, "m_TextureFormat");
    transfer.Transfer(m_ImageCount, "m_ImageCount");
    transfer.Transfer(m_HasMipMap, "m_MipMap");
    transfer.Transfer(m_IsReadable, "m_IsReadable");
    transfer.Align();
    transfer.TransferTypelessData(m_ImageData, "image data");
}
IMPLEMENT_ENGINE_FIELDS(Texture2D)

void Texture2D::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    if (!HasSoundData()) {
        ReportError("The data of the texture '" + GetName() + "' is damaged", this);
        BecomePlaceholder();
    }
    UploadToDevice();
}

TextureDimension Texture2D::GetDimension() const {
    return kTextureDimension2D;
}

// ---- Pixels in memory

bool Texture2D::HasSoundData() const {
    if (!IsValidTextureFormat(m_TextureFormat) || m_ImageCount < 1) return false;
    const size_t imageSize = GetMipLevelsDataSize(m_Width, m_Height, m_TextureFormat, GetMipLevelCount());
    return imageSize != 0 && m_ImageData.size() / imageSize >= static_cast<size_t>(m_ImageCount);
}

bool Texture2D::Initialize(int32_t width, int32_t height, TextureFormat format, bool hasMipMap,
                           int32_t imageCount) {
    if (!IsValidTextureFormat(format) || GetImageDataSize(width, height, format) == 0 || imageCount < 1)
        return false;
    m_Width = m_GLWidth = width;
    m_Height = m_GLHeight = height;
    m_TextureFormat = format;
    m_HasMipMap = hasMipMap;
    m_ImageCount = imageCount;
    m_ImageData.assign(GetOffset(imageCount, 0), 0);
    MarkChanged();
    return true;
}

bool Texture2D::Resize(int32_t width, int32_t height, TextureFormat format, bool hasMipMap) {
    if (!m_IsReadable) {
        ReportError("Texture is not touchable.", this);
        return false;
    }
    if (IsCompressedTextureFormat(format)) {
        ReportError("Can't resize to a compressed texture format", this);
        return false;
    }
    return Initialize(width, height, format, hasMipMap, m_ImageCount);
}

// The placeholder is white with a red cross.
void Texture2D::BecomePlaceholder() {
    constexpr int32_t kSize = 8;
    Initialize(kSize, kSize, kTextureFormatRGB24, false, std::clamp(m_ImageCount, 1, 6));
    for (int32_t i = 0; i < m_ImageCount; ++i) {
        const ImageView image = GetImage(i);
        std::memset(image.pixels, 255, kSize * image.rowBytes);
        for (int32_t x = 0; x < kSize; ++x) {
            SetImagePixel(image, x, x, {1, 0, 0, 1});
            SetImagePixel(image, x, kSize - 1 - x, {1, 0, 0, 1});
        }
    }
}

int32_t Texture2D::GetMipLevelCount() const {
    return m_HasMipMap ? ::GetMipLevelCount(m_Width, m_Height) : 1;
}

int32_t Texture2D::GetLevelWidth(int32_t level) const {
    return std::max(m_Width >> level, 1);
}

int32_t Texture2D::GetLevelHeight(int32_t level) const {
    return std::max(m_Height >> level, 1);
}

size_t Texture2D::GetOffset(int32_t image, int32_t level) const {
    return image * GetMipLevelsDataSize(m_Width, m_Height, m_TextureFormat, GetMipLevelCount()) +
           GetMipLevelsDataSize(m_Width, m_Height, m_TextureFormat, level);
}

ImageView Texture2D::GetImage(int32_t image, int32_t level) {
    if (image < 0 || image >= m_ImageCount || level < 0 || level >= GetMipLevelCount() ||
        m_ImageData.empty() || IsCompressedTextureFormat(m_TextureFormat))
        return {};
    const int32_t width = GetLevelWidth(level);
    return {m_ImageData.data() + GetOffset(image, level), m_TextureFormat, width, GetLevelHeight(level),
            width * GetBytesPerPixel(m_TextureFormat)};
}

Image Texture2D::CopyImage(int32_t image, int32_t level) const {
    if (image < 0 || image >= m_ImageCount || level < 0 || level >= GetMipLevelCount()) return {};
    const int32_t width = GetLevelWidth(level), height = GetLevelHeight(level);
    const uint8_t* data = m_ImageData.data() + GetOffset(image, level);
    const size_t size = GetImageDataSize(width, height, m_TextureFormat);
    if (IsCompressedTextureFormat(m_TextureFormat))
        return DecompressImage(m_TextureFormat, width, height, data, size);
    Image copy(width, height, m_TextureFormat);
    if (!copy.IsEmpty()) std::memcpy(copy.GetPixels(), data, size);
    return copy;
}

void Texture2D::RebuildMipMaps() {
    for (int32_t image = 0; image < m_ImageCount; ++image)
        for (int32_t level = 1; level < GetMipLevelCount(); ++level)
            MakeMipLevel(GetImage(image, level - 1), GetImage(image, level));
}

void Texture2D::Apply(bool updateMipMaps) {
    if (updateMipMaps && !IsCompressedTextureFormat(m_TextureFormat)) RebuildMipMaps();
    UploadToDevice();
}

void Texture2D::ApplyRect(RectInt changed) {
    const int32_t firstLevel = std::min(GetMasterTextureLimit(), GetMipLevelCount() - 1);
    for (int32_t level = 0; level < GetMipLevelCount(); ++level) {
        if (level > 0) {
            const int32_t x = changed.x / 2, y = changed.y / 2;
            changed = {x, y, (changed.x + changed.width + 1) / 2 - x,
                       (changed.y + changed.height + 1) / 2 - y};
            const ImageView larger = GetImage(0, level - 1);
            const RectInt source{2 * x, 2 * y, std::min(2 * changed.width, larger.width),
                                 std::min(2 * changed.height, larger.height)};
            MakeMipLevel(larger.GetPart(source), GetImage(0, level).GetPart(changed));
        }
        if (gGfxDevice && level >= firstLevel)
            gGfxDevice->UploadTextureRect(GetGLTextureName(), level - firstLevel, changed.x, changed.y,
                                          GetImage(0, level).GetPart(changed));
    }
}

// ---- Pixels for scripts

void Texture2D::WrapPosition(int32_t& x, int32_t& y) const {
    const auto wrap = [this](int32_t position, int32_t size) {
        if (GetWrapMode() == kTextureWrapClamp) return std::clamp(position, 0, size - 1);
        return (position % size + size) % size;
    };
    x = wrap(x, m_Width);
    y = wrap(y, m_Height);
}

void Texture2D::SetPixel(int32_t image, int32_t x, int32_t y, const ColorRGBAf& color) {
    const ImageView view = GetImage(image);
    if (!view.pixels) {
        ReportError("The pixels of this texture cannot be set: it has a compressed format, or no such image",
                    this);
        return;
    }
    WrapPosition(x, y);
    SetImagePixel(view, x, y, color);
}

ColorRGBAf Texture2D::GetPixel(int32_t image, int32_t x, int32_t y) {
    if (m_ImageData.empty()) return {};
    WrapPosition(x, y);
    if (const ImageView view = GetImage(image); view.pixels) return GetImagePixel(view, x, y);
    const Image copy = CopyImage(image);
    return copy.IsEmpty() ? ColorRGBAf{} : GetImagePixel(copy, x, y);
}

ColorRGBAf Texture2D::GetPixelBilinear(int32_t image, float u, float v) {
    const ImageBorder border = GetWrapMode() == kTextureWrapClamp ? kBorderClamps : kBorderRepeats;
    if (const ImageView view = GetImage(image); view.pixels) return GetImagePixelBilinear(view, u, v, border);
    const Image copy = CopyImage(image);
    return copy.IsEmpty() ? ColorRGBAf{} : GetImagePixelBilinear(copy, u, v, border);
}

bool Texture2D::IsInside(const RectInt& rect, int32_t level) const {
    const bool isInside = level >= 0 && level < GetMipLevelCount() && rect.x >= 0 && rect.y >= 0 &&
                          rect.width >= 0 && rect.height >= 0 &&
                          rect.width <= GetLevelWidth(level) - rect.x &&
                          rect.height <= GetLevelHeight(level) - rect.y;
    if (!isInside) {
        ReportError("The rectangle (" + std::to_string(rect.x) + ", " + std::to_string(rect.y) + ", " +
                        std::to_string(rect.width) + ", " + std::to_string(rect.height) +
                        ") lies outside of mip level " + std::to_string(level) + " of the texture",
                    this);
    }
    return isInside;
}

bool Texture2D::SetPixels(const RectInt& rect, const std::vector<ColorRGBAf>& colors, int32_t level) {
    if (!IsInside(rect, level)) return false;
    const ImageView view = GetImage(0, level);
    if (!view.pixels || colors.size() < static_cast<size_t>(rect.width) * rect.height) {
        ReportError(view.pixels ? "There are fewer colours than the rectangle has pixels"
                                : "The pixels of a compressed texture cannot be set",
                    this);
        return false;
    }
    const ColorRGBAf* color = colors.data();
    for (int32_t y = 0; y < rect.height; ++y)
        for (int32_t x = 0; x < rect.width; ++x) SetImagePixel(view, rect.x + x, rect.y + y, *color++);
    return true;
}

bool Texture2D::GetPixels(const RectInt& rect, std::vector<ColorRGBAf>& colors, int32_t level) {
    if (!IsInside(rect, level)) return false;
    Image copy;
    ImageView view = GetImage(0, level);
    if (!view.pixels) {
        copy = CopyImage(0, level);
        view = copy;
    }
    colors.resize(static_cast<size_t>(rect.width) * rect.height);
    ConvertImage(view.GetPart(rect),
                 {reinterpret_cast<uint8_t*>(colors.data()), kTextureFormatRGBAFloat, rect.width, rect.height,
                  rect.width * static_cast<int32_t>(sizeof(ColorRGBAf))});
    return true;
}

void Texture2D::ReadPixels(int32_t image, const Rectf& source, int32_t x, int32_t y, bool updateMipMaps) {
    const ImageView target = GetImage(image);
    if (!target.pixels ||
        (m_TextureFormat != kTextureFormatARGB32 && m_TextureFormat != kTextureFormatRGB24)) {
        ReportError("Unsupported texture format - needs to be ARGB32 or RGB24", this);
        return;
    }
    // The part of the source that fits into the texture.
    constexpr int32_t kMaxPixels = 1'000'000;
    const auto round = [](float pixels) {
        return std::clamp(FloatToIntSaturated(pixels), -kMaxPixels, +kMaxPixels);
    };
    x = std::clamp(x, -m_Width, m_Width);
    y = std::clamp(y, -m_Height, m_Height);
    const int32_t left = std::max(x, 0), bottom = std::max(y, 0);
    const int32_t width = std::min(x + round(source.width), m_Width) - left;
    const int32_t height = std::min(y + round(source.height), m_Height) - bottom;
    if (!gGfxDevice || width <= 0 || height <= 0) return;
    const ImageView part = target.GetPart({left, bottom, width, height});
    // Pixels outside the render target keep their values.
    Image pixels(width, height, kTextureFormatRGBA32);
    ConvertImage(part, pixels);
    gGfxDevice->ReadPixelsRGBA(round(source.x) + left - x, round(source.y) + bottom - y, width, height,
                               pixels.GetPixels());
    ConvertImage(pixels, part);
    if (updateMipMaps) RebuildMipMaps();
    MarkChanged();
}

bool Texture2D::LoadImage(const void* data, size_t size) {
    std::string error;
    const Image picture = DecodePicture(data, size, error);
    const bool hasPicture = !picture.IsEmpty() && Initialize(picture.GetWidth(), picture.GetHeight(),
                                                             picture.GetFormat(), m_HasMipMap, m_ImageCount);
    if (hasPicture) {
        ConvertImage(picture, GetImage());
    } else {
        ReportError("The image could not be decoded: " + error, this);
        BecomePlaceholder();
    }
    Apply(true);
    return hasPicture;
}

std::vector<uint8_t> Texture2D::EncodeToPNG() const {
    return EncodePNG(CopyImage());
}

// ---- The texture on the device

// For devices that need power-of-two sizes: puts the image in the corner of a larger one.
static Image PadToPowerOfTwo(const ImageView& image) {
    Image padded(std::bit_ceil(static_cast<uint32_t>(image.width)),
                 std::bit_ceil(static_cast<uint32_t>(image.height)), image.format);
    ImageView corner = padded;
    corner.width = image.width;
    corner.height = image.height;
    ConvertImage(image, corner);
    return padded;
}

void Texture2D::UploadToDevice() {
    if (!gGfxDevice || m_ImageData.empty()) return;
    const int32_t levelCount = GetMipLevelCount();
    const int32_t firstLevel = std::min(GetMasterTextureLimit(), levelCount - 1);
    std::vector<Image> decoded;
    std::vector<ImageView> levels;
    decoded.reserve(levelCount);
    for (int32_t level = firstLevel; level < levelCount; ++level) {
        ImageView view = GetImage(0, level);
        if (!view.pixels) view = decoded.emplace_back(CopyImage(0, level));
        levels.push_back(view);
    }

    const ImageView largest = levels[0];
    const bool isPowerOfTwo = std::has_single_bit(static_cast<uint32_t>(largest.width)) &&
                              std::has_single_bit(static_cast<uint32_t>(largest.height));
    if (!isPowerOfTwo && !gGraphicsCaps.hasNonPowerOfTwoTextures)
        levels = {decoded.emplace_back(PadToPowerOfTwo(largest))};
    m_GLWidth = levels[0].width;
    m_GLHeight = levels[0].height;
    SetUVScale(
        {static_cast<float>(largest.width) / m_GLWidth, static_cast<float>(largest.height) / m_GLHeight});
    gGfxDevice->UploadTexture(GetGLTextureName(), levels);
    ApplySettings();
}
