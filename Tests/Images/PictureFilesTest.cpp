#include "Runtime/Images/PictureFiles.h"
#include "Tests/Platform/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <fstream>
#include <random>

namespace {

// 8 x 16 pixels, the upper half red and the lower half blue.
constexpr char kJPEG[] =
    "\xFF\xD8\xFF\xDB\x00\x43\x00\x10\x0B\x0C\x0E\x0C\x0A\x10\x0E\x0D\x0E\x12\x11\x10\x13\x18\x28\x1A\x18"
    "\x16\x16\x18\x31\x23\x25\x1D\x28\x3A\x33\x3D\x3C\x39\x33\x38\x37\x40\x48\x5C\x4E\x40\x44\x57\x45\x37"
    "\x38\x50\x6D\x51\x57\x5F\x62\x67\x68\x67\x3E\x4D\x71\x79\x70\x64\x78\x5C\x65\x67\x63\xFF\xDB\x00\x43"
    "\x01\x11\x12\x12\x18\x15\x18\x2F\x1A\x1A\x2F\x63\x42\x38\x42\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63"
    "\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63"
    "\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\x63\xFF\xC0\x00\x11\x08\x00\x10\x00\x08\x03"
    "\x01\x22\x00\x02\x11\x01\x03\x11\x01\xFF\xC4\x00\x15\x00\x01\x01\x00\x00\x00\x00\x00\x00\x00\x00\x00"
    "\x00\x00\x00\x00\x00\x00\x05\xFF\xC4\x00\x14\x10\x01\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00"
    "\x00\x00\x00\x00\xFF\xC4\x00\x14\x01\x01\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00"
    "\x05\xFF\xC4\x00\x19\x11\x00\x02\x03\x01\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x63\x15"
    "\xA1\xE1\x16\xFF\xDA\x00\x0C\x03\x01\x00\x02\x11\x03\x11\x00\x3F\x00\x8A\x23\x85\x39\xD6\xD6\x8C\xCF"
    "\x2E\xF0\xFF\xD9";

const ImageView& AsView(const Image& image) {
    return image;
}

// Four pixels of four colours, from the bottom left.
Image MakeCorners(TextureFormat format) {
    Image image(2, 2, format);
    SetImagePixel(image, 0, 0, {1, 0, 0, 1});
    SetImagePixel(image, 1, 0, {0, 1, 0, 1});
    SetImagePixel(image, 0, 1, {0, 0, 1, 1});
    SetImagePixel(image, 1, 1, {1, 1, 1, 0.2f});
    return image;
}

TEST(PictureFiles, PNGKeepsPixelsAndPutsTheTopRowFirst) {
    for (const TextureFormat format : {kTextureFormatRGB24, kTextureFormatRGBA32, kTextureFormatARGB32,
                                       kTextureFormatBGR24, kTextureFormatARGB4444}) {
        SCOPED_TRACE(format);
        const Image image = MakeCorners(format);
        const std::vector<uint8_t> file = EncodePNG(image);
        std::string error;
        const Image decoded = DecodePicture(file.data(), file.size(), error);
        ASSERT_FALSE(decoded.IsEmpty()) << error;
        EXPECT_EQ(decoded.GetFormat(), HasAlphaChannel(format) ? kTextureFormatARGB32 : kTextureFormatRGB24);
        for (int i = 0; i < 4; ++i)
            EXPECT_EQ(GetImagePixel(decoded, i % 2, i / 2), GetImagePixel(image, i % 2, i / 2)) << i;
    }
    // A greyscale image with one white pixel in its upper row, written by another program.
    constexpr char kGreyPNG[] =
        "\x89\x50\x4E\x47\x0D\x0A\x1A\x0A\x00\x00\x00\x0D\x49\x48\x44\x52\x00\x00\x00\x01\x00\x00\x00\x02\x08"
        "\x00\x00\x00\x00\xBC\xEA\xE9\xFB\x00\x00\x00\x0C\x49\x44\x41\x54\x78\x9C\x63\xF8\xCF\xC0\x00\x00\x03"
        "\x01\x01\x00\xC9\xFE\x92\xEF\x00\x00\x00\x00\x49\x45\x4E\x44\xAE\x42\x60\x82";
    std::string error;
    const Image grey = DecodePNG(kGreyPNG, sizeof kGreyPNG - 1, error);
    ASSERT_FALSE(grey.IsEmpty()) << error;
    EXPECT_EQ(GetImagePixel(grey, 0, 1).g, 1);
    EXPECT_EQ(GetImagePixel(grey, 0, 0).g, 0);
    // Grey 128 beside grey 64, with 16 bits a channel and no word on gamma.
    constexpr char kDeepPNG[] =
        "\x89\x50\x4E\x47\x0D\x0A\x1A\x0A\x00\x00\x00\x0D\x49\x48\x44\x52\x00\x00\x00\x02\x00\x00\x00\x01\x10"
        "\x00\x00\x00\x00\x81\xD9\xFC\x15\x00\x00\x00\x0D\x49\x44\x41\x54\x78\x9C\x63\x68\x68\x70\x70\x00\x00\x04"
        "\x45\x01\x81\x1D\xC7\xA2\xBF\x00\x00\x00\x00\x49\x45\x4E\x44\xAE\x42\x60\x82";
    const Image deep = DecodePNG(kDeepPNG, sizeof kDeepPNG - 1, error);
    ASSERT_FALSE(deep.IsEmpty()) << error;
    EXPECT_NEAR(GetImagePixel(deep, 0, 0).g * 255, 128, 1);
    EXPECT_NEAR(GetImagePixel(deep, 1, 0).g * 255, 64, 1);
}

TEST(PictureFiles, WritesPNGFiles) {
    const TemporaryFolder folder;
    const std::string path = folder / "picture.png";
    ASSERT_TRUE(WritePNGFile(MakeCorners(kTextureFormatRGB24), path));
    std::ifstream stream(path, std::ios::binary);
    const std::string file{std::istreambuf_iterator<char>(stream), {}};
    std::string error;
    EXPECT_EQ(DecodePNG(file.data(), file.size(), error).GetWidth(), 2);

    EXPECT_FALSE(WritePNGFile(MakeCorners(kTextureFormatRGB24), folder / "no such folder/picture.png"));
    EXPECT_FALSE(WritePNGFile(AsView(Image()), path));
}

TEST(PictureFiles, JPEGPutsTheTopRowFirst) {
    std::string error;
    const Image image = DecodePicture(kJPEG, sizeof kJPEG - 1, error);
    ASSERT_FALSE(image.IsEmpty()) << error;
    EXPECT_EQ(image.GetFormat(), kTextureFormatRGB24);
    EXPECT_EQ(image.GetWidth(), 8);
    EXPECT_EQ(image.GetHeight(), 16);
    EXPECT_GT(GetImagePixel(image, 4, 15).r, 0.9f);
    EXPECT_GT(GetImagePixel(image, 4, 0).b, 0.9f);
}

TEST(PictureFiles, RefusesDamagedFiles) {
    const std::vector<uint8_t> png = EncodePNG(MakeCorners(kTextureFormatRGBA32));
    const std::vector<uint8_t> jpeg(kJPEG, kJPEG + sizeof kJPEG - 1);
    for (const std::vector<uint8_t>& whole : {png, jpeg}) {
        for (const size_t size : {size_t{0}, size_t{1}, size_t{20}, whole.size() / 2, whole.size() - 20}) {
            std::string error;
            EXPECT_TRUE(DecodePicture(whole.data(), size, error).IsEmpty()) << size;
            EXPECT_NE(error, "") << size;
        }
    }
    // No damaged image may crash the decoder.
    std::mt19937 random(1);
    for (int i = 0; i < 500; ++i) {
        std::vector<uint8_t> damaged = i % 2 ? png : jpeg;
        for (int j = 0; j <= i % 4; ++j) damaged[random() % damaged.size()] = random();
        std::string error;
        DecodePicture(damaged.data(), damaged.size(), error);
    }
}

}  // namespace
