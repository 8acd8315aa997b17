#pragma once

// Inside the device only: the one header that knows OpenGL.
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

// Framebuffers are an extension of OpenGL ES 1.1, which the library does not export.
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
    int32_t mode;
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
        // GL keeps lights as the eye sees them: they have to be loaded again for each view.
        Matrix4x4f view;
        bool operator==(const Loaded&) const = default;
    };
    std::optional<Loaded> loaded;
    std::optional<bool> isEnabled;
};

struct TextureTransform {
    int32_t texGen = kTexGenNone;
    bool isIdentity = true;
    Matrix4x4f matrix = Matrix4x4f::identity;
    bool operator==(const TextureTransform&) const = default;
};

struct TextureUnit {
    std::optional<bool> isEnabled;
    std::optional<uint32_t> texture;
    std::optional<float> lodBias;
    std::optional<CombinerCode> colorCode;
    std::optional<CombinerCode> alphaCode;
    std::optional<ColorRGBAf> constantColor;
    std::optional<TextureTransform> transform = TextureTransform{};
    std::optional<Matrix4x4f> loadedMatrix;
    TexEnvStamp texEnv;
};

// What the device knows of the GL state. An empty value stands for one that GL may have changed.
struct GLState {
    std::optional<int32_t> depthFunction;
    std::optional<bool> depthWrites;
    std::optional<std::array<float, 2>> polygonOffset;
    std::optional<int32_t> colorMask;
    std::optional<int32_t> alphaFunction;
    std::optional<float> alphaReference;
    std::optional<int32_t> cullMode;
    std::optional<std::array<int32_t, 2>> blendFactors;
    std::optional<bool> lighting;
    std::optional<bool> colorMaterial;
    std::optional<MaterialState> material;
    std::optional<ColorRGBAf> color;
    std::optional<ColorRGBAf> ambient;
    std::optional<FogState> fog;
    std::optional<int32_t> normalization;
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
    // The projection, and how the phone was held when it was loaded.
    std::optional<Matrix4x4f> loadedProjection;
    int32_t loadedOrientation = 0;

    // Bits of the vertex arrays that are on: position, normal, colour, then the texture coordinates of each
    // unit.
    std::optional<uint32_t> enabledArrays;
};

// What immediate mode has gathered.
struct ImmediateVertices {
    struct Vertex {
        Vector3f position;
        ColorRGBA32 color;
        Vector2f texCoord;
    };
    int32_t mode = 0;
    bool hasColors = false;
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
