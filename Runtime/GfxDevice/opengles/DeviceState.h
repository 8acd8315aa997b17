#pragma once

// Private to the device: this is its only header that includes OpenGL.
#include <GLES/gl.h>
#include <GLES/glext.h>

#include <array>
#include <optional>
#include <vector>

#include "Runtime/GfxDevice/DeviceLight.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/VertexChannelBindings.h"
#include "Runtime/GfxDevice/opengles/DynamicBatching.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Math/Vector2.h"

// Interleaved vertices in a GL buffer, or in memory with buffer 0.
struct VertexSource {
    uint32_t buffer = 0;
    const uint8_t* vertices = nullptr;
    uint32_t channelMask = 0;
    uint32_t stride = 0;
};

// Framebuffers are an extension of OpenGL ES 1.1, so the library does not export these functions.
struct FramebufferCalls {
    PFNGLGENFRAMEBUFFERSOESPROC genFramebuffers;
    PFNGLDELETEFRAMEBUFFERSOESPROC deleteFramebuffers;
    PFNGLBINDFRAMEBUFFEROESPROC bindFramebuffer;
    PFNGLCHECKFRAMEBUFFERSTATUSOESPROC checkFramebufferStatus;
    PFNGLFRAMEBUFFERTEXTURE2DOESPROC framebufferTexture2D;
    PFNGLFRAMEBUFFERRENDERBUFFEROESPROC framebufferRenderbuffer;
    PFNGLGENRENDERBUFFERSOESPROC genRenderbuffers;
    PFNGLDELETERENDERBUFFERSOESPROC deleteRenderbuffers;
    PFNGLBINDRENDERBUFFEROESPROC bindRenderbuffer;
    PFNGLRENDERBUFFERSTORAGEOESPROC renderbufferStorage;
};

struct FogState {
    FogMode mode;
    float start, end, density;
    ColorRGBAf color;
    bool operator==(const FogState&) const = default;
};

struct MaterialState {
    ColorRGBAf ambient, diffuse, specular, emission;
    float shininess;
    bool operator==(const MaterialState&) const = default;
};

struct LightUnit {
    struct Loaded {
        DeviceLight light;
        // GL stores lights in eye space, so they have to be reloaded when the view changes.
        Matrix4x4f view;
        bool operator==(const Loaded&) const = default;
    };
    std::optional<Loaded> loaded;
    std::optional<bool> isEnabled;
};

struct TextureTransform {
    TexGenMode texGen = kTexGenNone;
    bool isIdentity = true;
    Matrix4x4f matrix = Matrix4x4f::identity;
    bool operator==(const TextureTransform&) const = default;
};

struct TextureUnit {
    std::optional<bool> isEnabled;
    // As in TextureCombiners::Unit.
    std::optional<int32_t> stage;
    std::optional<uint32_t> texture;
    std::optional<float> lodBias;
    std::optional<CombinerCode> colorCode;
    std::optional<CombinerCode> alphaCode;
    std::optional<ColorRGBAf> constantColor;
    std::optional<TextureTransform> transform = TextureTransform{};
    std::optional<Matrix4x4f> loadedMatrix;
    TexEnvStamp texEnv;
};

// The cached GL state. An empty optional means that the value is unknown.
struct GLState {
    std::optional<CompareFunction> depthFunction;
    std::optional<bool> depthWrites;
    std::optional<std::array<float, 2>> polygonOffset;
    std::optional<ColorWriteMask> colorMask;
    std::optional<CompareFunction> alphaFunction;
    std::optional<float> alphaReference;
    std::optional<CullMode> cullMode;
    std::optional<std::array<BlendFactor, 2>> blendFactors;
    std::optional<bool> lighting;
    std::optional<bool> colorMaterial;
    std::optional<MaterialState> material;
    std::optional<ColorRGBAf> color;
    std::optional<ColorRGBAf> ambient;
    std::optional<FogState> fog;
    std::optional<Normalization> normalization;
    std::optional<bool> isFrontCounterclockwise;
    std::optional<bool> scissorEnabled;
    std::optional<RectInt> scissorRect;
    std::optional<RectInt> viewport;

    std::array<LightUnit, GfxDeviceGLES::kMaxLights> lights;
    std::array<TextureUnit, GfxDeviceGLES::kMaxTextureUnits> units;
    std::optional<int32_t> activeUnit;
    int32_t enabledUnits = 0;
    CombinerInputs combinerInputs;

    std::optional<Matrix4x4f> loadedModelView;
    // The loaded projection, and the screen orientation that it was rotated for.
    std::optional<Matrix4x4f> loadedProjection;
    Platform::Orientation loadedOrientation = Platform::kPortrait;

    // One bit for each enabled vertex array: position, normal, colour, then the texture coordinates of each
    // unit.
    std::optional<uint32_t> enabledArrays;
};

// The vertices collected between ImmediateBegin and ImmediateEnd.
struct ImmediateVertices {
    struct Vertex {
        Vector3f position;
        Vector2f texCoord;
    };
    DynamicRenderMode mode = kDrawQuads;
    Vertex next;
    std::vector<Vertex> vertices;
};

struct GfxDeviceGLES::State {
    GLState gl;
    FramebufferCalls framebuffers = {};
    uint32_t screenFramebuffer = 0;
    void (*present)() = nullptr;

    std::vector<Matrix4x4f> worldStack;
    std::vector<Matrix4x4f> projectionStack;
    std::array<float, 2> polygonOffsetBias = {0, 0};
    bool isMirrored = false;
    bool isUserFlipped = false;

    DynamicBatching batching;
    ImmediateVertices immediate;
};

template <class T>
bool GfxDeviceGLES::Changes(std::optional<T>& cached, const T& value) {
    if (cached == value) return false;
    FlushRetainedDrawCalls();
    cached = value;
    return true;
}
