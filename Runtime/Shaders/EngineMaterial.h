#pragma once

#include <string>
#include <utility>

#include "Runtime/Shaders/Material.h"

// A material that the engine draws with, made from shader text when it is first needed. Scripts can find and
// destroy it or its shader; it is then made again.
class EngineMaterial {
 public:
    explicit EngineMaterial(std::string shaderText) : m_ShaderText(std::move(shaderText)) {}

    Material& Get();

 private:
    std::string m_ShaderText;
    PPtr<Material> m_Material;
    PPtr<Shader> m_Shader;
};
