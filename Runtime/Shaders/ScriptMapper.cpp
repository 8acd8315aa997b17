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

namespace {

// Of several shaders with one name, the first kind here is the one that is meant.
enum class ShaderOwner { kScene, kGame, kOtherLevel };

}  // namespace

static ShaderOwner FindOwner(InstanceID shader) {
    const Object* loaded = InstanceIDToObject(shader);
    // Scripts have made it, or the level that is played has it for itself.
    if (loaded && !loaded->IsPersistent()) return ShaderOwner::kScene;
    if (!GetBuildSettings().IsLevelFile(GetPersistentManager()->GetPathName(shader)))
        return ShaderOwner::kGame;
    // What an added level has for itself stays in its file.
    return loaded ? ShaderOwner::kScene : ShaderOwner::kOtherLevel;
}

Shader* ScriptMapper::LookupShaderByName(const std::string& name) const {
    using enum ShaderOwner;
    for (const ShaderOwner owner : {kScene, kGame, kOtherLevel}) {
        // The game's own shaders stand before the engine's, which they may replace.
        for (const auto& [reference, shaderName] : m_Shaders) {
            if (shaderName != name || FindOwner(reference.GetInstanceID()) != owner) continue;
            if (Shader* shader = reference) return shader;
        }
    }
    return nullptr;
}

template <class Context>
void ScriptMapper::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Shaders, "m_Shaders", kMetaLookupTable);
}
IMPLEMENT_ENGINE_FIELDS(ScriptMapper)
