#include "Runtime/GfxDevice/opengles/DeviceState.h"
#include "Runtime/Utilities/Report.h"

void GfxDeviceGLES::SetWorldMatrix(const Matrix4x4f& matrix) {
    m_WorldMatrix = matrix;
}

void GfxDeviceGLES::MultiplyWorldMatrix(const Matrix4x4f& matrix) {
    m_WorldMatrix.MultiplyAssign(matrix);
}

void GfxDeviceGLES::SetProjectionMatrix(const Matrix4x4f& matrix) {
    if (m_ProjectionMatrix == matrix) return;
    FlushRetainedDrawCalls();
    m_ProjectionMatrix = matrix;
}

// Pops a matrix. An empty stack is an error, and returns the current matrix.
static Matrix4x4f Pop(std::vector<Matrix4x4f>& stack, const Matrix4x4f& current) {
    if (stack.empty()) {
        ReportError("Matrix stack underflow: a pop has no matching push");
        return current;
    }
    const Matrix4x4f matrix = stack.back();
    stack.pop_back();
    return matrix;
}

void GfxDeviceGLES::PushWorldMatrix() {
    m_State->worldStack.push_back(m_WorldMatrix);
}

void GfxDeviceGLES::PopWorldMatrix() {
    SetWorldMatrix(Pop(m_State->worldStack, m_WorldMatrix));
}

void GfxDeviceGLES::PushMatrices() {
    PushWorldMatrix();
    m_State->projectionStack.push_back(m_ProjectionMatrix);
}

void GfxDeviceGLES::PopMatrices() {
    PopWorldMatrix();
    SetProjectionMatrix(Pop(m_State->projectionStack, m_ProjectionMatrix));
}

void GfxDeviceGLES::SetMirrorFlip(bool flip) {
    m_State->isMirrored = flip;
    UpdateFrontFace();
}

void GfxDeviceGLES::SetUserBackfaceFlip(bool flip) {
    m_State->isUserFlipped = flip;
    UpdateFrontFace();
}

void GfxDeviceGLES::UpdateFrontFace() {
    const bool isCounterclockwise = m_State->isMirrored != m_State->isUserFlipped;
    if (Changes(m_State->gl.isFrontCounterclockwise, isCounterclockwise))
        glFrontFace(isCounterclockwise ? GL_CCW : GL_CW);
}

void GfxDeviceGLES::SetNormalization(Normalization mode) {
    if (!Changes(m_State->gl.normalization, mode)) return;
    (mode == kNormalsRescaled ? glEnable : glDisable)(GL_RESCALE_NORMAL);
    (mode == kNormalsNormalized ? glEnable : glDisable)(GL_NORMALIZE);
}

void GfxDeviceGLES::LoadModelView(const Matrix4x4f& modelView) {
    std::optional<Matrix4x4f>& loaded = m_State->gl.loadedModelView;
    if (loaded == modelView) return;
    loaded = modelView;
    glMatrixMode(GL_MODELVIEW);
    glLoadMatrixf(modelView.m_Data);
}

// Rotates the image onto the screen's surface, which is portrait in every orientation.
static Matrix4x4f GetScreenRotation(Platform::Orientation orientation) {
    static constexpr float kSines[] = {0, 0, -1, 1};
    static constexpr float kCosines[] = {1, -1, 0, 0};
    const float sine = kSines[orientation - Platform::kPortrait],
                cosine = kCosines[orientation - Platform::kPortrait];
    Matrix4x4f rotation = Matrix4x4f::identity;
    rotation.Get(0, 0) = rotation.Get(1, 1) = cosine;
    rotation.Get(1, 0) = sine;
    rotation.Get(0, 1) = -sine;
    return rotation;
}

void GfxDeviceGLES::LoadProjection() {
    GLState& gl = m_State->gl;
    const Platform::Orientation orientation = GetTargetOrientation();
    if (gl.loadedProjection == m_ProjectionMatrix && gl.loadedOrientation == orientation) return;
    gl.loadedProjection = m_ProjectionMatrix;
    gl.loadedOrientation = orientation;
    const Matrix4x4f turned = GetScreenRotation(orientation) * m_ProjectionMatrix;
    glMatrixMode(GL_PROJECTION);
    glLoadMatrixf(turned.m_Data);
}

// The GL texture matrix for the input that SetVertexArrays feeds to the unit.
static Matrix4x4f GetTextureMatrix(const TextureTransform& transform, const Matrix4x4f& modelView,
                                   const Matrix4x4f& objectToVertices) {
    const Matrix4x4f& matrix = transform.isIdentity ? Matrix4x4f::identity : transform.matrix;
    switch (transform.texGen) {
        case kTexGenObjectLinear: {
            Matrix4x4f verticesToObject;
            InvertMatrix4x4Affine(objectToVertices, verticesToObject);
            return matrix * verticesToObject;
        }
        case kTexGenEyeLinear:
            return matrix * modelView;
        case kTexGenSphereMap: {
            // Approximates a sphere map: the eye-space normal's x and y, from -1..1 to 0..1.
            Matrix4x4f toBall = Matrix4x4f::identity;
            toBall.SetScale({0.5f, 0.5f, 0.5f});
            toBall.SetTranslation({0.5f, 0.5f, 0});
            Matrix4x4f rotation = Matrix4x4f::identity;
            for (int column = 0; column < 3; ++column) {
                const Vector3f axis = NormalizeVector3fSafe(modelView.GetAxis(column));
                rotation.Get(0, column) = axis.x;
                rotation.Get(1, column) = axis.y;
                rotation.Get(2, column) = axis.z;
            }
            return matrix * toBall * rotation;
        }
        default:
            return matrix;
    }
}

void GfxDeviceGLES::LoadTextureMatrices(const Matrix4x4f& modelView, const Matrix4x4f& objectToVertices) {
    GLState& gl = m_State->gl;
    for (int32_t i = 0; i < gl.enabledUnits; ++i) {
        TextureUnit& unit = gl.units[i];
        const Matrix4x4f matrix =
            GetTextureMatrix(unit.transform.value_or(TextureTransform{}), modelView, objectToVertices);
        if (unit.loadedMatrix == matrix) continue;
        unit.loadedMatrix = matrix;
        UseTextureUnit(i);
        glMatrixMode(GL_TEXTURE);
        glLoadMatrixf(matrix.m_Data);
    }
}
