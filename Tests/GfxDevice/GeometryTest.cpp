#include <cstring>

#include "Runtime/GfxDevice/opengles/DynamicBatching.h"
#include "Runtime/GfxDevice/opengles/DynamicVBO.h"
#include "Tests/GfxDevice/DeviceTest.h"

namespace {

constexpr ColorRGBA32 kBlack{0, 0, 0, 255}, kWhite{255, 255, 255, 255}, kRed{255, 0, 0, 255};

class GeometryTest : public DeviceTest {
 protected:
    void SetUp() override {
        DeviceTest::SetUp();
        device->SetCullMode(kCullOff);
    }
};

TEST_F(GeometryTest, VertexStreamsAreInterleavedInChannelOrder) {
    const float strided[] = {1, 2, 3, -1, 4, 5, 6, -1};
    const uint32_t colors[] = {7, 8};
    VertexStreamDesc stream;
    stream.channels[kChannelVertex] = strided;
    stream.strides[kChannelVertex] = 16;
    stream.channels[kChannelColor] = colors;
    stream.vertexCount = 2;
    EXPECT_EQ(GetVertexStride(stream), 32u);
    uint32_t vertices[8];
    EXPECT_EQ(BuildVertexStreamFormat(stream, vertices), 16u);
    EXPECT_EQ(vertices[3], 7u);
    EXPECT_EQ(vertices[7], 8u);
    float z;
    std::memcpy(&z, &vertices[6], 4);
    EXPECT_EQ(z, 6);
}

TEST_F(GeometryTest, MissingColorsTakeTheConstantOne) {
    device->SetColor({1, 0, 0, 1});
    Draw(MakeQuad(-1, -1, 0, 1, &kWhite));
    Draw(MakeQuad(0, -1, 1, 1));
    EXPECT_EQ(ReadPixel(10, 10), kWhite);
    EXPECT_EQ(ReadPixel(300, 10), kRed);
}

TEST_F(GeometryTest, RefusesRangesOutsideTheBuffer) {
    VBO& quad = MakeQuad(-1, -1, 1, 1);
    for (const DrawRange& range : {DrawRange{2, 6, 0, 2, 0, 4}, DrawRange{0, 0x80000000, 0, 2, 0, 4},
                                   DrawRange{0, 6, 0, 2, 0, 5}, DrawRange{0xFFFFFFF0, 6, 0, 2, 0, 4}})
        quad.DrawVBO(bindings, range);
    // The indices refer to more vertices than there are.
    const Vector3f positions[3] = {};
    VertexStreamDesc stream;
    stream.channels[kChannelVertex] = positions;
    stream.vertexCount = 3;
    quad.UpdateVertexData(stream);
    quad.DrawVBO(bindings, {0, 6, 0, 2, 0, 3});
    EXPECT_EQ(device->GetStats().drawCalls, 0);
}

TEST_F(GeometryTest, MappedVerticesAreDrawnWhereTheyWereMoved) {
    VBO& quad = MakeQuad(-1, -1, 0, 1);
    Draw(quad);
    VertexStreamDesc stream;
    ASSERT_TRUE(quad.MapVertexStream(stream));
    uint8_t* vertex = static_cast<uint8_t*>(const_cast<void*>(stream.channels[kChannelVertex]));
    for (uint32_t i = 0; i < stream.vertexCount; ++i, vertex += stream.strides[kChannelVertex]) {
        float x;
        std::memcpy(&x, vertex, 4);
        x += 1;
        std::memcpy(vertex, &x, 4);
    }
    quad.UnmapVertexStream();
    device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 1}, 1);
    Draw(quad);
    EXPECT_EQ(ReadPixel(10, 10), kBlack);
    EXPECT_EQ(ReadPixel(300, 10), kWhite);
}

TEST_F(GeometryTest, DynamicChunksInTheirModes) {
    struct Vertex {
        Vector3f position;
        ColorRGBA32 color;
    };
    const Vertex corners[] = {{{-1, -1, 0}, kRed}, {{-1, 1, 0}, kRed}, {{1, 1, 0}, kRed}, {{1, -1, 0}, kRed}};
    const struct {
        DynamicRenderMode mode;
        std::vector<int> vertices;
        std::vector<uint16_t> indices;
    } cases[] = {{kDrawIndexedTriangles, {0, 1, 2, 3}, {0, 1, 2, 0, 2, 3}},
                 {kDrawTriangleStrip, {0, 1, 3, 2}, {}},
                 {kDrawQuads, {0, 1, 2, 3}, {}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.mode);
        device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 1}, 1);
        void *vertices, *indices;
        // The chunk is larger than the part that is used.
        ASSERT_TRUE(device->GetDynamicVBO().GetChunk(5, 100, 100, c.mode, &vertices, &indices));
        for (size_t i = 0; i < c.vertices.size(); ++i)
            static_cast<Vertex*>(vertices)[i] = corners[c.vertices[i]];
        std::copy(c.indices.begin(), c.indices.end(), static_cast<uint16_t*>(indices));
        device->GetDynamicVBO().ReleaseChunk(c.vertices.size(), c.indices.size());
        device->GetDynamicVBO().DrawChunk(bindings);
        EXPECT_EQ(ReadPixel(10, 10), kRed);
        EXPECT_EQ(ReadPixel(310, 470), kRed);
    }
    void* vertices;
    EXPECT_FALSE(device->GetDynamicVBO().GetChunk(1, 65536, 0, kDrawQuads, &vertices, nullptr));
}

TEST_F(GeometryTest, ImmediateMode) {
    device->SetColor({1, 0, 0, 1});
    device->ImmediateBegin(kDrawQuads);
    for (const auto& corner : {Vector2f{-1, -1}, Vector2f{-1, 1}, Vector2f{1, 1}, Vector2f{1, -1}}) {
        device->ImmediateTexCoordAll(corner.x, corner.y, 0);
        device->ImmediateVertex(corner.x, corner.y, 0);
    }
    device->ImmediateEnd();
    EXPECT_EQ(ReadPixel(160, 240), kRed);
}

class BatchingTest : public GeometryTest {
 protected:
    void DrawAt(VBO& vbo, float x) {
        Matrix4x4f matrix = Matrix4x4f::identity;
        matrix.SetTranslate({x, 0, 0});
        device->SetBatchingMatrix(matrix);
        Draw(vbo);
    }
};

TEST_F(BatchingTest, ConsecutiveSmallDrawsAreMerged) {
    VBO& white = MakeQuad(-1, -1, -0.9f, 1, &kWhite);
    VBO& red = MakeQuad(-1, -1, -0.9f, 1, &kRed);
    Matrix4x4f view = Matrix4x4f::identity;
    view.SetTranslate({0.5f, 0, 0});
    device->BeginDynamicBatching(view);
    DrawAt(white, 0);
    DrawAt(red, 0.5f);
    device->SetBatchingKey(1);
    DrawAt(white, 1);
    EXPECT_EQ(device->GetStats().drawCalls, 0);
    device->FlushRetainedDrawCalls();
    device->EndDynamicBatching();
    // A different key needs a separate draw call.
    EXPECT_EQ(device->GetStats().drawCalls, 2);
    EXPECT_EQ(device->GetStats().batchedDrawCalls, 2);
    EXPECT_EQ(device->GetStats().triangles, 6);
    EXPECT_EQ(ReadPixel(88, 240), kWhite);
    EXPECT_EQ(ReadPixel(168, 240), kRed);
    EXPECT_EQ(ReadPixel(248, 240), kWhite);
    EXPECT_EQ(ReadPixel(8, 240), kBlack);
}

TEST_F(BatchingTest, ALongRunIsSplitWithoutLosingADraw) {
    constexpr int kQuads = 5000;
    VBO& quad = MakeQuad(-1, -1, -0.9f, 1);
    device->BeginDynamicBatching(Matrix4x4f::identity);
    for (int i = 1; i < kQuads; ++i) DrawAt(quad, 0);
    DrawAt(quad, 0.5f);
    device->FlushRetainedDrawCalls();
    device->EndDynamicBatching();
    EXPECT_GT(device->GetStats().drawCalls, 1);
    EXPECT_EQ(device->GetStats().batchedDrawCalls, kQuads);
    EXPECT_EQ(device->GetStats().triangles, 2 * kQuads);
    EXPECT_EQ(ReadPixel(88, 240), kWhite);
}

TEST_F(BatchingTest, CanBeTunedAndHidden) {
    VBO& quad = MakeQuad(-1, -1, -0.9f, 1);
    const auto drawTwo = [&] {
        device->BeginDynamicBatching(Matrix4x4f::identity);
        DrawAt(quad, 0);
        DrawAt(quad, 0.5f);
        device->FlushRetainedDrawCalls();
        device->EndDynamicBatching();
    };
    gDynamicBatchingSettings.hidesMergedDraws = true;
    drawTwo();
    EXPECT_EQ(ReadPixel(8, 240), kBlack);
    gDynamicBatchingSettings.maxVerticesOfDraw = 3;
    drawTwo();
    EXPECT_EQ(ReadPixel(8, 240), kWhite);
    EXPECT_EQ(device->GetStats().batchedDrawCalls, 0);
    gDynamicBatchingSettings = {};
}

TEST_F(BatchingTest, RecordedDrawsKeepTheStateTheyWereMadeIn) {
    VBO& quad = MakeQuad(-1, -1, -0.9f, 1);
    device->BeginDynamicBatching(Matrix4x4f::identity);
    DrawAt(quad, 0);
    device->SetColor({1, 0, 0, 1});
    DrawAt(quad, 0.5f);
    const Vector3f elsewhere[4] = {};
    VertexStreamDesc stream;
    stream.channels[kChannelVertex] = elsewhere;
    stream.vertexCount = 4;
    quad.UpdateVertexData(stream);
    device->FlushRetainedDrawCalls();
    device->EndDynamicBatching();
    EXPECT_EQ(ReadPixel(8, 240), kWhite);
    EXPECT_EQ(ReadPixel(88, 240), kRed);
}

TEST_F(BatchingTest, DeletedBuffersAreDrawnFirst) {
    VBO* quad = device->CreateVBO();
    const Vector3f positions[] = {{-1, -1, 0}, {-1, 3, 0}, {3, -1, 0}};
    const uint32_t indices[] = {0, 1, 2};
    VertexStreamDesc stream;
    stream.channels[kChannelVertex] = positions;
    stream.vertexCount = stream.indexCount = 3;
    stream.indices = indices;
    stream.indexSize = 4;
    quad->UpdateVertexData(stream);
    quad->UpdateIndexData(stream);
    device->BeginDynamicBatching(Matrix4x4f::identity);
    device->SetBatchingMatrix(Matrix4x4f::identity);
    quad->DrawVBO(bindings, {0, 3, 0, 1, 0, 3});
    device->DeleteVBO(quad);
    device->EndDynamicBatching();
    EXPECT_EQ(ReadPixel(160, 240), kWhite);
}

}  // namespace
