#include "Runtime/Math/Color.h"
#include "Runtime/Math/FloatConversion.h"
#include "Tests/Math/Near.h"

TEST(Vector, GuardsAgainstVectorsWithoutDirection) {
    EXPECT_EQ(NormalizeVector3fSafe({0.00001f, 0, 0}), Vector3f::zero);
    EXPECT_EQ(NormalizeVector3fSafe({0, 0.00002f, 0}), Vector3f::yAxis);
    EXPECT_EQ(NormalizeVector3fSafe({0, 0, -5}), -Vector3f::zAxis);
}

TEST(Vector, OrthoNormalizeGivesABasisForAnyInput) {
    const struct {
        Vector3f a, b, c;
    } cases[] = {
        {{2, 0, 0}, {1, 1, 0}, {1, 1, 1}},  {{0, 0, 0}, {0, 3, 0}, {0, 0, 1}},
        {{0, 0, 5}, {0, 0, -2}, {0, 0, 1}}, {{1, 2, 3}, {2, 4, 6}, {-1, -2, -3}},
        {{0, 0, 0}, {0, 0, 0}, {0, 0, 0}},
    };
    for (const auto& given : cases) {
        SCOPED_TRACE(testing::Message() << given.a.x << ' ' << given.a.y << ' ' << given.a.z);
        auto [a, b, c] = given;
        OrthoNormalize(a, b, c);
        Matrix3x3f frame, product;
        frame.SetBasis(a, b, c);
        product.SetBasisTransposed(a, b, c);
        product.MultiplyAssign(frame);
        EXPECT_TRUE(IsNear(product, Matrix3x3f::identity));
        EXPECT_TRUE(IsNear(a, SqrMagnitude(given.a) == 0 ? Vector3f::xAxis : NormalizeVector3f(given.a)));

        Vector3f a2 = given.a, b2 = given.b;
        OrthoNormalize(a2, b2);
        EXPECT_EQ(a2, a);
        EXPECT_EQ(b2, b);
    }
}

TEST(Vector, StepsTowardsATargetAndNotPastIt) {
    const Vector3f from{1, 0, 0}, to{4, 4, 0};
    EXPECT_TRUE(IsNear(MoveTowards(from, to, 2.5f), {2.5f, 2, 0}));
    EXPECT_EQ(MoveTowards(from, to, 5.1f), to);
    EXPECT_TRUE(IsNear(MoveTowards(from, to, -2.5f), {-0.5f, -2, 0}));
    EXPECT_EQ(MoveTowards(from, from, 0), from);

    EXPECT_EQ(ClampedMove(1, 5, 2), 3);
    EXPECT_EQ(ClampedMove(5, 1, 2), 3);
    EXPECT_EQ(ClampedMove(1, 5, 9), 5);
    EXPECT_EQ(ClampedMove(5, 1, 9), 1);
}

TEST(Vector, RotateTowardsStepsDirectionAndLengthSeparately) {
    const float h = std::sqrt(0.5f);
    const struct {
        const char* what;
        Vector3f current, target;
        float maxRadians, maxLength;
        Vector3f expected;
    } cases[] = {
        {"half way to a longer one", {1, 0, 0}, {0, 3, 0}, kPI / 4, 1, {2 * h, 2 * h, 0}},
        {"never beyond it", {1, 0, 0}, {0, 3, 0}, 9, 9, {0, 3, 0}},
        {"opposite, about the axis at right angles", {1, 0, 0}, {-1, 0, 0}, kPI / 2, 0, {0, 0, -1}},
        {"opposite, never beyond it", {1, 0, 0}, {-1, 0, 0}, 4, 0, {-1, 0, 0}},
        {"same direction: only the length", {1, 0, 0}, {5, 0, 0}, 1, 1, {2, 0, 0}},
        {"from nowhere: straight on", {0, 0, 0}, {0, 4, 0}, 1, 1, {0, 1, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        EXPECT_TRUE(IsNear(RotateTowards(c.current, c.target, c.maxRadians, c.maxLength), c.expected));
    }
}

TEST(Vector, SlerpFollowsTheGreatCircle) {
    const float h = std::sqrt(0.5f);
    const struct {
        Vector3f a, b;
        float t;
        Vector3f expected;
    } cases[] = {
        {{1, 0, 0}, {0, 3, 0}, 0.5f, {2 * h, 2 * h, 0}}, {{1, 0, 0}, {0, 1, 0}, 2, {-1, 0, 0}},
        {{1, 0, 0}, {3, 0, 0}, 0.5f, {2, 0, 0}},         {{0, 0, 0}, {2, 0, 0}, 0.5f, {1, 0, 0}},
        {{0, 0, 2}, {0, 0, -2}, 1, {0, 0, -2}},
    };
    for (const auto& c : cases) EXPECT_TRUE(IsNear(Vector3f::Slerp(c.a, c.b, c.t), c.expected));

    // Between opposite directions all arcs are equally short.
    const Vector3f middle = Vector3f::Slerp({0, 0, 2}, {0, 0, -2}, 0.5f);
    EXPECT_NEAR(Magnitude(middle), 2, 1e-5f);
    EXPECT_NEAR(middle.z, 0, 1e-5f);
}

TEST(FloatConversion, FloorsNegativeNumbersDownwards) {
    const std::pair<float, int32_t> cases[] = {{2.5f, 2},
                                               {-2.5f, -3},
                                               {-0.5f, -1},
                                               {-0.0f, 0},
                                               {3.0f, 3},
                                               {-3.0f, -3},
                                               {2147483520.0f, 2147483520},
                                               {-2147483520.0f, -2147483520},
                                               {1e-30f, 0},
                                               {-1e-30f, -1}};
    for (const auto& [f, expected] : cases) EXPECT_EQ(FloorfToInt(f), expected) << f;
}

TEST(Color, BytesAreRoundedAndClamped) {
    const std::pair<float, int> cases[] = {{-0.5f, 0},    {0.5f, 128}, {1.2f, 255},
                                           {0.998f, 254}, {1, 255},    {NAN, 0}};
    for (const auto& [f, expected] : cases) EXPECT_EQ(FloatToColorByte(f), expected) << f;

    const ColorRGBAf color = ColorRGBAf::FromColorRGBA32({255, 0, 128, 255});
    EXPECT_NEAR(color.b, 0.50196f, 1e-5f);
    EXPECT_EQ(ColorRGBA32::FromColorRGBAf(color), (ColorRGBA32{255, 0, 128, 255}));

    EXPECT_EQ(ColorRGBA32::Lerp({0, 255, 10, 7}, {255, 0, 11, 7}, 128), (ColorRGBA32{127, 127, 10, 7}));
}
