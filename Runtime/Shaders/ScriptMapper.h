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

    // The name is the one that the shader's text gives it.
    void AddShader(const Shader& shader, const std::string& name);
    // For a shader that is being destroyed.
    void ForgetShader(const Shader& shader);
    // Null when there is none of exactly this name.
    Shader* LookupShaderByName(const std::string& name) const;

 private:
    std::map<PPtr<Shader>, std::string> m_Shaders;
};

ScriptMapper& FetchScriptMapper();
// Null when there is none yet.
ScriptMapper* FetchScriptMapperPtr();
