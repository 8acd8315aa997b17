#include "Runtime/Camera/RenderLayers/FlareLayer.h"

#include <utility>

#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/ObjectRenderState.h"
#include "Runtime/Camera/RenderLayers/Flare.h"
#include "Runtime/Camera/RenderLayers/FlareManager.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Shaders/EngineMaterial.h"
#include "Runtime/Shaders/Shader.h"

IMPLEMENT_ENGINE_CLASS(FlareLayer)

static const FastPropertyName kFlareTexture("_FlareTexture");

void FlareLayer::AddToManager() {
    if (const Camera* camera = FindSibling<Camera>(*this)) {
        m_Camera = camera->GetInstanceID();
        GetFlareManager().AddCamera(m_Camera);
    }
    Super::AddToManager();
}

void FlareLayer::RemoveFromManager() {
    GetFlareManager().RemoveCamera(std::exchange(m_Camera, 0));
    Super::RemoveFromManager();
}

static Material& GetFlareMaterial() {
    static EngineMaterial material(
        "Shader \"__Builtin/Flare\" { SubShader { Tags {\"RenderType\"=\"Overlay\"} ZWrite Off ZTest Always "
        "Fog {Mode Off} Cull Off Blend One One ColorMask RGB "
        "BindChannels { Bind \"vertex\", vertex Bind \"color\", color Bind \"texcoord\", texcoord0 } "
        "Pass { SetTexture [_FlareTexture] { combine previous * texture } } } }");
    return material.Get();
}

static Vector3f GetViewPosition(const FlareSource& source, const Camera& camera) {
    const Matrix4x4f& view = camera.GetWorldToCameraMatrix();
    if (!source.isDirectional) return view.MultiplyPoint3(source.position);
    // A directional source is placed towards the light, just beyond the near plane.
    return view.MultiplyVector3(-source.position) * (2 * camera.GetNear());
}

void FlareLayer::DrawFlares(Shader* replacementShader, const std::string& replacementTag) const {
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    Material& material = GetFlareMaterial();
    int32_t subShader;
    Shader* shader =
        ResolveReplacementShader(*material.GetShader(), replacementShader, replacementTag, subShader);
    if (!shader || !camera) return;

    GetFlareManager().UpdateVisibility(*camera);
    gGfxDevice->PushWorldMatrix();
    gGfxDevice->LoadIdentityWorld();
    gGfxDevice->SetPolygonOffsetBias(0, 0);
    bool isPassSet = false;
    const Texture* currentTexture = nullptr;
    for (const auto& [source, visibility] : GetFlareManager().GetVisibleFlares(*camera)) {
        const Flare* flare = source.flare;
        if (!flare) continue;
        Texture* texture = flare->GetTexture();
        if (!isPassSet || texture != currentTexture) {
            material.GetProperties().SetTexture(kFlareTexture, texture);
            if (!material.SetPassWithShader(0, *shader, subShader)) break;
            isPassSet = true;
            currentTexture = texture;
        }
        flare->Draw(GetViewPosition(source, *camera), visibility * source.brightness, source.color);
    }
    gGfxDevice->PopWorldMatrix();
}
