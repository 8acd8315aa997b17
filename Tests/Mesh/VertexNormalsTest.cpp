#include "Runtime/Mesh/VertexNormals.h"

#include "Tests/Math/Near.h"

TEST(VertexNormals, AreWeightedByArea) {
    const Vector3f vertices[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 3}, {9, 9, 9}};
    const uint32_t triangles[] = {0, 1, 2, 0, 2, 3, 1, 1, 4};
    Tangent tangents[5];
    CalculateNormals(vertices, triangles, 5, 3, tangents);
    EXPECT_TRUE(IsNear(tangents[0].normal, NormalizeVector3f({3, 0, 1})));
    EXPECT_TRUE(IsNear(tangents[1].normal, {0, 0, 1}));
    EXPECT_TRUE(IsNear(tangents[3].normal, {1, 0, 0}));
    EXPECT_EQ(tangents[4].normal, Vector3f::zero);  // its only triangle is a line
    EXPECT_EQ(tangents[0].tangent, Vector3f::zero);
    EXPECT_EQ(tangents[0].handedness, 0);
}
