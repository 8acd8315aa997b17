#include "Runtime/Images/CompressedImage.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>
#include <vector>

namespace {

ColorRGBA32 GetPixel(const Image& image, int32_t x, int32_t y) {
    return ColorRGBA32::FromColorRGBAf(GetImagePixel(image, x, y));
}

std::vector<uint8_t> MakeData(std::initializer_list<uint32_t> words) {
    std::vector<uint8_t> data(words.size() * 4);
    std::memcpy(data.data(), words.begin(), data.size());
    return data;
}

void ExpectColor(const Image& image, int32_t x, int32_t y, ColorRGBA32 color) {
    EXPECT_EQ(GetPixel(image, x, y), color)
        << x << ", " << y << ": " << +GetPixel(image, x, y).r << " " << +GetPixel(image, x, y).g << " "
        << +GetPixel(image, x, y).b << " " << +GetPixel(image, x, y).a;
}

TEST(CompressedImage, DXTMixesTwoColors) {
    // Red and blue; the first row has each of the four choices.
    const uint32_t redThenBlue = 0x001FF800, blueThenRed = 0xF800001F, choices = 0b11100100;
    const std::vector<uint8_t> falling = MakeData({redThenBlue, choices});
    const Image two = DecompressImage(kTextureFormatDXT1, 4, 4, falling.data(), falling.size());
    ExpectColor(two, 0, 0, {255, 0, 0, 255});
    ExpectColor(two, 1, 0, {0, 0, 255, 255});
    ExpectColor(two, 2, 0, {170, 0, 85, 255});
    ExpectColor(two, 3, 0, {85, 0, 170, 255});
    ExpectColor(two, 3, 1, {255, 0, 0, 255});

    const std::vector<uint8_t> rising = MakeData({blueThenRed, choices});
    const Image one = DecompressImage(kTextureFormatDXT1, 4, 4, rising.data(), rising.size());
    ExpectColor(one, 2, 0, {127, 0, 127, 255});
    ExpectColor(one, 3, 0, {0, 0, 0, 255});

    const std::vector<uint8_t> dxt3 = MakeData({0x0000C840, 0, blueThenRed, choices});
    const Image sharp = DecompressImage(kTextureFormatDXT3, 4, 4, dxt3.data(), dxt3.size());
    ExpectColor(sharp, 1, 0, {255, 0, 0, 4 * 17});
    ExpectColor(sharp, 3, 0, {170, 0, 85, 12 * 17});

    // Alpha between 200 and 60, then between 60 and 200, each with the choices 0 to 3 in the first row.
    const std::vector<uint8_t> dxt5 =
        MakeData({0x06883CC8, 0, redThenBlue, 0, 0x0688C83C, 0x03, redThenBlue, 0});
    const Image smooth = DecompressImage(kTextureFormatDXT5, 8, 3, dxt5.data(), dxt5.size());
    ExpectColor(smooth, 0, 0, {255, 0, 0, 200});
    ExpectColor(smooth, 1, 0, {255, 0, 0, 60});
    ExpectColor(smooth, 2, 0, {255, 0, 0, 180});
    ExpectColor(smooth, 3, 0, {255, 0, 0, 160});
    ExpectColor(smooth, 6, 0, {255, 0, 0, 88});
    ExpectColor(smooth, 5, 1, {255, 0, 0, 0});
}

// A PVRTC block of one colour, 5 bits a channel, given as colour B and shown by the modulation word of all
// ones.
constexpr uint32_t kShowB = 0xFFFFFFFF;
constexpr uint32_t OpaqueB(uint32_t r, uint32_t g, uint32_t b) {
    return 1u << 31 | r << 26 | g << 21 | b << 16 | 1u << 15;
}

TEST(CompressedImage, PVRTCBlocksLieInTheirOrderAndBlendIntoEachOther) {
    // Four by two blocks, numbered as they lie in the file.
    std::vector<uint8_t> data;
    for (uint32_t i = 0; i < 8; ++i) {
        const std::vector<uint8_t> block = MakeData({kShowB, OpaqueB(i * 4, 0, 31)});
        data.insert(data.end(), block.begin(), block.end());
    }
    const Image image = DecompressImage(kTextureFormatPVRTC_RGB4, 16, 8, data.data(), data.size());
    const int32_t order[2][4] = {{0, 2, 4, 6}, {1, 3, 5, 7}};
    for (int32_t y = 0; y < 2; ++y) {
        for (int32_t x = 0; x < 4; ++x) {
            const int32_t level = order[y][x] * 4;
            ExpectColor(image, x * 4 + 2, y * 4 + 2,
                        {static_cast<uint8_t>(level << 3 | level >> 2), 0, 255, 255});
        }
    }
    // Halfway between the middles of blocks 0 and 2, and across the left edge between 0 and 6.
    ExpectColor(image, 4, 2, {4 * 8 + 1, 0, 255, 255});
    ExpectColor(image, 0, 2, {12 * 8 + 3, 0, 255, 255});
}

TEST(CompressedImage, PVRTCModulation) {
    // Colour A opaque black, colour B opaque white, in four equal blocks.
    const auto decode = [](TextureFormat format, uint32_t modulation, bool hasModes) {
        const uint32_t colors = OpaqueB(31, 31, 31) | (hasModes ? 1 : 0);
        const std::vector<uint8_t> data =
            MakeData({modulation, colors, modulation, colors, modulation, colors, modulation, colors});
        return DecompressImage(format, format == kTextureFormatPVRTC_RGBA4 ? 8 : 16, 8, data.data(),
                               data.size());
    };
    const auto expectRow = [](const Image& image, int32_t y, std::initializer_list<int> eighths) {
        int32_t x = 0;
        for (const int weight : eighths)
            EXPECT_EQ(GetPixel(image, x++, y).r, 255 * weight / 8) << x - 1 << ", " << y;
    };
    expectRow(decode(kTextureFormatPVRTC_RGBA4, 0b11100100, false), 0, {0, 3, 5, 8, 0, 3, 5, 8});
    const Image punched = decode(kTextureFormatPVRTC_RGBA4, 0b11100100, true);
    expectRow(punched, 0, {0, 4, 4, 8});
    EXPECT_EQ(GetPixel(punched, 1, 0).a, 255);
    EXPECT_EQ(GetPixel(punched, 2, 0).a, 0);

    expectRow(decode(kTextureFormatPVRTC_RGBA2, 0b01000110, false), 0, {0, 8, 8, 0, 0, 0, 8, 0});

    // Every second pixel has 2 bits: 0, 8, 0, 8 in the even rows and 8, 0, 0, 0 in the odd ones. The gaps are
    // means of four neighbours, of those beside them, or of those above and below.
    const uint32_t fields = 0b00000011'11001100'00000011'11001100;
    const uint32_t besides = fields | 1, upright = fields | 1 | 1u << 20;
    expectRow(decode(kTextureFormatPVRTC_RGBA2, fields, true), 0, {0, 6, 8, 2, 0, 2, 8, 2});
    expectRow(decode(kTextureFormatPVRTC_RGBA2, besides, true), 0, {0, 4, 8, 4, 0, 4, 8, 4});
    expectRow(decode(kTextureFormatPVRTC_RGBA2, upright, true), 0, {0, 8, 8, 0, 0, 0, 8, 0});
}

TEST(CompressedImage, TakesAnyBytesButNotTooFew) {
    std::mt19937 random(1);
    for (const TextureFormat format :
         {kTextureFormatDXT1, kTextureFormatDXT3, kTextureFormatDXT5, kTextureFormatPVRTC_RGB2,
          kTextureFormatPVRTC_RGBA2, kTextureFormatPVRTC_RGB4, kTextureFormatPVRTC_RGBA4}) {
        for (const int32_t width : {1, 2, 5, 8, 20, 64}) {
            for (const int32_t height : {1, 3, 16, 33}) {
                std::vector<uint8_t> data(GetImageDataSize(width, height, format));
                for (uint8_t& byte : data) byte = random();
                EXPECT_FALSE(DecompressImage(format, width, height, data.data(), data.size()).IsEmpty());
                EXPECT_TRUE(DecompressImage(format, width, height, data.data(), data.size() - 1).IsEmpty());
            }
        }
    }
}

}  // namespace
