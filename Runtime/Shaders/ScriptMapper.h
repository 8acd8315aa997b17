#pragma once

#include <map>
#include <string>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/PPtr.h"

class Shader;

// Finds the game's shaders by name, for scripts and for shaders that refer to each other. A shader is read
// from its file when it is first asked for.
class ScriptMapper : public GlobalGameManager {
    ENGINE_CLASS(ScriptMapper, GlobalGameManager, 94)
    ENGINE_FIELDS

    using GlobalGameManager::GlobalGameManager;

    // `name` is the one declared in the shader's source.
    void AddShader(const Shader& shader, const std::string& name);
    // Called when a shader that was made at run time is destroyed.
    void ForgetShader(const Shader& shader);
    // The name is case-sensitive. Returns null if no shader has it. Of several, the scene's own comes first,
    // but for a `referrer` that all levels share it is the game's.
    Shader* LookupShaderByName(const std::string& name, const Shader* referrer = nullptr) const;

 private:
    std::map<PPtr<Shader>, std::string> m_Shaders;
};

ScriptMapper& FetchScriptMapper();
// Returns null before the manager is created.
ScriptMapper* FetchScriptMapperPtr();
