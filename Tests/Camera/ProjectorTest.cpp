#include "Runtime/Camera/Projector.h"

#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/Camera/ViewSettings.h"
#include "Runtime/Serialize/MemoryCacher.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TransferFunctions/SafeBinaryRead.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Tests/Camera/DrawingFixture.h"

constexpr uint32_t kIgnoredLayer = 8, kHiddenLayer = 9, kShortLayer = 10;

// A camera and a projector at the origin. Both look along +z; the projector reaches 10 units far and 2 to
// each side.
class ProjectorTest : public DrawnRendererTest {
 protected:
    void SetUp() override {
        DrawnRendererTest::SetUp();
        MakeManager<BuildSettings>(kBuildSettingsSlot);
        m_Camera = &Make<Camera>();
        m_Camera->SetCullingMask(~(1u << kHiddenLayer));
        m_Camera->SetOrthographic(true);
        m_Camera->SetOrthographicSize(5);
        GetRenderManager().SetCurrentCamera(m_Camera);
        m_Material = MakeMaterial("");
        m_Projector = &Make<Projector>();
        m_Projector->SetNear(2);
        m_Projector->SetFar(10);
        m_Projector->SetOrthographic(true);
        m_Projector->SetOrthographicSize(2);
        m_Projector->SetIgnoreLayers(1u << kIgnoredLayer);
        m_Projector->SetMaterial(m_Material);
    }

    // Returns the draws that the projector makes.
    Journal Cast() {
        Renderer::ProcessPendingUpdates();
        TestRenderer::journal.clear();
        m_Projector->Render(2501, nullptr, "");
        Journal journal = TakeJournal();
        std::erase_if(journal, [](const std::string& line) { return line.find("appears") != line.npos; });
        return journal;
    }

    Camera* m_Camera;
    Projector* m_Projector;
    Material* m_Material;
};

TEST_F(ProjectorTest, ProjectsOnlyOnWhatTheCameraSees) {
    std::array<float, kLayerCount> layerDistances{};
    layerDistances[kShortLayer] = 5;
    m_Camera->SetLayerCullDistances(layerDistances);
    const struct {
        const char* label;
        Vector3f position;
        uint32_t layer;
        bool isReached;
    } cases[] = {
        {"before both", {0, 0, 4}, 0, true},
        {"beside the projector's view", {4, 0, 4}, 0, false},
        {"nearer than it begins", {0, 0, 0.5f}, 0, false},
        {"behind its end", {0, 0, 12}, 0, false},
        {"on an ignored layer", {0, 0, 4}, kIgnoredLayer, false},
        {"on a layer that the camera does not draw", {0, 0, 4}, kHiddenLayer, false},
        {"near enough for its layer", {0, 0, 5}, kShortLayer, true},
        {"too far for its layer", {0, 0, 8}, kShortLayer, false},
    };
    TestRenderer& receiver = MakeDrawn("drawn ", 0, {MakeMaterial("")});
    for (const auto& c : cases) {
        FindSibling<Transform>(receiver)->SetPosition(c.position);
        receiver.GetGameObject()->SetLayer(c.layer);
        EXPECT_EQ(Cast(), c.isReached ? Journal{"drawn 0"} : Journal{}) << c.label;
    }

    receiver.GetGameObject()->SetLayer(0);
    FindSibling<Transform>(receiver)->SetPosition({0, 0, 4});
    FindSibling<Transform>(*m_Camera)->SetPosition({0, 20, 0});
    EXPECT_EQ(Cast(), Journal{}) << "beside the camera's view";
}

TEST_F(ProjectorTest, DrawsEveryPassOnEveryReceiver) {
    m_Projector->SetMaterial(MakeMaterial("", "Pass { } Pass { Blend One One }"));
    Material* stone = MakeMaterial("");
    MakeDrawn("a", 4, {stone, MakeMaterial("\"IgnoreProjector\" = \"True\""), stone});
    EXPECT_EQ(Cast(), (Journal{"a0", "a2", "a0", "a2"}));
}

TEST_F(ProjectorTest, SetsTheProjectionMatricesPerReceiver) {
    TestRenderer& receiver = MakeDrawn("a", 6, {MakeMaterial("")});
    const Transform& transform = *FindSibling<Transform>(receiver);
    // The same edge 10 units away.
    m_Projector->SetFieldOfView(2 * std::atan(0.2f) * 180 / kPI);
    m_Projector->SetAspectRatio(0.5f);
    for (const bool isOrthographic : {true, false}) {
        m_Projector->SetOrthographic(isOrthographic);
        ASSERT_EQ(Cast(), Journal{"a0"});
        const auto look = [&](const char* matrix, const Vector3f& point) {
            Vector3f seen;
            EXPECT_TRUE(m_Material->GetMatrix(FastPropertyName(matrix))
                            .ProjectPoint(transform.InverseTransformPoint(point), seen));
            return seen;
        };
        const Vector3f corner = look("_Projector", {1, 2, 10}), opposite = look("_Projector", {-1, -2, 10});
        EXPECT_NEAR(corner.x, 1, 1e-5f);
        EXPECT_NEAR(corner.y, 1, 1e-5f);
        EXPECT_NEAR(opposite.x, 0, 1e-5f);
        EXPECT_NEAR(opposite.y, 0, 1e-5f);
        EXPECT_NEAR(look("_ProjectorDistance", {1, 2, 5}).x, 0.5f, 1e-5f);
        EXPECT_NEAR(look("_ProjectorClip", {1, 2, 2}).x, 0, 1e-5f);
        EXPECT_NEAR(look("_ProjectorClip", {1, 2, 10}).x, 1, 1e-5f);
    }
}

TEST_F(ProjectorTest, DrawsNothingWithAnEmptyFrustumOrNoMaterial) {
    MakeDrawn("a", 4, {MakeMaterial("")});
    ASSERT_EQ(Cast(), Journal{"a0"});
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"no width", [&] { m_Projector->SetAspectRatio(0); }},
        {"no height",
         [&] {
             m_Projector->SetOrthographicSize(0);
             m_Projector->SetFieldOfView(0);
         }},
        {"no depth", [&] { m_Projector->SetNear(10); }},
        {"ends where it is",
         [&] {
             m_Projector->SetNear(-10);
             m_Projector->SetFar(0);
         }},
        {"no material", [&] { m_Projector->SetMaterial(nullptr); }},
        {"on a layer that the camera does not draw",
         [&] { m_Projector->GetGameObject()->SetLayer(kHiddenLayer); }},
    };
    for (const bool isOrthographic : {true, false}) {
        for (const auto& [label, spoil] : cases) {
            m_Projector->SetOrthographic(isOrthographic);
            m_Projector->SetNear(2);
            m_Projector->SetFar(10);
            m_Projector->SetAspectRatio(1);
            m_Projector->SetOrthographicSize(2);
            m_Projector->SetFieldOfView(60);
            m_Projector->SetMaterial(m_Material);
            m_Projector->GetGameObject()->SetLayer(0);
            spoil();
            EXPECT_EQ(Cast(), Journal{}) << label;
        }
    }
}

TEST_F(ProjectorTest, ScriptsMayDestroyObjectsDuringProjection) {
    TestRenderer& first = MakeDrawn("a", 4, {MakeMaterial("")});
    TestRenderer& second = MakeDrawn("b", 5, {MakeMaterial("")});
    MakeDrawn("c", 6, {MakeMaterial("")});
    first.onBecameVisible = [&] {
        DestroyObjectNow(m_Projector);
        second.GetGameObject()->BecomeInactive(kDeactivate);
    };
    EXPECT_EQ(Cast(), (Journal{"a0", "c0"}));
    RenderableWalk(GetRenderManager()).VisitUpTo(INT32_MAX, [](Renderable&, int32_t) {
        ADD_FAILURE() << "the projector is still there";
    });
}

// Version 1 of a projector; a camera of version 1 stores its view the same way.
class OldProjector : public Behaviour {
    ENGINE_CLASS(OldProjector, Behaviour, 914)
    ENGINE_FIELDS

    using Behaviour::Behaviour;
    ViewSettings m_Viewport;
    BitField m_IgnoreLayers{5};
};
IMPLEMENT_ENGINE_CLASS(OldProjector)
template <class Context>
void OldProjector::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Viewport, "m_Viewport");
    transfer.Transfer(m_IgnoreLayers, "m_IgnoreLayers");
}
IMPLEMENT_ENGINE_FIELDS(OldProjector)

TEST_F(ProjectorTest, ReadsVersion1OfProjectorAndCamera) {
    OldProjector old(kCreateUnregistered);
    old.m_Viewport = {1, 20, 30, 2, true, 4};
    std::vector<uint8_t> data;
    WriteObjectToVector(old, data);
    TypeTree type;
    BuildObjectTypeTree(old, type);
    MemoryCacher cache(data);
    SafeBinaryRead reader(cache, 0, cache.GetFileLength(), type);
    m_Projector->TransferSafeRead(reader);
    EXPECT_EQ(m_Projector->GetNear(), 1);
    EXPECT_EQ(m_Projector->GetFar(), 20);
    EXPECT_EQ(m_Projector->GetFieldOfView(), 30);
    EXPECT_EQ(m_Projector->GetAspectRatio(), 2);
    EXPECT_TRUE(m_Projector->IsOrthographic());
    EXPECT_EQ(m_Projector->GetOrthographicSize(), 4);
    EXPECT_EQ(m_Projector->GetIgnoreLayers(), 5u);

    Camera& camera = Make<Camera>();
    SafeBinaryRead cameraReader(cache, 0, cache.GetFileLength(), type);
    camera.TransferSafeRead(cameraReader);
    EXPECT_EQ(camera.GetNear(), 1);
    EXPECT_EQ(camera.GetFar(), 20);
    EXPECT_EQ(camera.GetFieldOfView(), 30);
    EXPECT_TRUE(camera.IsOrthographic());
    EXPECT_EQ(camera.GetOrthographicSize(), 4);
}
