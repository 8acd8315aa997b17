#include "Tests/Shaders/ShaderStage.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <vector>

#include "External/lumishade/Library/LumishadeLibrary.h"
#include "Platform/Surface.h"
#include "Platform/Window.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Shaders/BuiltinTextures.h"
#include "Runtime/Shaders/ScriptMapper.h"

ShaderStage::ShaderStage() {
    Platform::OpenWindow();
    Platform::CreateSurface();
    FillGraphicsCaps(gGraphicsCaps);
    m_Device = std::make_unique<GfxDeviceGLES>(Platform::kSurfaceWidth, Platform::kSurfaceHeight);
    gGfxDevice = m_Device.get();
    if (GetClassCount() == 0) RegisterAllClasses();
    // Shaders find their fallbacks through it.
    AccessManagerContext().m_Managers[kScriptMapperSlot] = NewObject<ScriptMapper>();
    InitializeLumishade();
    InitializeBuiltinTextures();
    MakeBall();
    MakeSquare();
    LoadShaders();
}

ShaderStage::~ShaderStage() {
    m_Device->DeleteVBO(m_Ball);
    m_Device->DeleteVBO(m_Square);
    for (const auto& [name, shader] : m_Shaders) DestroyObjectNow(shader);
    DestroyObjectNow(GetManagerBySlot(kScriptMapperSlot));
    AccessManagerContext().m_Managers[kScriptMapperSlot] = nullptr;
    gGfxDevice = nullptr;
    m_Device = nullptr;
    Platform::DestroySurface();
    Platform::CloseWindow();
}

void ShaderStage::LoadShaders() {
    const std::filesystem::path root = "GameData/Shaders";
    std::map<std::string, std::string> texts;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
        if (!entry.is_regular_file()) continue;
        std::stringstream text;
        text << std::ifstream(entry.path()).rdbuf();
        texts[std::filesystem::relative(entry.path(), root).replace_extension()] = text.str();
    }
    for (const bool hasFallback : {false, true}) {
        for (const auto& [name, text] : texts) {
            if ((text.find("Fallback") != std::string::npos) != hasFallback) continue;
            m_Shaders[name] = NewObject<Shader>();
            m_Shaders[name]->SetScriptText(text);
        }
    }
}

void ShaderStage::Clear(const ColorRGBAf& color, const Vector3f& lightDirection) {
    m_Device->SetScissorEnabled(false);
    m_Device->SetViewport({0, 0, kSize, kSize});
    m_Device->Clear(kClearColorBuffer | kClearDepthBuffer, color, 1);
    Matrix4x4f projection;
    projection.SetOrtho(-1, 1, -1, 1, -2, 2);
    m_Device->SetProjectionMatrix(projection);
    // The world's z runs away from the viewer.
    Matrix4x4f view;
    view.SetScale({1, 1, -1});
    m_Device->SetWorldMatrix(view);
    m_Device->SetAmbient({0.1f, 0.1f, 0.1f, 0.1f});
    DeviceLight light;
    light.position = {lightDirection.x, lightDirection.y, lightDirection.z, 0};
    light.diffuse = light.specular = {0.25f, 0.25f, 0.25f, 0.25f};
    m_Device->SetLight(0, light);
    m_Device->EnableLight(0);
}

void ShaderStage::Draw(Material& material, VBO& vbo, const DrawRange& range) {
    const int32_t passCount = material.GetPassCount();
    for (int32_t pass = 0; pass < passCount; ++pass) {
        m_Device->SetDepthWriteMode2(pass == 0);
        m_Device->SetPolygonOffsetBias(0, pass == 0 ? 0.0f : -1.0f);
        if (material.SetPass(pass)) vbo.DrawVBO(GetCurrentPassChannelBindings(), range);
    }
}

static VBO* MakeVBO(GfxDeviceGLES& device, const std::vector<Vector3f>& positions,
                    const std::vector<Vector3f>& normals, const std::vector<Vector2f>& texCoords,
                    const std::vector<uint16_t>& indices, DrawRange& range) {
    const std::vector<ColorRGBA32> colors(positions.size(), ColorRGBA32{255, 255, 255, 255});
    VertexStreamDesc stream;
    stream.channels[kChannelVertex] = positions.data();
    stream.channels[kChannelNormal] = normals.data();
    stream.channels[kChannelColor] = colors.data();
    stream.channels[kChannelTexCoord0] = texCoords.data();
    stream.channels[kChannelTexCoord1] = texCoords.data();
    stream.indices = indices.data();
    stream.vertexCount = static_cast<uint32_t>(positions.size());
    stream.indexCount = static_cast<uint32_t>(indices.size());
    VBO* vbo = device.CreateVBO();
    vbo->UpdateVertexData(stream);
    vbo->UpdateIndexData(stream);
    range = {0, stream.indexCount, 0, stream.indexCount / 3, 0, stream.vertexCount};
    return vbo;
}

void ShaderStage::MakeBall() {
    constexpr int kRings = 32, kColumns = 64;
    std::vector<Vector3f> positions, normals;
    std::vector<Vector2f> texCoords;
    std::vector<uint16_t> indices;
    for (int ring = 0; ring <= kRings; ++ring) {
        for (int column = 0; column <= kColumns; ++column) {
            const Vector2f uv{column / float(kColumns), ring / float(kRings)};
            const float latitude = (uv.y - 0.5f) * kPI, longitude = uv.x * 2 * kPI;
            const Vector3f normal{-std::cos(latitude) * std::cos(longitude), std::sin(latitude),
                                  -std::cos(latitude) * std::sin(longitude)};
            normals.push_back(normal);
            positions.push_back(normal * 0.9f);
            texCoords.push_back({uv.x * 2, uv.y});
            if (ring == kRings || column == kColumns) continue;
            const auto a = static_cast<uint16_t>(ring * (kColumns + 1) + column);
            const auto b = static_cast<uint16_t>(a + kColumns + 1);
            for (const int index : {a + 0, b + 0, b + 1, a + 0, b + 1, a + 1})
                indices.push_back(static_cast<uint16_t>(index));
        }
    }
    m_Ball = MakeVBO(*m_Device, positions, normals, texCoords, indices, m_BallRange);
}

void ShaderStage::MakeSquare() {
    m_Square = MakeVBO(*m_Device, {{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}},
                       std::vector(4, Vector3f{0, 0, -1}), {{0, 0}, {0, 1}, {1, 1}, {1, 0}},
                       {0, 1, 2, 0, 2, 3}, m_SquareRange);
}

ColorRGBA32 ShaderStage::ReadMiddle() const {
    ColorRGBA32 pixel;
    m_Device->ReadPixelsRGBA(kSize / 2, kSize / 2, 1, 1, &pixel.r);
    return pixel;
}

Image ShaderStage::ReadPicture() const {
    Image image(kSize, kSize, kTextureFormatRGBA32);
    m_Device->ReadPixelsRGBA(0, 0, kSize, kSize, image.GetPixels());
    return image;
}

Texture2D* ShaderStage::MakeTexture(const ColorRGBAf& color) {
    Texture2D* texture = NewObject<Texture2D>();
    texture->Initialize(1, 1, kTextureFormatRGBA32, false);
    texture->SetPixel(0, 0, 0, color);
    texture->Apply(false);
    return texture;
}
