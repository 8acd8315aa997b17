#include "Runtime/Camera/ScriptDrawing.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Mono/ManagedWrapper.h"
#include "Runtime/Mono/MonoBehaviour.h"

// After the queues of all materials.
static constexpr int32_t kScriptQueue = 5000;

bool ScriptDrawing::IsWantedBy(const MonoBehaviour& script) {
    return script.GetCallback(kScriptOnRenderObject) || script.GetCallback(kScriptOnRenderImage);
}

ScriptDrawing::ScriptDrawing(MonoBehaviour& script) : m_Script(script) {
    if (m_Script.GetCallback(kScriptOnRenderObject)) GetRenderManager().AddRenderable(*this, kScriptQueue);
    if (!m_Script.GetCallback(kScriptOnRenderImage)) return;
    m_Camera = FindSibling<Camera>(m_Script);
    if (Camera* camera = m_Camera) camera->GetImageFilters().AddFilter(*this);
}

ScriptDrawing::~ScriptDrawing() {
    // The last scripts may outlive the manager, and the camera may be gone before the script.
    if (PeekManagerBySlot(kRenderManagerSlot)) GetRenderManager().RemoveRenderable(*this);
    Camera* camera = ObjectCast<Camera>(InstanceIDToObject(m_Camera.GetInstanceID()));
    if (camera) camera->GetImageFilters().RemoveFilter(*this);
}

void ScriptDrawing::Render(int32_t queue, Shader*, const std::string&) {
    void* arguments[] = {&queue};
    m_Script.CallScriptMethod(m_Script.GetCallback(kScriptOnRenderObject), arguments);
}

void ScriptDrawing::RenderImage(RenderTexture* source, RenderTexture* destination) {
    void* arguments[] = {GetOrCreateManagedWrapper(source), GetOrCreateManagedWrapper(destination)};
    m_Script.CallScriptMethod(m_Script.GetCallback(kScriptOnRenderImage), arguments);
}

// Returns -1 for a script that is being destroyed.
int32_t ScriptDrawing::GetSortIndex() {
    const GameObject* gameObject = m_Script.GetGameObject();
    return gameObject ? gameObject->GetComponentIndex(&m_Script) : -1;
}
