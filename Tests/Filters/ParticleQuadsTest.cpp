#include "Runtime/Filters/Particles/ParticleQuads.h"

#include "Runtime/Filters/Lines/LineStrip.h"
#include "Runtime/Filters/Particles/ParticleRenderer.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/Math/Near.h"

// Seen from the origin along -z, where a particle may be as wide as it is far away.
class ParticleQuads : public EngineTest {
 protected:
    ParticleQuads() {
        m_View.toCamera = Matrix4x4f::identity;
        m_View.cameraForward = {0, 0, -1};
        m_View.sizeLimitPerDistance = 1;
    }

    void Build(const Vector3f& position, const Vector3f& velocity, float size, float energy = 1) {
        m_Particles.Resize(0);
        m_Particles.Add(position, {velocity, size, SecondsToEnergy(energy), {1, 2, 3, 4}});
        BuildParticleQuads(m_Particles, m_View, m_Renderer, 2, m_Vertices);
    }
    void ExpectCorners(const std::array<Vector3f, 4>& corners) {
        for (size_t i = 0; i < 4; ++i)
            EXPECT_TRUE(IsNear(m_Vertices[i].position, corners[i])) << "corner " << i;
    }

    ParticleView m_View;
    ParticleRenderer m_Renderer{kCreateUnregistered};
    Particles m_Particles;
    ParticleVertex m_Vertices[4];
};

TEST_F(ParticleQuads, FaceTheCameraAndNeverFillTheView) {
    Build({1, 0, -10}, {5, 5, 5}, 2);
    ExpectCorners({{{0, 1, -10}, {2, 1, -10}, {2, -1, -10}, {0, -1, -10}}});
    EXPECT_EQ(m_Vertices[0].color, (ColorRGBA32{1, 2, 3, 4}));
    EXPECT_EQ(std::pair(m_Vertices[0].u, m_Vertices[0].v), std::pair(0.0f, 1.0f));
    EXPECT_EQ(std::pair(m_Vertices[2].u, m_Vertices[2].v), std::pair(1.0f, 0.0f));
    Build({0, 0, -1}, {}, 2);
    ExpectCorners({{{-0.5f, 0.5f, -1}, {0.5f, 0.5f, -1}, {0.5f, -0.5f, -1}, {-0.5f, -0.5f, -1}}});
}

TEST_F(ParticleQuads, CanBeHorizontalOrVertical) {
    m_Renderer.renderMode = kHorizontalBillboard;
    Build({0, 0, -10}, {}, 2);
    ExpectCorners({{{-1, 0, -9}, {1, 0, -9}, {1, 0, -11}, {-1, 0, -11}}});
    m_Renderer.renderMode = kVerticalBillboard;
    m_View.cameraForward = {1, 0, 0};
    Build({0, 0, -10}, {}, 2);
    ExpectCorners({{{0, 1, -9}, {0, 1, -11}, {0, -1, -11}, {0, -1, -9}}});
}

TEST_F(ParticleQuads, StretchAlongTheirVelocity) {
    m_Renderer.lengthScale = 2;
    m_Renderer.velocityScale = 0.5f;
    // 2 for its size and a half for each unit of speed.
    m_Renderer.renderMode = kStretch;
    Build({0, 0, -10}, {4, 0, 0}, 1);
    ExpectCorners({{{0, -0.5f, -10}, {-4, -0.5f, -10}, {-4, 0.5f, -10}, {0, 0.5f, -10}}});
    m_Renderer.renderMode = kStretchForward;
    Build({0, 0, -10}, {4, 0, 0}, 1);
    ExpectCorners({{{0, 0.5f, -10}, {4, 0.5f, -10}, {4, -0.5f, -10}, {0, -0.5f, -10}}});
    // The tail lies behind the camera.
    m_Renderer.renderMode = kStretch;
    Build({1, 0, -10}, {0, 0, -20}, 1);
    ExpectCorners({{{1, 0.5f, -10}, {1, 0.5f, 2}, {1, -0.5f, 2}, {1, -0.5f, -10}}});
    m_Renderer.renderMode = kStretchForward;
    // The camera moves with the particle.
    m_Renderer.cameraVelocityScale = 1;
    m_View.cameraVelocity = {4, 0, 0};
    Build({0, 0, -10}, {4, 0, 0}, 1);
    ExpectCorners({{{0, 0.5f, -10}, {0, 0.5f, -10}, {0, -0.5f, -10}, {0, -0.5f, -10}}});
}

TEST_F(ParticleQuads, FollowCurvesOfTwoKeysOrMore) {
    m_Renderer.widthCurve.SetKeys({{0, 5}});
    Build({0, 0, -10}, {}, 2);
    ExpectCorners({{{-1, 1, -10}, {1, 1, -10}, {1, -1, -10}, {-1, -1, -10}}});

    // Half of its life is over.
    m_Renderer.widthCurve.SetKeys({{0, 0, 1, 1}, {1, 1, 1, 1}});
    Build({0, 0, -10}, {}, 2);
    ExpectCorners({{{-0.5f, 0.5f, -10}, {0.5f, 0.5f, -10}, {0.5f, -0.5f, -10}, {-0.5f, -0.5f, -10}}});
    // Clockwise.
    m_Renderer.heightCurve.SetKeys({{0, 2}, {1, 2}});
    m_Renderer.rotationCurve.SetKeys({{0, 90}, {1, 90}});
    Build({0, 0, -10}, {}, 2);
    ExpectCorners({{{2, 0.5f, -10}, {2, -0.5f, -10}, {-2, -0.5f, -10}, {-2, 0.5f, -10}}});

    m_Renderer.rotationCurve = {};
    m_Renderer.renderMode = kHorizontalBillboard;
    Build({0, 0, -10}, {}, 2);
    ExpectCorners({{{-1.25f, 0, -8}, {1.25f, 0, -8}, {1.25f, 0, -12}, {-1.25f, 0, -12}}});
}

TEST_F(ParticleQuads, WalkThroughTheTilesOfTheirTexture) {
    m_Renderer.xTile = m_Renderer.yTile = 2;
    m_Renderer.OnGameObjectActivated();
    const auto getTile = [this](float energy) {
        Build({}, {}, 1, energy);
        return std::pair(m_Vertices[3].u, m_Vertices[3].v);
    };
    EXPECT_EQ(getTile(2), std::pair(0.0f, 0.5f));
    EXPECT_EQ(getTile(1.3f), std::pair(0.5f, 0.5f));
    EXPECT_EQ(getTile(0.8f), std::pair(0.0f, 0.0f));
    EXPECT_EQ(getTile(0.1f), std::pair(0.5f, 0.0f));
    m_Renderer.cycles = 2;
    EXPECT_EQ(getTile(0.95f), std::pair(0.0f, 0.5f));
    m_Renderer.cycles = 0;
    EXPECT_EQ(getTile(0.1f), std::pair(0.0f, 0.5f));

    m_Renderer.xTile = m_Renderer.yTile = INT32_MAX;
    m_Renderer.OnGameObjectActivated();
    EXPECT_LE(m_Renderer.GetUVTiles().size(), 65536u);
    m_Renderer.xTile = m_Renderer.yTile = -1;
    m_Renderer.OnGameObjectActivated();
    EXPECT_TRUE(m_Renderer.GetUVTiles().empty());
}

TEST_F(ParticleQuads, AreSortedFromFarToNear) {
    for (const float z : {-1.0f, -3.0f, NAN, -2.0f, -3.0f})
        m_Particles.Add({0, 0, z}, {{}, static_cast<float>(m_Particles.GetCount()), 1, {}});
    SortParticlesBackToFront(m_Particles, Matrix4x4f::identity);
    const float expected[] = {1, 4, 3, 0, 2};
    for (size_t i = 0; i < 5; ++i) EXPECT_EQ(m_Particles.data[i].size, expected[i]) << i;
    EXPECT_EQ(m_Particles.positions[2].z, -2);
}

TEST(LineStrip, FacesTheCamera) {
    const Vector3f points[] = {{-1, 0, -1}, {0, 0, -1}, {1, 0, -1}};
    const ColorRGBA32 colors[] = {{0, 0, 0, 0}, {200, 255, 0, 0}};
    LineVertex vertices[6];
    BuildLineStrip(points, Matrix4x4f::identity, {2, 4, colors}, vertices);
    EXPECT_TRUE(IsNear(vertices[0].position, {-1, -1, -1}));
    EXPECT_TRUE(IsNear(vertices[1].position, {-1, 1, -1}));
    EXPECT_TRUE(IsNear(vertices[2].position, {0, -1.5f, -1}));
    EXPECT_TRUE(IsNear(vertices[5].position, {1, 2, -1}));
    EXPECT_EQ(vertices[0].color, colors[0]);
    // It comes close to the last colour.
    EXPECT_EQ(vertices[2].color, (ColorRGBA32{99, 126, 0, 0}));
    EXPECT_EQ(vertices[4].color, (ColorRGBA32{199, 254, 0, 0}));
    EXPECT_EQ(std::pair(vertices[2].u, vertices[2].v), std::pair(0.5f, 1.0f));
    EXPECT_EQ(std::pair(vertices[5].u, vertices[5].v), std::pair(1.0f, 0.0f));

    const Vector3f endOn[] = {{0, 0, -1}, {0, 0, -2}};
    BuildLineStrip(endOn, Matrix4x4f::identity, {2, 2, colors}, vertices);
    EXPECT_EQ(vertices[0].position, endOn[0]);
    EXPECT_EQ(vertices[3].position, endOn[1]);
}

// More points than there are steps between two colours.
TEST(LineStrip, MayBeLong) {
    const std::vector<Vector3f> points(32767);
    const std::array<ColorRGBA32, 5> colors{};
    std::vector<LineVertex> vertices(points.size() * 2);
    BuildLineStrip(points, Matrix4x4f::identity, {1, 1, colors}, vertices.data());
    EXPECT_NEAR(vertices.back().u, 1, 0.01f);
}
