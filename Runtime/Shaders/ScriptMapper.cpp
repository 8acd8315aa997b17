#include "Runtime/Shaders/ScriptMapper.h"

#include <array>
#include <utility>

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

// Whom a shader belongs to: the scene that is played, the game, or a level that is not being played.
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

Shader* ScriptMapper::LookupShaderByName(const std::string& name, const Shader* referrer) const {
    using enum ShaderOwner;
    std::array owners{kScene, kGame, kOtherLevel};
    // A shader that all levels share outlives each of them. With a level's shader in it, it would look in all
    // others as it does there.
    if (referrer && FindOwner(referrer->GetInstanceID()) == kGame) std::swap(owners[0], owners[1]);
    for (const ShaderOwner owner : owners) {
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
