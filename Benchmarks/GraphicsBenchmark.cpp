#include <GLES/gl.h>
#include <benchmark/benchmark.h>
#include <png.h>

#include "Benchmarks/BenchmarkDevice.h"
#include "Runtime/GfxDevice/DeviceLight.h"
#include "Runtime/GfxDevice/opengles/VBO.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Images/PictureFiles.h"
#include "Tests/BaseClasses/EngineFixture.h"

// An image of 1024 x 1024 pixels with both smooth and detailed areas, like a game's textures.
static const std::vector<uint8_t>& GetPicture() {
    static const std::vector<uint8_t> file = [] {
        Image image(1024, 1024, kTextureFormatRGBA32);
        for (int32_t y = 0; y < 1024; ++y) {
            for (int32_t x = 0; x < 1024; ++x) {
                uint8_t* pixel = image.GetRow(y) + x * 4;
                pixel[0] = (x * x + y * y) >> 12;
                pixel[1] = (x ^ y) >> 2;
                pixel[2] = x * y >> 12;
                pixel[3] = 255 - (y >> 3);
            }
        }
        return EncodePNG(image);
    }();
    return file;
}

static void PictureToTexture(benchmark::State& state) {
    GetBenchmarkDevice();
    struct Engine : EngineTest {
        using EngineTest::SetUpTestSuite;
    };
    Engine::SetUpTestSuite();
    const std::vector<uint8_t>& file = GetPicture();
    Texture2D* texture = NewObject<Texture2D>();
    for (auto _ : state) {
        texture->LoadImage(file.data(), file.size());
        glFinish();
    }
    DestroyObjectNow(texture);
}
BENCHMARK(PictureToTexture)->Unit(benchmark::kMillisecond);

static void PictureToMemoryPlainly(benchmark::State& state) {
    const std::vector<uint8_t>& file = GetPicture();
    std::vector<uint8_t> pixels(1024 * 1024 * 4);
    for (auto _ : state) {
        png_image header = {};
        header.version = PNG_IMAGE_VERSION;
        png_image_begin_read_from_memory(&header, file.data(), file.size());
        header.format = PNG_FORMAT_RGBA;
        png_image_finish_read(&header, nullptr, pixels.data(), 0, nullptr);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(PictureToMemoryPlainly)->Unit(benchmark::kMillisecond);

// A thousand small cubes in ten materials, lit by one light, as the device draws them after the engine has
// sorted them, and in a loop that only knows OpenGL.
constexpr int kCubes = 1000;
constexpr int kMaterials = 10;

namespace {
struct CubeVertex {
    float position[3];
    float normal[3];
};
struct CubeGeometry {
    CubeVertex vertices[24];
    uint16_t indices[36];

    CubeGeometry() {
        for (int face = 0; face < 6; ++face) {
            const int axis = face / 2;
            const float side = face % 2 ? 1 : -1;
            for (int corner = 0; corner < 4; ++corner) {
                CubeVertex& vertex = vertices[face * 4 + corner];
                vertex = {};
                vertex.normal[axis] = side;
                vertex.position[axis] = side * 0.01f;
                vertex.position[(axis + 1) % 3] = corner == 1 || corner == 2 ? 0.01f : -0.01f;
                vertex.position[(axis + 2) % 3] = (corner >= 2 ? 0.01f : -0.01f) * side;
            }
            const int order[] = {0, 2, 1, 0, 3, 2};
            for (int i = 0; i < 6; ++i) indices[face * 6 + i] = face * 4 + order[i];
        }
    }
};
}  // namespace

static Matrix4x4f GetCubePlace(int cube) {
    Matrix4x4f place = Matrix4x4f::identity;
    place.SetTranslate({(cube % 40) / 20.0f - 1, cube / 40 / 12.5f - 1, 0});
    return place;
}

static ColorRGBAf GetCubeColor(int cube) {
    return {cube / (kCubes / kMaterials) * 0.1f, 1, 1, 1};
}

static void DrawCubesThroughTheDevice(benchmark::State& state) {
    GfxDeviceGLES& device = GetBenchmarkDevice();
    const CubeGeometry cube;
    VertexStreamDesc stream;
    stream.channels[kChannelVertex] = cube.vertices[0].position;
    stream.channels[kChannelNormal] = cube.vertices[0].normal;
    stream.strides[kChannelVertex] = stream.strides[kChannelNormal] = sizeof(CubeVertex);
    stream.indices = cube.indices;
    stream.vertexCount = 24;
    stream.indexCount = 36;
    VBO* vbo = device.CreateVBO();
    vbo->UpdateVertexData(stream);
    vbo->UpdateIndexData(stream);
    VertexChannelBindings bindings;
    bindings.Bind(kChannelVertex, kTargetVertex);
    bindings.Bind(kChannelNormal, kTargetNormal);
    device.InvalidateState();
    device.SetLighting(true);
    device.SetNormalization(kNormalsUnchanged);
    device.SetDepthState(kDepthWriteOn, kCompareLessEqual);
    DeviceLight light;
    light.position = {0, 0, 1, 0};
    light.diffuse = {1, 1, 1, 1};
    device.SetLight(0, light);
    device.EnableLight(0);
    for (auto _ : state) {
        device.Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 1}, 1);
        device.BeginDynamicBatching(Matrix4x4f::identity);
        for (int i = 0; i < kCubes; ++i) {
            device.SetMaterial({0, 0, 0, 1}, GetCubeColor(i), {0, 0, 0, 1}, {0, 0, 0, 1}, 0);
            device.SetBatchingMatrix(GetCubePlace(i));
            vbo->DrawVBO(bindings, {0, 36, 0, 12, 0, 24});
        }
        device.FlushRetainedDrawCalls();
        device.EndDynamicBatching();
        glFinish();
    }
    device.DeleteVBO(vbo);
}
BENCHMARK(DrawCubesThroughTheDevice)->Unit(benchmark::kMillisecond);

static void DrawCubesPlainly(benchmark::State& state) {
    GetBenchmarkDevice();
    const CubeGeometry cube;
    GLuint buffers[2];
    glGenBuffers(2, buffers);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, sizeof cube.vertices, cube.vertices, GL_STATIC_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, sizeof cube.indices, cube.indices, GL_STATIC_DRAW);
    glEnableClientState(GL_VERTEX_ARRAY);
    glEnableClientState(GL_NORMAL_ARRAY);
    glVertexPointer(3, GL_FLOAT, sizeof(CubeVertex), nullptr);
    glNormalPointer(GL_FLOAT, sizeof(CubeVertex), reinterpret_cast<void*>(sizeof(float[3])));
    glEnable(GL_LIGHTING);
    glEnable(GL_LIGHT0);
    glEnable(GL_DEPTH_TEST);
    glMatrixMode(GL_MODELVIEW);
    for (auto _ : state) {
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        for (int i = 0; i < kCubes; ++i) {
            const ColorRGBAf color = GetCubeColor(i);
            if (i % (kCubes / kMaterials) == 0) glMaterialfv(GL_FRONT_AND_BACK, GL_DIFFUSE, &color.r);
            glLoadMatrixf(GetCubePlace(i).m_Data);
            glDrawElements(GL_TRIANGLES, 36, GL_UNSIGNED_SHORT, nullptr);
        }
        glFinish();
    }
    glDeleteBuffers(2, buffers);
}
BENCHMARK(DrawCubesPlainly)->Unit(benchmark::kMillisecond);
