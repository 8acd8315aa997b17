#include "Runtime/Shaders/OrvelPropertySheet.h"

#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/Graphics/Texture.h"

void OrvelPropertySheet::AddMissingProperties(const OrvelPropertySheet& other) {
    m_TexEnvs.insert(other.m_TexEnvs.begin(), other.m_TexEnvs.end());
    m_Floats.insert(other.m_Floats.begin(), other.m_Floats.end());
    m_Colors.insert(other.m_Colors.begin(), other.m_Colors.end());
}

void OrvelPropertySheet::AddMissingFromSheet(const PropertySheet& sheet) {
    m_Floats.insert(sheet.GetFloats().begin(), sheet.GetFloats().end());
    for (const auto& [name, value] : sheet.GetVectors())
        m_Colors.try_emplace(name, ColorRGBAf{value.x, value.y, value.z, value.w});
    for (const auto& [name, entry] : sheet.GetTextures()) {
        const Matrix4x4f& matrix = entry.texEnv.GetMatrix();
        OrvelTexEnv saved;
        saved.m_Texture.SetInstanceID(entry.texEnv.GetTexture());
        saved.m_Scale = {matrix.Get(0, 0), matrix.Get(1, 1)};
        saved.m_Offset = {matrix.Get(0, 3), matrix.Get(1, 3)};
        m_TexEnvs.try_emplace(name, saved);
    }
}

void OrvelPropertySheet::EraseTexturesMissingFrom(const PropertySheet& sheet) {
    std::erase_if(m_TexEnvs, [&](const auto& entry) { return !sheet.FindTexEnv(entry.first); });
}

bool OrvelPropertySheet::ClearMismatchedTextures(const PropertySheet& sheet) {
    bool hasCleared = false;
    for (auto& [name, saved] : m_TexEnvs) {
        const TexEnv* texEnv = sheet.FindTexEnv(name);
        if (!texEnv || texEnv->GetDimension() == kTextureDimensionAny) continue;
        const Texture* texture = saved.m_Texture;
        if (!texture || texture->GetDimension() == texEnv->GetDimension()) continue;
        saved.m_Texture = {};
        hasCleared = true;
    }
    return hasCleared;
}

void OrvelPropertySheet::ApplyToSheet(PropertySheet& sheet) const {
    for (const auto& [name, value] : m_Floats)
        if (sheet.FindFloat(name)) sheet.SetFloat(name, value);
    for (const auto& [name, color] : m_Colors)
        if (sheet.FindVector(name)) sheet.SetVector(name, color.r, color.g, color.b, color.a);
    for (const auto& [name, saved] : m_TexEnvs)
        if (sheet.FindTexEnv(name))
            sheet.SetTextureWithScaleOffset(name, saved.m_Texture, saved.m_Scale, saved.m_Offset);
}
