#include <optional>
#include <utility>
#include "External/lumishade/Library/SpecialPasses.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/ScriptAssets.h"
#include "Runtime/Mono/ScriptFieldValues.h"
#include "Runtime/Mono/ScriptInvocation.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Shaders/Material.h"

namespace Lumishade {

// The pass whose OnCleanup is pending.
static ScriptPass* s_AppliedPass = nullptr;

ScriptPass::~ScriptPass() {
    if (s_AppliedPass == this) s_AppliedPass = nullptr;
    DestroyObjectNow(InstanceIDToObject(m_Script));
}

// Returns null unless a renderer component is being drawn.
static Renderer* GetDrawnRenderer() {
    const SceneNode* node = gCurrentVisibleRenderNode ? gCurrentVisibleRenderNode->sceneNode : nullptr;
    return node && !node->renderer->IsIntermediate() ? static_cast<Renderer*>(node->renderer) : nullptr;
}

// Creates the script if needed, and stores the material and the renderer in its first two fields. Returns
// null if the class does not exist.
MonoBehaviour* ScriptPass::Prepare(Renderer* drawn) {
    auto* script = ObjectCast<MonoBehaviour>(InstanceIDToObject(m_Script));
    if (!script) {
        script = CreateScriptInstanceByName(m_ScriptName);
        if (!script) return nullptr;
        script->SetHideFlags(kHideFlagsEngineOwned);
        m_Script = script->GetInstanceID();
    }
    if (!script->GetInstance()) return nullptr;

    const PPtr<Object> values[] = {Material::GetLastSetPass().material, drawn};
    const std::vector<ScriptField>& fields = GetScriptFieldLayout(script->GetScriptClass()).fields;
    for (size_t i = 0; i < std::size(values) && i < fields.size(); ++i)
        if (fields[i].kind == ScriptFieldKind::kReference && !fields[i].isArray)
            StoreScriptValue(fields[i], reinterpret_cast<char*>(script->GetInstance()) + fields[i].offset,
                             values[i]);
    return script;
}

std::optional<bool> ScriptPass::CallHook(const char* methodName, Renderer* drawn) {
    const MonoBehaviour* script = Prepare(drawn);
    if (!script) return false;
    MonoMethod* const method = script->FindScriptMethod(methodName);
    if (!method) return std::nullopt;
    // Tools parse shaders without a device.
    std::optional<GfxDeviceGLES::BatchingPause> pause;
    if (gGfxDevice) pause.emplace(*gGfxDevice);
    return ScriptObjectIsTrue(InvokeScriptMethodWithArgument(script->GetInstance(), method, nullptr, script));
}

bool ScriptPass::ApplyPass() {
    s_AppliedPass = this;
    gPassFinishCallback = [] {
        if (ScriptPass* pass = std::exchange(s_AppliedPass, nullptr))
            pass->CallHook("OnCleanup", GetDrawnRenderer());
    };
    return CallHook("OnApply", GetDrawnRenderer()).value_or(false);
}

void ScriptPass::BecameVisible() {
    CallHook("OnBecameVisible", GetDrawnRenderer());
}

void ScriptPass::BecameInvisible() {
    CallHook("OnBecameInvisible", GetDrawnRenderer());
}

bool ScriptPass::InitializeSupported() {
    return CallHook("OnIsSupported", nullptr).value_or(true);
}

std::shared_ptr<Pass> ScriptPass::Clone() const {
    return std::make_shared<ScriptPass>(*this);
}

}  // namespace Lumishade
