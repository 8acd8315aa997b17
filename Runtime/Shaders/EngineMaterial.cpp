#include "Runtime/Shaders/EngineMaterial.h"

#include "Runtime/Shaders/Shader.h"

Material& EngineMaterial::Get() {
    if (!m_Material || !m_Shader) {
        DestroyObjectNow(m_Material);
        DestroyObjectNow(m_Shader);
        m_Material = Material::CreateMaterialFromSource(m_ShaderText, kHideFlagsEngineOwned);
        m_Shader = m_Material->GetShader();
    }
    return *m_Material;
}
