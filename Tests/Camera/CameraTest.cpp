#include "Runtime/Camera/Camera.h"

#include "Runtime/BaseClasses/BitField.h"
#include "Tests/Camera/SceneFixture.h"
#include "Tests/Math/Near.h"

static const TestMessageHandlers s_Handlers(&Camera::InitializeClass);

class CameraTest : public SceneTest {};

TEST_F(CameraTest, RectIsAPartOfTheScreen) {
    Camera& camera = Make<Camera>();
    EXPECT_EQ(camera.GetPixelRect(), (Rectf{0, 0, 480, 320}));
    EXPECT_FLOAT_EQ(camera.GetAspect(), 1.5f);

    camera.SetNormalizedViewportRect({-0.5f, 0, 1, 1});
    EXPECT_EQ(camera.GetNormalizedViewportRect(), (Rectf{0, 0, 0.5f, 1}));
    EXPECT_EQ(camera.GetPixelRect(), (Rectf{0, 0, 240, 320}));
    EXPECT_FLOAT_EQ(camera.GetAspect(), 0.75f);

    camera.SetPixelRect({120, 80, 240, 160});
    EXPECT_EQ(camera.GetNormalizedViewportRect(), (Rectf{0.25f, 0.25f, 0.5f, 0.5f}));
    camera.SetAspect(2);
    GetRenderManager().SetWindowRects({0, 0, 320, 480});
    EXPECT_EQ(camera.GetPixelRect(), (Rectf{80, 120, 160, 240}));
    EXPECT_FLOAT_EQ(camera.GetAspect(), 2) << "a script has set it";
    camera.ResetAspect();
    EXPECT_FLOAT_EQ(camera.GetAspect(), 2.0f / 3);
}

TEST_F(CameraTest, PointsGoFromWorldToScreenAndBack) {
    Camera& camera = Make<Camera>({1, 2, 3});
    // Along +x, with the world's -z to the right.
    FindSibling<Transform>(camera)->SetRotation(QuaternionFromAxisAngle(Vector3f::yAxis, kPI / 2));
    FindSibling<Transform>(camera)->SetLocalScale({3, 3, 3});
    camera.SetNormalizedViewportRect({0.5f, 0, 0.5f, 1});
    for (const bool orthographic : {false, true}) {
        SCOPED_TRACE(orthographic ? "orthographic" : "perspective");
        camera.SetOrthographic(orthographic);
        camera.SetOrthographicSize(10);
        EXPECT_TRUE(IsNear(camera.WorldToScreenPoint({11, 2, 3}), {360, 160, 10}, 0.01f));
        EXPECT_GT(camera.WorldToScreenPoint({11, 2, 2}).x, 360);
        EXPECT_GT(camera.WorldToScreenPoint({11, 3, 3}).y, 160);
        EXPECT_LT(camera.WorldToScreenPoint({-9, 2, 3}).z, 0) << "behind the camera";

        const Vector3f point = {300, 250, 10};
        const Vector3f world = camera.ScreenToWorldPoint(point);
        EXPECT_NEAR(world.x, 11, 0.001f);
        EXPECT_TRUE(IsNear(camera.WorldToScreenPoint(world), point, 0.01f));
        const Ray ray = camera.ScreenPointToRay(point);
        EXPECT_TRUE(
            IsNear(ray.origin + ray.direction * ((11 - ray.origin.x) / ray.direction.x), world, 0.001f));
        EXPECT_TRUE(IsNear(camera.WorldToViewportPoint(world), {0.25f, 250.0f / 320, 10}, 0.001f));
    }
    EXPECT_NEAR(camera.GetFarPlaneWorldWidth(), 2 * 10 * 0.75f, 0.01f);
}

TEST_F(CameraTest, RaysAreExactFarFromTheOriginWithANearPlaneClose) {
    Camera& camera = Make<Camera>({5000, 0, 5000});
    camera.SetNear(0.01f);
    const Vector3f direction = NormalizeVector3f({0.2f, 0.1f, 1});
    const Vector3f pixel = camera.WorldToScreenPoint(camera.GetPosition() + direction * 100);
    EXPECT_LT(Magnitude(camera.ScreenPointToRay(pixel).direction - direction), 0.0005f);
}

TEST_F(CameraTest, CustomMatricesStayUntilReset) {
    Camera& camera = Make<Camera>();
    const Matrix4x4f automatic = camera.GetWorldToClipMatrix();
    Matrix4x4f view;
    view.SetTranslate({1, 2, 3});
    camera.SetWorldToCameraMatrix(view);
    camera.SetProjectionMatrix(Matrix4x4f::identity);
    FindSibling<Transform>(camera)->SetPosition({7, 7, 7});
    camera.SetFieldOfView(20);
    EXPECT_EQ(camera.GetWorldToClipMatrix(), view);

    FindSibling<Transform>(camera)->SetPosition(Vector3f::zero);
    camera.SetFieldOfView(60);
    camera.ResetWorldToCameraMatrix();
    camera.ResetProjectionMatrix();
    EXPECT_EQ(camera.GetWorldToClipMatrix(), automatic);
}

TEST_F(CameraTest, LayersMayEndBeforeTheFarPlane) {
    Camera& camera = Make<Camera>();
    std::array<float, kLayerCount> distances{};
    distances[3] = 50;
    camera.SetLayerCullDistances(distances);
    EXPECT_EQ(camera.GetLayerFarPlaneOffsets()[3], -950);
    EXPECT_EQ(camera.GetLayerFarPlaneOffsets()[4], 0);
}

TEST_F(CameraTest, CamerasAreSortedByDepthThenByInsertion) {
    const auto makeAt = [this](float depth) -> Camera* {
        return &Make<Camera>(Vector3f::zero, [depth](Camera& camera) { camera.SetDepth(depth); });
    };
    using Cameras = std::vector<Camera*>;
    Camera* const first = makeAt(0);
    Camera* const second = makeAt(0);
    Camera* const behind = makeAt(-1);
    EXPECT_EQ(GetRenderManager().GetScreenCameras(), (Cameras{behind, first, second}));

    first->SetDepth(1);
    EXPECT_EQ(GetRenderManager().GetScreenCameras(), (Cameras{behind, second, first}));
    GetRenderManager().SetCurrentCamera(second);
    second->SetEnabled(false);
    EXPECT_EQ(GetRenderManager().GetScreenCameras(), (Cameras{behind, first}));
    EXPECT_EQ(GetRenderManager().GetCurrentCamera(), behind);
    second->SetEnabled(true);
    EXPECT_EQ(GetRenderManager().GetScreenCameras(), (Cameras{behind, second, first}));
}

TEST_F(CameraTest, LegacyClearFlagsAreUpgraded) {
    static constexpr struct {
        uint32_t stored, understood;
    } kCases[] = {{1, 1}, {3, 3}, {4, 4}, {256, 3}, {16384, 2}, {16640, 2}, {0, 4}, {77, 1}};
    Camera& camera = Make<Camera>();
    for (const auto& [stored, understood] : kCases) {
        camera.SetClearFlags(static_cast<CameraClearFlags>(stored));
        camera.OnDataReady(kDataReadyFromFile);
        EXPECT_EQ(camera.GetClearFlags(), understood) << stored;
    }
}
