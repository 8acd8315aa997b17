#include "Runtime/Math/Noise.h"
#include "Runtime/Math/Random.h"
#include "Tests/Math/Near.h"

TEST(Random, SequenceIsTheSameEverywhere) {
    Rand rand;
    EXPECT_EQ(rand.Get(), 38u);
    EXPECT_EQ(rand.state, 2531011u);
    rand.Get();
    EXPECT_EQ(rand.state, 505908858u);

    Rand vectorRand;
    EXPECT_FLOAT_EQ(RandomUnitVector(vectorRand).z, 1 - 2 * 38 / 32767.0f);
    EXPECT_EQ(vectorRand.state, 505908858u);
}

TEST(Random, BothEndsOfARangeAreReached) {
    bool sawMin = false, sawMax = false;
    Rand rand;
    for (int i = 0; i < 1000000; ++i) {
        const float value = RandomRange(rand, 2, 5);
        ASSERT_TRUE(value >= 2 && value <= 5);
        sawMin |= value == 2;
        sawMax |= value == 5;
    }
    EXPECT_TRUE(sawMin && sawMax);
}

TEST(Random, PointsFillTheirShapesEvenly) {
    const Vector3f extents{1, 2, 4};
    const Vector3f toUnit{1, 0.5f, 0.25f};
    Rand rand;
    Vector3f sum;
    int insideHalfRadius = 0;
    constexpr int kCount = 20000;
    for (int i = 0; i < kCount; ++i) {
        const Vector3f point = Scale(RandomPointInsideEllipsoid(rand, extents), toUnit);
        ASSERT_LE(Magnitude(point), 1.00001f);
        sum += point;
        insideHalfRadius += Magnitude(point) < 0.5f;
        ASSERT_NEAR(Magnitude(Scale(RandomPointBetweenEllipsoid(rand, extents, 1), toUnit)), 1, 1e-5f);
        const float shell = Magnitude(Scale(RandomPointBetweenEllipsoid(rand, extents, 0.125f), toUnit));
        ASSERT_TRUE(shell > 0.49999f && shell < 1.00001f) << shell;
    }
    EXPECT_LT(Magnitude(sum / kCount), 0.02f);
    EXPECT_NEAR(insideHalfRadius / static_cast<float>(kCount), 0.125f, 0.01f);
}

TEST(Noise, IsSmoothMirroredAndRepeats) {
    // Worked out in double precision with the published three-dimensional form.
    EXPECT_FLOAT_EQ(PerlinNoise2(1.5f, 2.25f), 0.34912109375f);
    EXPECT_NEAR(PerlinNoise2(200.3f, 130.7f), 0.14685614f, 2e-5f);
    EXPECT_EQ(PerlinNoise2(3, 7), 0);
    EXPECT_FLOAT_EQ(PerlinNoiseNormalized(3, 7), 0.69f / 1.483f);
    EXPECT_EQ(PerlinNoise2(-1.5f, 2.25f), PerlinNoise2(1.5f, 2.25f));
    EXPECT_EQ(PerlinNoise2(1.5f, 2.25f), PerlinNoise2(257.5f, 258.25f));
    EXPECT_EQ(PerlinNoise2(1e20f, 3.5f), PerlinNoise2(0, 3.5f));

    // No jumps where cells meet, the last and the first included, and no flat noise.
    float greatest = 0;
    float before = PerlinNoise2(253, 0.4f);
    for (float x = 253; x < 258; x += 1.0f / 64) {
        const float value = PerlinNoise2(x, 0.4f);
        EXPECT_LT(std::abs(value - before), 0.05f) << x;
        greatest = std::max(greatest, std::abs(value));
        before = value;
    }
    EXPECT_GT(greatest, 0.1f);
}
