#include "GameData/Builder/ShapeImporter.h"

#include <array>
#include <map>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/Importers.h"
#include "Runtime/Mesh/Mesh.h"
#include "Tests/BaseClasses/EngineFixture.h"

class ShapeImporterTest : public EngineTest {
 protected:
    bool Import(const std::string& text) {
        mesh.Clear();
        BuildInput input;
        const JsonPlace place;
        JsonValue fields;
        ImportedFile file = {text, place, input, mesh, fields};
        ImportShape(file);
        return input.GetErrorCount() == 0;
    }

    Mesh mesh{kCreateUnregistered};
};

using Position = std::array<float, 3>;

static Position GetPosition(const Mesh& mesh, uint32_t vertex) {
    const Vector3f& position = mesh.GetVertices()[vertex];
    return {position.x, position.y, position.z};
}

TEST_F(ShapeImporterTest, ShapesAreClosedAndFaceOutwards) {
    static const struct {
        const char* text;
        Vector3f extent;
        bool isClosed;
    } kCases[] = {
        {"box 1 2 3", {0.5f, 1, 1.5f}, true},      {"sphere 0.5", {0.5f, 0.5f, 0.5f}, true},
        {"cylinder 0.5 2", {0.5f, 1, 0.5f}, true}, {"capsule 0.5 2\n", {0.5f, 1, 0.5f}, true},
        {"plane 10 4", {5, 0, 2}, false},          {"turned 0 -1  0.5 -1  0.2 0  0 1", {0.5f, 1, 0.5f}, true},
    };
    for (const auto& [text, extent, isClosed] : kCases) {
        SCOPED_TRACE(text);
        ASSERT_TRUE(Import(text));
        EXPECT_NEAR(Magnitude(mesh.GetBounds().m_Extent - extent), 0, 1e-6f);
        const std::vector<uint32_t> triangles = mesh.GetAllTriangles();
        std::map<std::pair<Position, Position>, int> edges;
        for (size_t i = 0; i < triangles.size(); i += 3) {
            const uint32_t* corners = &triangles[i];
            const Vector3f& a = mesh.GetVertices()[corners[0]];
            const Vector3f face =
                Vector3f::Cross(mesh.GetVertices()[corners[1]] - a, mesh.GetVertices()[corners[2]] - a);
            for (int corner = 0; corner < 3; ++corner) {
                const Vector3f& normal = mesh.GetTangentSpace()[corners[corner]].normal;
                EXPECT_NEAR(Magnitude(normal), 1, 1e-5f);
                EXPECT_GT(Dot(face, normal), 0.8f * Magnitude(face));
                const Position from = GetPosition(mesh, corners[corner]);
                const Position to = GetPosition(mesh, corners[(corner + 1) % 3]);
                ++edges[{from, to}];
                --edges[{to, from}];
            }
        }
        for (const auto& [edge, count] : edges) ASSERT_TRUE(!isClosed || count == 0);
    }
}

TEST_F(ShapeImporterTest, ErrorsAreReported) {
    testing::internal::CaptureStderr();
    for (const char* text : {"", "box 1 1", "box 1 1 1 1", "sphere 0", "sphere -1", "sphere x", "cube 1",
                             "turned 1 0", "turned 1 0 1 0", "turned 1 0 -1 1"})
        EXPECT_FALSE(Import(text)) << text;
    EXPECT_NE(testing::internal::GetCapturedStderr().find("cube 1"), std::string::npos);
}
