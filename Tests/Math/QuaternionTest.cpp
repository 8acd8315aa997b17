#include "Runtime/Math/FloatConversion.h"
#include "Tests/Math/Near.h"

namespace {

const Quaternionf kQuarterAboutZ = QuaternionFromAxisAngle(Vector3f::zAxis, kPI / 2);

Quaternionf AboutZ(float radians) {
    return QuaternionFromAxisAngle(Vector3f::zAxis, radians);
}

}  // namespace

TEST(Quaternion, ProductRotatesByTheRightHandOneFirst) {
    EXPECT_TRUE(IsNear(QuaternionRotateVector(kQuarterAboutZ, Vector3f::xAxis), Vector3f::yAxis));

    const Quaternionf quarterAboutX = QuaternionFromAxisAngle(Vector3f::xAxis, kPI / 2);
    const Quaternionf both = quarterAboutX * kQuarterAboutZ;
    EXPECT_TRUE(IsNear(QuaternionRotateVector(both, Vector3f::xAxis), Vector3f::zAxis));
    EXPECT_TRUE(IsNear(both * QuaternionInverse(both), Quaternionf::identity));
}

TEST(Quaternion, NormalizingZeroGivesTheIdentity) {
    EXPECT_EQ(QuaternionNormalize({0, 0, 0, 0.000005f}), Quaternionf::identity);
    EXPECT_EQ(QuaternionNormalize({0.1f, 3.4e38f, 0, 1}), Quaternionf::identity);
    EXPECT_EQ(QuaternionNormalize({0, 0, 0, 2}), Quaternionf::identity);
    EXPECT_EQ(QuaternionNormalize({0, -3, 0, 0}), (Quaternionf{0, -1, 0, 0}));
}

TEST(Quaternion, InterpolatesAlongTheShorterArc) {
    const Quaternionf q = AboutZ(0.7f);
    for (const float t : {0.0f, 0.3f, 1.0f}) {
        EXPECT_TRUE(IsNear(Quaternionf::Slerp(q, -q, t), q)) << t;
        EXPECT_TRUE(IsNear(QuaternionLerp(q, -q, t), q)) << t;
        EXPECT_TRUE(IsNear(Quaternionf::Slerp(AboutZ(0), AboutZ(2), t), AboutZ(2 * t))) << t;
        EXPECT_TRUE(IsNear(Quaternionf::Slerp(AboutZ(0), -AboutZ(2), t), AboutZ(2 * t))) << t;
    }
}

TEST(Quaternion, SlerpFallsBackToLerpForSmallAngles) {
    // Away from the middle, lerp and slerp differ slightly but measurably.
    const auto atCosine = [](float cosine) {
        return Quaternionf{0, 0, std::sqrt(1 - cosine * cosine), cosine};
    };
    const Quaternionf& a = Quaternionf::identity;
    EXPECT_EQ(Quaternionf::Slerp(a, atCosine(0.95f), 0.2f), QuaternionLerp(a, atCosine(0.95f), 0.2f));
    EXPECT_FALSE(IsNear(Quaternionf::Slerp(a, atCosine(0.9499f), 0.2f),
                        QuaternionLerp(a, atCosine(0.9499f), 0.2f), 1e-4f));
}

TEST(Quaternion, AxisAndAngleRoundTrip) {
    const struct {
        Quaternionf q;
        Vector3f axis;
        float angle;
    } cases[] = {
        {AxisAngleToQuaternionSafe({0, 8, 0}, 1.5f), {0, 1, 0}, 1.5f},
        {AxisAngleToQuaternionSafe({0, 0, 0}, 1.5f), {1, 0, 0}, 0},
        {Quaternionf::identity, {1, 0, 0}, 0},
        // A unit quaternion with a rounding error, and the negated identity.
        {{0, 0, 0, 1.0000002f}, {1, 0, 0}, 0},
        {{0, 0, 0, -1}, {1, 0, 0}, 2 * kPI},
    };
    for (const auto& c : cases) {
        Vector3f axis;
        float angle;
        QuaternionToAxisAngle(c.q, axis, angle);
        EXPECT_TRUE(IsNear(axis, c.axis));
        EXPECT_NEAR(angle, c.angle, 1e-5f);
    }
}

TEST(Quaternion, MatrixRoundTrips) {
    // Rotations of more than 120 degrees about each axis have a small w; each takes a different branch.
    for (const Vector3f& axis :
         {Vector3f::xAxis, Vector3f::yAxis, Vector3f::zAxis, Vector3f{0.6f, 0, 0.8f}}) {
        for (const float angle : {0.0f, 0.4f, 2.5f, kPI, -3.0f}) {
            const Quaternionf q = QuaternionFromAxisAngle(axis, angle);
            Matrix3x3f m;
            QuaternionToMatrix3x3(q, m);
            Matrix3x3f expected;
            expected.SetAxisAngle(axis, angle);
            EXPECT_TRUE(IsNear(m, expected));
            Quaternionf back;
            MatrixToQuaternion(m, back);
            EXPECT_NEAR(std::abs(Dot(q, back)), 1, 1e-5f) << axis.x << axis.y << axis.z << ' ' << angle;
        }
    }
}

TEST(Quaternion, EulerAnglesRoundTripAsPositiveOnes) {
    const struct {
        Vector3f given, expected;
    } cases[] = {
        {{0.3f, 1.2f, 2.0f}, {0.3f, 1.2f, 2.0f}},
        {{-0.0002f, 0, 0}, {2 * kPI - 0.0002f, 0, 0}},
        {{-0.00005f, 0, 0}, {-0.00005f, 0, 0}},
        {{0, -1, 0}, {0, 2 * kPI - 1, 0}},
        // In gimbal lock, the rotations about Y and Z coincide.
        {{kPI / 2, 1, 0.25f}, {kPI / 2, 0.75f, 0}},
        {{-kPI / 2, 1, 0.25f}, {1.5f * kPI, 1.25f, 0}},
        {{1.6f, 1, 0}, {kPI / 2, 1, 0}},
    };
    for (const auto& c : cases)
        EXPECT_TRUE(IsNear(QuaternionToEuler(EulerToQuaternion(c.given)), c.expected, 2e-6f));

    // A view that scripts turn by its angles neither sticks nor creeps when it looks almost straight up.
    for (const float x : {1.52f, 1.55f, 1.569f, -1.569f}) {
        const Vector3f angles = QuaternionToEuler(EulerToQuaternion({x, 1, 0}));
        EXPECT_NEAR(angles.x, x > 0 ? x : x + 2 * kPI, 1e-6f);
        EXPECT_NEAR(angles.y, 1, 3e-4f) << "at " << x;
    }

    // What lies flat keeps its heading when a bump tilts it a little.
    for (const float x : {kPI / 2, -kPI / 2}) {
        const Quaternionf tilt = EulerToQuaternion({0.005f, 0, 0.003f});
        EXPECT_NEAR(QuaternionToEuler(tilt * EulerToQuaternion({x, 1, 0})).y, 1, 1e-4f) << "at " << x;
    }

    // The rotation about Z comes first, then X, then Y.
    const Quaternionf q = EulerToQuaternion({kPI / 2, 0, kPI / 2});
    EXPECT_TRUE(IsNear(QuaternionRotateVector(q, Vector3f::xAxis), Vector3f::zAxis));
}

TEST(Quaternion, MatrixToEulerDetectsGimbalLock) {
    Matrix3x3f m = Matrix3x3f::identity;
    Vector3f euler;
    EXPECT_TRUE(MatrixToEuler(m, euler));
    m.SetAxisAngle(Vector3f::xAxis, kPI / 2);
    EXPECT_FALSE(MatrixToEuler(m, euler));
    EXPECT_TRUE(IsNear(euler, {kPI / 2, 0, 0}));
}

TEST(Quaternion, LooksAlongForwardWithUpAbove) {
    Quaternionf q;
    ASSERT_TRUE(LookRotationToQuaternion({0, 0, 1}, {0, 1, 0}, q));
    EXPECT_TRUE(IsNear(q, Quaternionf::identity));
    ASSERT_TRUE(LookRotationToQuaternion({-5, 0, 0}, {1, 2, 0}, q));
    EXPECT_TRUE(IsNear(QuaternionRotateVector(q, Vector3f::zAxis), {-1, 0, 0}));
    EXPECT_TRUE(IsNear(QuaternionRotateVector(q, Vector3f::yAxis), {0, 1, 0}));

    const Quaternionf before = q;
    EXPECT_FALSE(LookRotationToQuaternion({0, 2, 0}, {0, 1, 0}, q));
    EXPECT_FALSE(LookRotationToQuaternion({0, 0, 0}, {0, 1, 0}, q));
    EXPECT_EQ(q, before);
}

TEST(Quaternion, FromToRotationTakesOneDirectionOntoTheOther) {
    const Vector3f directions[] = {{1, 0, 0}, {-2, 0, 0},   {0, 1, 0},     {0, 0, -3},
                                   {1, 2, 3}, {-1, -2, -3}, {1, 0.001f, 0}};
    for (const Vector3f& from : directions) {
        for (const Vector3f& to : directions) {
            const Quaternionf q = QuaternionFromToRotationSafe(from, to);
            EXPECT_TRUE(
                IsNear(QuaternionRotateVector(q, NormalizeVector3f(from)), NormalizeVector3f(to), 2e-3f));
            EXPECT_NEAR(Dot(q, q), 1, 1e-5f);
        }
    }
    EXPECT_EQ(QuaternionFromToRotationSafe({0, 0, 0}, {1, 0, 0}), Quaternionf::identity);
}
