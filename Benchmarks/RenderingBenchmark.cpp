// The cost of a camera before the device draws anything, and of a whole frame of many small objects. The
// baseline of the latter is DrawCubesPlainly.

#include <GLES/gl.h>
#include <benchmark/benchmark.h>

#include "Benchmarks/BenchmarkDevice.h"
#include "External/lumishade/Library/LumishadeLibrary.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/Light.h"
#include "Runtime/Camera/LightmapSettings.h"
#include "Runtime/Camera/MeshRenderer.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/RenderQueue.h"
#include "Runtime/Camera/RenderSettings.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/BuiltinTextures.h"
#include "Runtime/Shaders/Material.h"
#include "Tests/BaseClasses/EngineFixture.h"

namespace {

// A level with a cube mesh and materials to fill it with.
class Level : public EngineTest {
 public:
    Level() {
        GetBenchmarkDevice();
        SetUpTestSuite();
        CreateHiddenTransform();
        InitializeLumishade();
        InitializeBuiltinTextures();
        ParseBuiltinShaders();
        MakeManager<RenderManager>(kRenderManagerSlot);
        MakeManager<RenderSettings>(kRenderSettingsSlot);
        MakeManager<Orvel::Scene>(kSceneSlot);
        MakeManager<LightmapSettings>(kLightmapSettingsSlot);
        MakeManager<QualitySettings>(kQualitySettingsSlot);
        MakeCube();
    }
    ~Level() override {
        for (GameObject* gameObject : m_GameObjects) DestroyObjectNow(gameObject);
        for (int slot : {kRenderManagerSlot, kRenderSettingsSlot, kSceneSlot, kLightmapSettingsSlot,
                         kQualitySettingsSlot})
            DestroyObjectNow(PeekManagerBySlot(slot));
        DestroyObjectNow(m_Cube);
        DestroyHiddenTransform();
    }
    void TestBody() override {}

    template <class T>
    T& Make(const Vector3f& position) {
        GameObject* gameObject = m_GameObjects.emplace_back(NewObject<GameObject>());
        Transform* transform = NewObject<Transform>();
        gameObject->AttachComponent(*transform);
        transform->SetPosition(position);
        T* component = NewObject<T>();
        gameObject->AttachComponent(*component);
        return *component;
    }
    void AddCube(const Vector3f& position, Material* material) {
        MeshRenderer& renderer = Make<MeshRenderer>(position);
        renderer.SetMesh(m_Cube);
        renderer.SetMaterialAt(material, 0);
    }

 private:
    template <class T>
    static void MakeManager(int slot) {
        AccessManagerContext().m_Managers[slot] = NewObject<T>();
    }

    void MakeCube() {
        std::vector<Vector3f> vertices, normals;
        std::vector<uint32_t> triangles;
        for (int axis = 0; axis < 3; ++axis) {
            for (const float side : {-0.01f, 0.01f}) {
                const uint32_t first = static_cast<uint32_t>(vertices.size());
                for (const auto& [u, v] : {std::pair(-1, -1), {-1, 1}, {1, 1}, {1, -1}}) {
                    Vector3f vertex, normal;
                    vertex[axis] = side;
                    vertex[(axis + 1) % 3] = side * static_cast<float>(u);
                    vertex[(axis + 2) % 3] = 0.01f * static_cast<float>(v);
                    normal[axis] = side * 100;
                    vertices.push_back(vertex);
                    normals.push_back(normal);
                }
                for (const uint32_t corner : {0, 2, 1, 0, 3, 2}) triangles.push_back(first + corner);
            }
        }
        m_Cube = NewObject<Mesh>();
        m_Cube->SetVertices(vertices);
        m_Cube->SetNormals(normals);
        m_Cube->SetTriangles(triangles, 0);
    }

    std::vector<GameObject*> m_GameObjects;
    Mesh* m_Cube = nullptr;
};

const TestMessageHandlers s_Handlers([] {
    Renderer::InitializeClass();
    MeshRenderer::InitializeClass();
    Light::InitializeClass();
});

// Two units wide and high, looking along +z.
CullingParameters LookAlongZ(Matrix4x4f& view) {
    view.SetScale({1, 1, -1});
    CullingParameters parameters;
    parameters.worldToClip.SetOrtho(-1, 1, -1, 1, 0, 100);
    parameters.worldToClip.MultiplyAssign(view);
    return parameters;
}

}  // namespace

// 10,000 objects, of which the camera sees 100.
static void CullOneInAHundred(benchmark::State& state) {
    Level level;
    constexpr int kObjects = 10000;
    for (int i = 0; i < kObjects; ++i) {
        const bool isVisible = i % 100 == 0;
        level.AddCube({isVisible ? 0 : 5 + static_cast<float>(i % 97), 0, 1}, nullptr);
    }
    Renderer::ProcessPendingUpdates();
    Matrix4x4f view;
    const CullingParameters parameters = LookAlongZ(view);
    Culler culler;
    for (auto _ : state) culler.Cull(parameters);
    if (culler.GetVisibleNodes().size() != kObjects / 100) state.SkipWithError("wrong objects are seen");
    state.counters["per object"] = benchmark::Counter(
        kObjects, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(CullOneInAHundred)->Unit(benchmark::kMicrosecond);

// The frame of DrawCubesPlainly, from the scene to the pixels.
static void DrawCubesOfAScene(benchmark::State& state) {
    Level level;
    constexpr int kCubes = 1000;
    constexpr int kMaterials = 10;
    std::vector<Material*> materials;
    for (int i = 0; i < kMaterials; ++i) {
        Material* material = Material::CreateMaterialFromSource(
            "Shader \"Lit\" { Properties { _Color (\"Color\", Color) = (1,1,1,1) } SubShader { Pass { "
            "Material { Diffuse [_Color] } Lighting On } } }");
        material->SetColor(FastPropertyName("_Color"), {static_cast<float>(i) * 0.1f, 1, 1, 1});
        materials.push_back(material);
    }
    for (int i = 0; i < kCubes; ++i) {
        const Vector3f position = {static_cast<float>(i % 40) / 20 - 1,
                                   static_cast<float>(i / 40) / 12.5f - 1, 1};
        level.AddCube(position, materials[static_cast<size_t>(i / (kCubes / kMaterials))]);
    }
    level.Make<Light>(Vector3f::zero).SetType(kLightDirectional);
    Renderer::ProcessPendingUpdates();

    GfxDeviceGLES& device = GetBenchmarkDevice();
    Matrix4x4f projection, view;
    projection.SetOrtho(-1, 1, -1, 1, 0, 100);
    const CullingParameters parameters = LookAlongZ(view);
    device.InvalidateState();
    device.SetProjectionMatrix(projection);
    device.GetStats().Reset();
    {
        Culler culler;
        RenderQueue queue;
        for (auto _ : state) {
            device.Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 1}, 1);
            culler.Cull(parameters);
            queue.BuildRenderQueue(culler.GetVisibleNodes(), {Vector3f::zero, view, true, nullptr, ""});
            glFinish();
        }
    }
    if (device.GetStats().triangles != state.iterations() * kCubes * 12)
        state.SkipWithError("not every cube was drawn");
    for (Material* material : materials) DestroyObjectNow(material);
}
BENCHMARK(DrawCubesOfAScene)->Unit(benchmark::kMillisecond);
