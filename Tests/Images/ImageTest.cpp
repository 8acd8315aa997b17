#include "Runtime/Images/Image.h"

#include <gtest/gtest.h>

#include <cstring>
#include <limits>

#include "Runtime/Images/MipMaps.h"

namespace {

Image MakePixel(TextureFormat format, const std::vector<uint8_t>& bytes) {
    Image image(1, 1, format);
    EXPECT_EQ(image.GetRow(1) - image.GetRow(0), static_cast<ptrdiff_t>(bytes.size()));
    std::memcpy(image.GetPixels(), bytes.data(), bytes.size());
    return image;
}

std::vector<uint8_t> GetBytes(const Image& image) {
    return {image.GetPixels(), image.GetRow(image.GetHeight())};
}

TEST(Image, FormatsHoldTheirChannelsWhereFilesExpectThem) {
    const Image source = MakePixel(kTextureFormatRGBA32, {0xFF, 0x80, 0x00, 0x40});
    const struct {
        TextureFormat format;
        std::vector<uint8_t> bytes;
        std::vector<uint8_t> readBack;  // as RGBA32
    } cases[] = {
        {kTextureFormatAlpha8, {0x40}, {255, 255, 255, 0x40}},
        {kTextureFormatARGB4444, {0x80, 0x4F}, {0xFF, 0x88, 0x00, 0x44}},
        {kTextureFormatRGB24, {0xFF, 0x80, 0x00}, {0xFF, 0x80, 0x00, 255}},
        {kTextureFormatRGBA32, {0xFF, 0x80, 0x00, 0x40}, {0xFF, 0x80, 0x00, 0x40}},
        {kTextureFormatARGB32, {0x40, 0xFF, 0x80, 0x00}, {0xFF, 0x80, 0x00, 0x40}},
        {kTextureFormatRGB565, {0x00, 0xFC}, {0xFF, 0x82, 0x00, 255}},
        {kTextureFormatBGR24, {0x00, 0x80, 0xFF}, {0xFF, 0x80, 0x00, 255}},
        {kTextureFormatLuminanceAlpha16, {0x98, 0x40}, {0x98, 0x98, 0x98, 0x40}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.format);
        const Image converted = source.ConvertTo(c.format);
        EXPECT_EQ(GetBytes(converted), c.bytes);
        EXPECT_EQ(GetBytes(converted.ConvertTo(kTextureFormatRGBA32)), c.readBack);
    }
    const Image floats = source.ConvertTo(kTextureFormatRGBAFloat);
    EXPECT_EQ(GetBytes(floats.ConvertTo(kTextureFormatARGB32)),
              GetBytes(source.ConvertTo(kTextureFormatARGB32)));
}

TEST(Image, RefusesImpossibleSizesAndCompressedFormats) {
    EXPECT_TRUE(Image(0, 4, kTextureFormatRGB24).IsEmpty());
    EXPECT_TRUE(Image(4, -1, kTextureFormatRGB24).IsEmpty());
    EXPECT_TRUE(Image(1 << 30, 1 << 30, kTextureFormatRGB24).IsEmpty());
    EXPECT_TRUE(Image(8, 8, kTextureFormatPVRTC_RGB4).IsEmpty());
}

TEST(Image, BilinearPixelsMixNeighboursAlsoAcrossTheBorder) {
    Image image(2, 1, kTextureFormatRGB24);
    SetImagePixel(image, 1, 0, {1, 0, 0, 1});
    const auto getRed = [&](float u, ImageBorder border = kBorderRepeats) {
        return GetImagePixelBilinear(image, u, 0.5f, border).r;
    };
    EXPECT_FLOAT_EQ(getRed(0.25f), 0);
    EXPECT_FLOAT_EQ(getRed(0.5f), 0.5f);
    EXPECT_FLOAT_EQ(getRed(0.75f), 1);
    EXPECT_FLOAT_EQ(getRed(1.0f), 0.5f);
    EXPECT_FLOAT_EQ(getRed(-1.25f), 1);
    EXPECT_FLOAT_EQ(getRed(std::numeric_limits<float>::infinity()), 0.5f);
    EXPECT_FLOAT_EQ(getRed(0, kBorderClamps), 0);
    EXPECT_FLOAT_EQ(getRed(0.5f, kBorderClamps), 0.5f);
    EXPECT_FLOAT_EQ(getRed(1.5f, kBorderClamps), 1);
}

TEST(Image, MipLevelsAverageInEveryFormat) {
    for (const TextureFormat format : {kTextureFormatAlpha8, kTextureFormatARGB4444, kTextureFormatRGB24,
                                       kTextureFormatARGB32, kTextureFormatRGBAFloat}) {
        SCOPED_TRACE(format);
        Image large(3, 2, format);
        for (int x = 0; x < 2; ++x) SetImagePixel(large, x, 1, {1, 1, 1, 1});
        Image small(1, 1, format);
        MakeMipLevel(large, small);
        const ColorRGBAf mean = GetImagePixel(small, 0, 0);
        EXPECT_NEAR(format == kTextureFormatAlpha8 ? mean.a : mean.r, 0.5f, 0.04f);
    }
    Image column(1, 2, kTextureFormatRGB24);
    SetImagePixel(column, 0, 0, {1, 0, 0, 1});
    Image pixel(1, 1, kTextureFormatRGB24);
    MakeMipLevel(column, pixel);
    EXPECT_EQ(pixel.GetPixels()[0], 128);
}

TEST(TextureFormat, SizesOfMipLevels) {
    EXPECT_EQ(GetMipLevelCount(64, 64), 7);
    EXPECT_EQ(GetMipLevelCount(16, 5), 5);
    const struct {
        int32_t width, height;
        TextureFormat format;
        int32_t levels;
        size_t size;
    } cases[] = {
        {4, 2, kTextureFormatRGB24, 3, (8 + 2 + 1) * 3},
        {8, 8, kTextureFormatDXT1, 4, 32 + 8 + 8 + 8},
        {8, 8, kTextureFormatDXT5, 1, 64},
        {16, 8, kTextureFormatPVRTC_RGB4, 2, 64 + 32},
        {16, 8, kTextureFormatPVRTC_RGB2, 2, 32 + 32},
        {20, 8, kTextureFormatPVRTC_RGBA4, 1, 128},
        {100000, 100000, kTextureFormatRGBA32, 1, 0},
        {-4, 4, kTextureFormatRGBA32, 3, 0},
    };
    for (const auto& c : cases)
        EXPECT_EQ(GetMipLevelsDataSize(c.width, c.height, c.format, c.levels), c.size) << c.format;
}

}  // namespace
