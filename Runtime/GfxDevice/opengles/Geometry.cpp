#include "Runtime/GfxDevice/opengles/DeviceState.h"
#include "Runtime/GfxDevice/opengles/DynamicVBO.h"
#include "Runtime/Utilities/Report.h"

namespace {

// A software driver draws in threads of its own, which would otherwise wait until it has transformed the
// vertices of the whole frame.
constexpr size_t kTrianglesPerFlush = 20000;

enum VertexArray { kVertexArray = 0, kNormalArray = 1, kColorArray = 2, kTexCoordArray = 3 };

// The address of a channel in the first vertex, or its offset if the vertices are in a GL buffer.
const uint8_t* GetChannel(const VertexSource& source, VertexChannel channel) {
    return source.vertices + GetInterleavedOffset(source.channelMask, channel);
}

// The channel bound to a target, or kChannelNone if the vertices lack it.
VertexChannel GetSourceChannel(const VertexSource& source, const VertexChannelBindings& bindings,
                               int32_t target) {
    const VertexChannel channel = bindings.GetSource(target);
    return channel != kChannelNone && (source.channelMask >> channel & 1) ? channel : kChannelNone;
}

// OpenGL ES cannot generate coordinates, so positions or normals are fed through the texture matrix instead.
VertexChannel GetTexCoordChannel(const VertexSource& source, const VertexChannelBindings& bindings,
                                 int32_t stage, TexGenMode texGen) {
    switch (texGen) {
        case kTexGenObjectLinear:
        case kTexGenEyeLinear:
            return kChannelVertex;
        case kTexGenSphereMap:
            return source.channelMask & 1u << kChannelNormal ? kChannelNormal : kChannelNone;
        case kTexGenCubeReflect:
        case kTexGenCubeNormal:
            ReportError("TexGen cube modes are not supported by OpenGLES!");
            [[fallthrough]];
        default:
            return GetSourceChannel(source, bindings, kTargetTexCoord0 + stage);
    }
}

}  // namespace

void GfxDeviceGLES::SetVertexArrays(const VertexSource& source, const VertexChannelBindings& bindings) {
    GLState& gl = m_State->gl;
    const GLsizei stride = static_cast<GLsizei>(source.stride);
    glBindBuffer(GL_ARRAY_BUFFER, source.buffer);
    uint32_t arrays = 1u << kVertexArray;
    glVertexPointer(3, GL_FLOAT, stride, GetChannel(source, kChannelVertex));
    if (GetSourceChannel(source, bindings, kTargetNormal) != kChannelNone) {
        arrays |= 1u << kNormalArray;
        glNormalPointer(GL_FLOAT, stride, GetChannel(source, kChannelNormal));
    }
    if (GetSourceChannel(source, bindings, kTargetColor) != kChannelNone) {
        arrays |= 1u << kColorArray;
        glColorPointer(4, GL_UNSIGNED_BYTE, stride, GetChannel(source, kChannelColor));
    }
    for (int32_t unit = 0; unit < gl.enabledUnits; ++unit) {
        const int32_t stage = gl.units[unit].stage.value_or(unit);
        if (stage == TextureCombiners::kClampsLight) continue;
        const TexGenMode texGen = gl.units[unit].transform ? gl.units[unit].transform->texGen : kTexGenNone;
        const VertexChannel channel = GetTexCoordChannel(source, bindings, stage, texGen);
        if (channel == kChannelNone) continue;
        arrays |= 1u << (kTexCoordArray + unit);
        glClientActiveTexture(GL_TEXTURE0 + unit);
        glTexCoordPointer(static_cast<GLint>(GetVertexChannelSize(channel) / sizeof(float)), GL_FLOAT, stride,
                          GetChannel(source, channel));
    }
    SwitchVertexArrays(arrays);
}

// Drawing with an array leaves the input's constant value undefined, so disabling the array restores it.
void GfxDeviceGLES::SwitchVertexArrays(uint32_t arrays) {
    GLState& gl = m_State->gl;
    const uint32_t changes = gl.enabledArrays ? *gl.enabledArrays ^ arrays : ~0u;
    gl.enabledArrays = arrays;
    if (changes == 0) return;
    const auto toggle = [&](int array, GLenum name) {
        if (!(changes >> array & 1)) return false;
        const bool isOn = arrays >> array & 1;
        (isOn ? glEnableClientState : glDisableClientState)(name);
        return !isOn;
    };
    toggle(kVertexArray, GL_VERTEX_ARRAY);
    if (toggle(kNormalArray, GL_NORMAL_ARRAY)) glNormal3f(0, 0, 1);
    if (toggle(kColorArray, GL_COLOR_ARRAY)) {
        const ColorRGBAf color = gl.color.value_or(ColorRGBAf{1, 1, 1, 1});
        glColor4f(color.r, color.g, color.b, color.a);
    }
    for (int32_t unit = 0; unit < gGraphicsCaps.textureUnits; ++unit) {
        if (!(changes >> (kTexCoordArray + unit) & 1)) continue;
        glClientActiveTexture(GL_TEXTURE0 + unit);
        if (toggle(kTexCoordArray + unit, GL_TEXTURE_COORD_ARRAY))
            glMultiTexCoord4f(GL_TEXTURE0 + unit, 0, 0, 0, 1);
    }
}

void GfxDeviceGLES::PrepareDraw(const VertexSource& vertices, const VertexChannelBindings& bindings,
                                const Matrix4x4f& modelView, const Matrix4x4f& objectToVertices) {
    LoadProjection();
    LoadModelView(modelView);
    LoadTextureMatrices(modelView, objectToVertices);
    SetVertexArrays(vertices, bindings);
}

void GfxDeviceGLES::FinishDraw(size_t triangles, size_t vertices) {
    ++m_Stats.drawCalls;
    m_Stats.triangles += static_cast<int32_t>(triangles);
    m_Stats.vertices += static_cast<int32_t>(vertices);
    m_TrianglesSinceFlush += triangles;
    if (m_TrianglesSinceFlush < kTrianglesPerFlush) return;
    glFlush();
    m_TrianglesSinceFlush = 0;
}

VBO* GfxDeviceGLES::CreateVBO() {
    return new VBO(*this);
}

void GfxDeviceGLES::DeleteVBO(VBO* vbo) {
    // A recorded draw may still use the buffer.
    FlushRetainedDrawCalls();
    delete vbo;
}

DynamicVBO& GfxDeviceGLES::GetDynamicVBO() {
    if (!m_DynamicVBO) m_DynamicVBO = std::make_unique<DynamicVBO>(*this);
    return *m_DynamicVBO;
}

void GfxDeviceGLES::BeginDynamicBatching(const Matrix4x4f& view) {
    m_State->batching.isRecording = true;
    m_State->batching.view = view;
}

void GfxDeviceGLES::EndDynamicBatching() {
    if (!m_State->batching.IsEmpty()) ReportError("!gRetainedVBODrawCalls.empty()");
    FlushRetainedDrawCalls();
    m_State->batching.isRecording = false;
}

GfxDeviceGLES::BatchingPause::BatchingPause(GfxDeviceGLES& device)
    : m_Device(device),
      m_WasRecording(device.m_State->batching.isRecording),
      m_View(device.m_State->batching.view) {
    device.FlushRetainedDrawCalls();
    device.EndDynamicBatching();
}

GfxDeviceGLES::BatchingPause::~BatchingPause() {
    if (m_WasRecording) m_Device.BeginDynamicBatching(m_View);
}

void GfxDeviceGLES::SetBatchingMatrix(const Matrix4x4f& matrix) {
    m_State->batching.matrix = matrix;
}

void GfxDeviceGLES::SetBatchingKey(int32_t key) {
    m_State->batching.key = key;
}

void GfxDeviceGLES::FlushRetainedDrawCalls() {
    if (m_State->batching.IsEmpty()) return;
    const GLState& gl = m_State->gl;
    const bool areScaled = gl.normalization.value_or(kNormalsUnchanged) != kNormalsUnchanged;
    // Generated texture coordinates depend on each mesh's own matrix.
    bool canMerge = !areScaled;
    for (int32_t unit = 0; unit < gl.enabledUnits; ++unit)
        canMerge &= gl.units[unit].transform.value_or(TextureTransform{}).texGen == kTexGenNone;
    m_State->batching.Flush(*this, areScaled, canMerge);
}
