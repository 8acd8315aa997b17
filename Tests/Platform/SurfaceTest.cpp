#include "Platform/Surface.h"

#include <GLES/gl.h>
#include <gtest/gtest.h>

#include <array>
#include <cstdlib>

#include "Platform/Window.h"

using namespace Platform;

using Pixel = std::array<uint8_t, 4>;

static constexpr Pixel kRed = {255, 0, 0, 255};
static constexpr Pixel kGreen = {0, 255, 0, 255};
static constexpr Pixel kBlue = {0, 0, 255, 255};
static constexpr Pixel kWhite = {255, 255, 255, 255};

class SurfaceTest : public testing::Test {
 protected:
    void SetUp() override {
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        ASSERT_TRUE(OpenWindow());
        ASSERT_TRUE(CreateSurface());
    }

    void TearDown() override {
        SetOrientation(kPortrait);
        DestroySurface();
        CloseWindow();
    }

    static void FillSurface(int x, int y, int width, int height, Pixel color) {
        glEnable(GL_SCISSOR_TEST);
        glScissor(x, y, width, height);
        glClearColor(color[0] / 255.0f, color[1] / 255.0f, color[2] / 255.0f, color[3] / 255.0f);
        glClear(GL_COLOR_BUFFER_BIT);
        glDisable(GL_SCISSOR_TEST);
    }
};

static Pixel PixelAt(const Picture& picture, int x, int yFromTop) {
    const size_t row = picture.size.height - 1 - yFromTop;
    const uint8_t* pixel = &picture.pixels[(row * picture.size.width + x) * 4];
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

// What a window without a graphics processor shows, in the form of TakePicture.
static Picture CopyAsPicture() {
    Picture picture = {PictureSize(), {}};
    std::vector<Pixel> copy(size_t(picture.size.width) * picture.size.height);
    CopySurface(reinterpret_cast<uint32_t*>(copy.data()));
    for (int row = picture.size.height - 1; row >= 0; --row) {
        for (int x = 0; x < picture.size.width; ++x) {
            const auto& [blue, green, red, alpha] = copy[size_t(row) * picture.size.width + x];
            picture.pixels.insert(picture.pixels.end(), {red, green, blue, alpha});
        }
    }
    return picture;
}

// Four colours in the corners of the portrait surface appear rotated in the picture.
TEST_F(SurfaceTest, IsRotatedToTheOrientation) {
    FillSurface(0, 240, 160, 240, kRed);
    FillSurface(160, 240, 160, 240, kGreen);
    FillSurface(0, 0, 160, 240, kBlue);
    FillSurface(160, 0, 160, 240, kWhite);

    const struct {
        Orientation orientation;
        int width, height;
        Pixel topLeft, topRight, bottomLeft, bottomRight;
    } cases[] = {
        {kPortrait, 320, 480, kRed, kGreen, kBlue, kWhite},
        {kPortraitUpsideDown, 320, 480, kWhite, kBlue, kGreen, kRed},
        {kLandscapeLeft, 480, 320, kGreen, kWhite, kRed, kBlue},
        {kLandscapeRight, 480, 320, kBlue, kRed, kWhite, kGreen},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.orientation);
        SetOrientation(expected.orientation);
        ASSERT_TRUE(PresentSurface());
        const Picture picture = TakePicture();
        ASSERT_EQ(picture.size.width, expected.width);
        ASSERT_EQ(picture.size.height, expected.height);
        const int right = expected.width - 1, bottom = expected.height - 1;
        EXPECT_EQ(PixelAt(picture, 0, 0), expected.topLeft);
        EXPECT_EQ(PixelAt(picture, right, 0), expected.topRight);
        EXPECT_EQ(PixelAt(picture, 0, bottom), expected.bottomLeft);
        EXPECT_EQ(PixelAt(picture, right, bottom), expected.bottomRight);
        EXPECT_EQ(CopyAsPicture().pixels, picture.pixels);
        // A touch at the picture's top left maps to the pixel that is shown there.
        const Point touched = PictureToPhone({0.5f, 0.5f});
        Pixel onSurface;
        glReadPixels(int(touched.x), kSurfaceHeight - 1 - int(touched.y), 1, 1, GL_RGBA, GL_UNSIGNED_BYTE,
                     onSurface.data());
        EXPECT_EQ(onSurface, expected.topLeft);
    }
}

TEST_F(SurfaceTest, PresentingLeavesTheStateOfTheGamesContext) {
    glBindTexture(GL_TEXTURE_2D, 2);
    glEnable(GL_DEPTH_TEST);
    glClearColor(0, 1, 0, 1);
    PresentSurface();
    TakePicture();

    GLint texture = 0;
    glGetIntegerv(GL_TEXTURE_BINDING_2D, &texture);
    EXPECT_EQ(texture, 2);
    EXPECT_TRUE(glIsEnabled(GL_DEPTH_TEST));
    glClear(GL_COLOR_BUFFER_BIT);
    Pixel pixel;
    glReadPixels(0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel.data());
    EXPECT_EQ(pixel, kGreen);
    EXPECT_EQ(PixelAt(TakePicture(), 0, 479), kGreen);
    EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
}
