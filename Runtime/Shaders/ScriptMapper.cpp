#include "Runtime/Shaders/ScriptMapper.h"

#include <algorithm>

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
    const auto named =
        std::ranges::find(m_Shaders, name, &std::pair<const PPtr<Shader>, std::string>::second);
    return named == m_Shaders.end() ? nullptr : named->first.Resolve();
}

template <class Context>
void ScriptMapper::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Shaders, "m_Shaders", kMetaLookupTable);
}
IMPLEMENT_ENGINE_FIELDS(ScriptMapper)
