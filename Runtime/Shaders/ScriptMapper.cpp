#include "Runtime/Shaders/ScriptMapper.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Shaders/Shader.h"

IMPLEMENT_ENGINE_CLASS(ScriptMapper)

ScriptMapper& FetchScriptMapper() {
    return *static_cast<ScriptMapper*>(GetManagerBySlot(kScriptMapperSlot));
}
ScriptMapper* FetchScriptMapperPtr() {
    return static_cast<ScriptMapper*>(PeekManagerBySlot(kScriptMapperSlot));
}

void ScriptMapper::AddShader(const Shader& shader, const std::string& name) {
    m_Shaders[&shader] = name;
}

void ScriptMapper::ForgetShader(const Shader& shader) {
    m_Shaders.erase(&shader);
}

// A level may have a shader for itself, which is in memory while that level is played.
static bool IsOfOtherLevel(InstanceID shader) {
    return !InstanceIDToObject(shader) &&
           GetBuildSettings().IsLevelFile(GetPersistentManager()->GetPathName(shader));
}

Shader* ScriptMapper::LookupShaderByName(const std::string& name) const {
    PPtr<Shader> ofOtherLevel;
    // What scripts have made comes first, then the game's own shaders, and last the engine's, which a game
    // may replace.
    for (const auto& [reference, shaderName] : m_Shaders) {
        if (shaderName != name) continue;
        if (IsOfOtherLevel(reference.GetInstanceID())) {
            ofOtherLevel = reference;
        } else if (Shader* shader = reference) {
            return shader;
        }
    }
    return ofOtherLevel;
}

template <class Context>
void ScriptMapper::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Shaders, "m_Shaders", kMetaLookupTable);
}
IMPLEMENT_ENGINE_FIELDS(ScriptMapper)
