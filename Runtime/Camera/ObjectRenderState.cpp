#include "Runtime/Camera/ObjectRenderState.h"

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/RenderSettings.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Math/ColorVector.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"

static const FastPropertyName kColor("_Color");
static const FastPropertyName kFirstPass("_FirstPass");

void SetupObjectScale(TransformType transformType) {
    // A parent's scale may be uniform and its child's not: then rescaling is not enough.
    gGfxDevice->SetNormalization(transformType & kNonUniformScale ? kNormalsNormalized
                                 : transformType & kUniformScale  ? kNormalsRescaled
                                                                  : kNormalsUnchanged);
    gGfxDevice->SetMirrorFlip((transformType & kNegativeScale) != 0);
}

void SetupObjectMatrix(const Matrix4x4f& localToWorld, TransformType transformType) {
    gGfxDevice->MultiplyWorldMatrix(localToWorld);
    SetupObjectScale(transformType);
}

void SetupObjectMatrixFromTransform(const Transform& transform) {
    Matrix4x4f matrix;
    const TransformType transformType = transform.CalculateLocalToWorld(matrix);
    SetupObjectMatrix(matrix, transformType);
}

void DrawObjectNow(const Matrix4x4f& localToWorld, TransformType transformType,
                   const std::function<void()>& draw) {
    gGfxDevice->PushWorldMatrix();
    gGfxDevice->BeginDynamicBatching(gGfxDevice->GetWorldMatrix());
    gGfxDevice->SetBatchingMatrix(localToWorld);
    SetupObjectMatrix(localToWorld, transformType);
    draw();
    gGfxDevice->FlushRetainedDrawCalls();
    gGfxDevice->EndDynamicBatching();
    gGfxDevice->PopWorldMatrix();
    // A mirrored object must not turn the next camera's sky inside out.
    SetupObjectScale(kNoScale);
}

Shader* ResolveReplacementShader(Shader& materialShader, Shader* replacementShader,
                                 const std::string& replacementTag, int32_t& subShader) {
    subShader = 0;
    if (!replacementShader) {
        subShader = materialShader.GetParsedShader().GetChosenSubShader();
        return &materialShader;
    }
    if (replacementTag.empty()) return replacementShader;
    const std::string value = materialShader.GetTag(replacementTag, false, "");
    const int32_t match = value.empty() ? -1 : replacementShader->FindSubShaderWithTag(replacementTag, value);
    if (match == -1) return nullptr;
    subShader = match;
    return replacementShader;
}

void SetupPassAmbient(bool isFirstPass, const ColorRGBAf& materialColor) {
    PropertySheet& properties = *GetGlobalPropertySheet();
    gGfxDevice->SetDepthWriteMode2(isFirstPass);
    properties.SetFloat(kFirstPass, isFirstPass);
    if (isFirstPass) {
        const RenderSettings& settings = GetRenderSettings();
        const ColorRGBAf& ambient = settings.GetAmbientLight();
        properties.SetBuiltinVector(kMultiAmbient, ColorToVector(ambient));
        properties.SetBuiltinVector(kModelAmbient, ColorToVector(ambient * materialColor));
        properties.SetBuiltinVector(kAddFog, ColorToVector(settings.GetFogColor()));
        properties.SetBuiltinVector(kMultiplyFog, ColorToVector(settings.GetFogColor()));
        gGfxDevice->SetPolygonOffsetBias(0, 0);
    } else {
        for (BuiltinVector ambient : {kPPLAmbient, kMultiAmbient, kAddFog, kMultiModelAmbient})
            properties.SetBuiltinVector(ambient, Vector4f::zero);
        properties.SetBuiltinVector(kMultiplyFog, {1, 1, 1, 1});
        gGfxDevice->SetPolygonOffsetBias(gGraphicsCaps.additionalPassOffsetFactor,
                                         gGraphicsCaps.additionalPassOffsetUnits);
    }
}

void SetupPassAmbientForMaterial(int32_t pass, Material& material) {
    const Vector4f* color = material.GetProperties().FindVector(kColor);
    SetupPassAmbient(pass == 0, color ? VectorToColor(*color) : ColorRGBAf{1, 1, 1, 1});
}
