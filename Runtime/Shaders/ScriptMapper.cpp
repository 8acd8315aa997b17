#include "Runtime/Shaders/ScriptMapper.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Serialize/Transfer.h"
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

Shader* ScriptMapper::LookupShaderByName(const std::string& name) const {
    PPtr<Shader> found;
    for (const auto& [shader, shaderName] : m_Shaders) {
        if (shaderName != name) continue;
        found = shader;
        // Several levels may have a shader of this name. That of the current one, once loaded, is in memory.
        if (InstanceIDToObject(shader.GetInstanceID())) break;
    }
    return found;
}

template <class Context>
void ScriptMapper::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Shaders, "m_Shaders", kMetaLookupTable);
}
IMPLEMENT_ENGINE_FIELDS(ScriptMapper)
