// Renderings that scripts request outside the regular camera loop.

#include "External/lumishade/Library/IntShader.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/RenderQueue.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Camera/ViewportMapping.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/Cubemap.h"
#include "Runtime/Graphics/RenderTexture.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Utilities/Report.h"

namespace {

// The render state that a request interrupts. Scripts may destroy any of its objects in the meantime.
class CameraRenderStateBackup {
 public:
    void Save() {
        const Material::LastSetPass& last = Material::GetLastSetPass();
        m_Material = last.material;
        m_Shader = last.shader;
        m_SubShader = last.subShader;
        m_Pass = last.pass;
        m_Viewport = gGfxDevice->GetViewport();
        m_Target = RenderTexture::GetActive();
        m_Camera = GetRenderManager().GetCurrentCamera();
        m_InterruptedQueue = RenderQueue::GetCurrent();
        gGfxDevice->PushMatrices();
    }

    void Restore() {
        Camera* camera = m_Camera;
        GetRenderManager().SetCurrentCamera(camera);
        if (camera) camera->SetupRenderState({});
        Material* material = m_Material;
        Shader* shader = m_Shader;
        if (m_InterruptedQueue) m_InterruptedQueue->SetupCurrentObject();
        // Applying a script pass again would call the script that may have requested this very rendering.
        const Lumishade::Pass* pass =
            shader ? shader->GetParsedShader().GetPass(m_SubShader, m_Pass) : nullptr;
        if (material && pass && pass->OnlySetsState())
            material->SetPassWithShader(m_Pass, *shader, m_SubShader);
        RenderTexture::SetActive(m_Target);
        gGfxDevice->SetViewport(m_Viewport);
        gGfxDevice->PopMatrices();
    }

 private:
    PPtr<Material> m_Material;
    PPtr<Shader> m_Shader;
    int32_t m_SubShader = 0;
    int32_t m_Pass = 0;
    RectInt m_Viewport;
    PPtr<RenderTexture> m_Target;
    PPtr<Camera> m_Camera;
    // Set when a script pass made the request; the queue is then further down the call stack.
    const RenderQueue* m_InterruptedQueue = nullptr;
};

}  // namespace

void Camera::Render(bool dontRestore, Shader* replacementShader, const std::string& replacementTag) {
    Renderer::ProcessPendingUpdates();
    CameraRenderStateBackup backup;
    if (!dontRestore) backup.Save();
    GetRenderManager().SetCurrentCamera(this);
    RefreshAutomaticAspect();
    if (!m_TargetTexture && HasView()) GetRenderManager().KeepRequestedView(RoundRectToInt(GetPixelRect()));
    Cull(true, GetPosition());
    RenderCamera(kRenderDisabledCamera | kSetTargetAndViewport, replacementShader, replacementTag);
    if (!dontRestore) backup.Restore();
}

bool Camera::RenderToCubemap(const Cubemap* cubemap, int32_t) {
    if (!cubemap) {
        ReportError("Cubemap is null");
    } else if (cubemap->GetFormat() != kTextureFormatARGB32 && cubemap->GetFormat() != kTextureFormatRGB24) {
        ReportError("Unsupported cubemap format - needs to be ARGB32 or RGB24", cubemap);
    }
    return false;
}

bool Camera::RenderToCubemapRT(const RenderTexture& texture, int32_t) {
    if (!texture.IsCubemap()) ReportError("Render texture must be a cubemap", &texture);
    return false;
}
