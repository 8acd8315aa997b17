#include "Tests/Math/Near.h"

namespace {

const Quaternionf kRotation = EulerToQuaternion({0.3f, 1.2f, 2.0f});

Matrix4x4f Perspective() {
    Matrix4x4f m;
    m.SetPerspective(60, 1.5f, 0.3f, 1000);
    return m;
}

Matrix4x4f Placed() {
    Matrix4x4f m;
    m.SetTRS({1, -2, 3}, kRotation, {2, 0.5f, -3});
    return m;
}

}  // namespace

TEST(Matrix, TransformsPointsByScaleThenRotationThenTranslation) {
    const Vector3f p{0.5f, 4, -1};
    const Vector3f expected = QuaternionRotateVector(kRotation, {1, 2, 3}) + Vector3f{1, -2, 3};
    EXPECT_TRUE(IsNear(Placed().MultiplyPoint3(p), expected));

    Matrix4x4f steps;
    steps.SetTranslate({1, -2, 3});
    Matrix4x4f rotation, scale;
    QuaternionToMatrix4x4(kRotation, rotation);
    scale.SetScale({2, 0.5f, -3});
    steps.MultiplyAssign(rotation);
    steps.MultiplyAssign(scale);
    EXPECT_TRUE(IsNear(steps, Placed()));

    Vector3f points[] = {p, {1, 1, 1}, {}};
    TransformPoints3x4(Placed(), points, points, 2);
    EXPECT_TRUE(IsNear(points[0], expected));
    EXPECT_EQ(points[2], Vector3f::zero);
    Vector3f direction;
    TransformPoints3x3(Placed(), &p, &direction, 1);
    EXPECT_TRUE(IsNear(direction, expected - Vector3f{1, -2, 3}));
}

TEST(Matrix, ProductsAgree) {
    const Matrix4x4f matrices[] = {Perspective(), Placed(), Matrix4x4f::identity, Perspective() * Placed()};
    for (const Matrix4x4f& a : matrices) {
        for (const Matrix4x4f& b : matrices) {
            Matrix4x4f assigned = a;
            assigned.MultiplyAssign(b);
            EXPECT_EQ(assigned, a * b);
            for (int row = 0; row < 4; ++row) {
                for (int column = 0; column < 4; ++column) {
                    double sum = 0;
                    for (int k = 0; k < 4; ++k) sum += static_cast<double>(a.Get(row, k)) * b.Get(k, column);
                    EXPECT_NEAR(assigned.Get(row, column), sum, 1e-5 * (1 + std::abs(sum)));
                }
            }
        }
    }
    Matrix4x4f affine = Placed();
    MultiplyMatrices3x4(Placed(), affine, affine);
    EXPECT_TRUE(IsNear(affine, Placed() * Placed()));

    Matrix4x4f moved = Perspective(), translation;
    moved.Translate({3, 4, 5});
    translation.SetTranslate({3, 4, 5});
    EXPECT_TRUE(IsNear(moved, Perspective() * translation));
}

TEST(Matrix, ProjectsTheViewOntoTheClipCube) {
    const Matrix4x4f perspective = Perspective();
    EXPECT_NEAR(perspective.Get(1, 1), 1.7320508f, 1e-6f);
    EXPECT_NEAR(perspective.Get(0, 0), 1.1547005f, 1e-6f);
    EXPECT_EQ(perspective.Get(3, 2), -1);
    EXPECT_EQ(perspective.Get(3, 3), 0);

    Vector3f out;
    ASSERT_TRUE(perspective.ProjectPoint({0, 0, -0.3f}, out));
    EXPECT_TRUE(IsNear(out, {0, 0, -1}));
    ASSERT_TRUE(perspective.ProjectPoint({0, 0, -1000}, out));
    EXPECT_TRUE(IsNear(out, {0, 0, 1}));
    EXPECT_FALSE(perspective.ProjectPoint({1, 1, 0.0000001f}, out));
    EXPECT_EQ(out, Vector3f::zero);

    Matrix4x4f ortho;
    ortho.SetOrtho(0, 480, 320, 0, -1, 100);
    EXPECT_TRUE(IsNear(ortho.MultiplyPoint3({0, 0, 1}), {-1, 1, -1}));
    EXPECT_TRUE(IsNear(ortho.MultiplyPoint3({480, 320, -100}), {1, -1, 1}));
}

TEST(Matrix, InverseUndoesTheMatrix) {
    const Matrix4x4f permutation{{0, 0, 1, 0, 1, 0, 0, 0, 0, 0, 0, 1, 0, 1, 0, 0}};
    Matrix4x4f transposed = permutation;
    transposed.Transpose();
    Matrix4x4f inverse;
    ASSERT_TRUE(InvertMatrix4x4(permutation, inverse));
    EXPECT_EQ(inverse, transposed);

    for (const Matrix4x4f& m : {Perspective(), Placed(), Perspective() * Placed()}) {
        inverse = m;
        ASSERT_TRUE(InvertMatrix4x4(inverse, inverse));
        EXPECT_TRUE((m * inverse).IsIdentity(1e-3f));
    }
    inverse = Placed();
    ASSERT_TRUE(InvertMatrix4x4Affine(inverse, inverse));
    EXPECT_TRUE((Placed() * inverse).IsIdentity(1e-5f));

    Matrix4x4f there, back;
    there.SetTR({1, 2, 3}, kRotation);
    back.SetTRInverse({1, 2, 3}, kRotation);
    EXPECT_TRUE((back * there).IsIdentity(1e-5f));
}

TEST(Matrix, SingularMatricesHaveNoInverse) {
    Matrix4x4f singular = Placed();
    for (int row = 0; row < 4; ++row) singular.Get(row, 0) = 0;
    Matrix4x4f inverse = Matrix4x4f::identity;
    EXPECT_FALSE(InvertMatrix4x4(singular, inverse));
    EXPECT_EQ(inverse, Matrix4x4f{});
    inverse = Matrix4x4f::identity;
    EXPECT_FALSE(InvertMatrix4x4Affine(singular, inverse));
    EXPECT_EQ(inverse, Matrix4x4f{});

    Matrix4x4f scale;
    scale.SetScale({0.00001f, 0.00001f, 0.00001f});
    EXPECT_FALSE(InvertMatrix4x4Affine(scale, inverse));
    EXPECT_TRUE(InvertMatrix4x4(scale, inverse));
    scale.SetScale({0.001f, 0.001f, 0.001f});
    ASSERT_TRUE(InvertMatrix4x4Affine(scale, inverse));
    EXPECT_NEAR(inverse.Get(1, 1), 1000, 0.01f);
    EXPECT_EQ(inverse.Get(3, 3), 1);

    Matrix3x3f flat;
    flat.SetScale({1, 0, 1});
    EXPECT_FALSE(flat.InvertTranspose());
    EXPECT_EQ(flat, Matrix3x3f{});
}

TEST(Matrix, NormalsStayPerpendicularToTheirSurface) {
    Matrix3x3f m = Matrix3x3f::FromMatrix4x4(Placed());
    const Vector3f normal{1, 1, 0}, along{1, -1, 0};
    const Vector3f movedAlong = m.MultiplyVector3(along);
    ASSERT_TRUE(m.InvertTranspose());
    EXPECT_NEAR(Dot(m.MultiplyVector3(normal), movedAlong), 0, 1e-5f);
}

TEST(Matrix, FromToRotationOfOppositeVectorsIsAHalfTurn) {
    Matrix3x3f m, halfTurn;
    m.SetFromToRotation({1, 0, 0}, {-1, 0, 0});
    halfTurn.SetScale({-1, 1, -1});
    EXPECT_EQ(m, halfTurn);

    const float sine = 0.001f;
    m.SetFromToRotation({1, 0, 0}, {0.9999995f, sine, 0});
    EXPECT_EQ(m, Matrix3x3f::identity);
}

TEST(Matrix, IdentityIsDetectedWithinATolerance) {
    Matrix4x4f m = Matrix4x4f::identity;
    m.Get(2, 3) = 0.00001f;
    EXPECT_FALSE(m.IsIdentity(0.00001f));
    EXPECT_TRUE(m.IsIdentity(0.00002f));
}
