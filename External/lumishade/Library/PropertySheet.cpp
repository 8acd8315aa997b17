#include "External/lumishade/Library/PropertySheet.h"

#include <string>
#include <unordered_map>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/PropertyRevision.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Utilities/Report.h"

uint32_t gPropertyRevision = 0;

namespace {

const char* const kBuiltinMatrixNames[kBuiltinMatrixCount] = {"_Object2World", "_World2Object",
                                                              "_Object2Light0", "_SpotlightProjectionMatrix0",
                                                              "_SpotlightProjectionMatrixB0"};

const char* const kBuiltinVectorNames[kBuiltinVectorCount - kObjectSpaceCameraPos] = {
    "_ObjectSpaceCameraPos",
    "_LightColor0",
    "_LightHackedDiffuse0",
    "_ModelLightColor0",
    "_SpecularLightColor0",
    "_ObjectSpaceLightPos0",
    "_ObjectCenterModelLightColor0",
    "_PPLAmbient",
    "_SceneAmbient",
    "_MultiModelAmbient",
    "_MultiAmbient",
    "_ModelAmbient",
    "_AddFog",
    "_MultiplyFog"};

using RowNames = std::array<FastPropertyName, 4>;

// The names under which a matrix's rows are set.
const RowNames& GetRowNames(FastPropertyName matrix) {
    static std::unordered_map<int32_t, RowNames> names;
    const auto [entry, isNew] = names.try_emplace(matrix.index);
    if (isNew)
        for (int row = 0; row < 4; ++row)
            entry->second[row].Init(matrix.GetName() + "_" + std::to_string(row));
    return entry->second;
}

FastPropertyName GetBuiltinMatrixName(int32_t matrix) {
    static const std::array<FastPropertyName, kBuiltinMatrixCount> names = [] {
        std::array<FastPropertyName, kBuiltinMatrixCount> result;
        for (int32_t i = 0; i < kBuiltinMatrixCount; ++i) result[i].Init(kBuiltinMatrixNames[i]);
        return result;
    }();
    return names[matrix];
}

FastPropertyName GetBuiltinVectorName(int32_t vector) {
    if (vector < kObjectSpaceCameraPos) return GetRowNames(GetBuiltinMatrixName(vector / 4))[vector % 4];
    static const std::array<FastPropertyName, kBuiltinVectorCount> names = [] {
        std::array<FastPropertyName, kBuiltinVectorCount> result;
        for (int32_t i = kObjectSpaceCameraPos; i < kBuiltinVectorCount; ++i)
            result[i].Init(kBuiltinVectorNames[i - kObjectSpaceCameraPos]);
        return result;
    }();
    return names[vector];
}

Vector4f GetRow(const Matrix4x4f& matrix, int row) {
    return {matrix.Get(row, 0), matrix.Get(row, 1), matrix.Get(row, 2), matrix.Get(row, 3)};
}

float& GetComponent(Vector4f& vector, int32_t component) {
    float* const components[] = {&vector.x, &vector.y, &vector.z, &vector.w};
    return *components[component];
}

template <class Value>
void Assign(Value& place, const Value& value) {
    if (place == value) return;
    place = value;
    ++gPropertyRevision;
}

template <class Value>
void Assign(std::map<FastPropertyName, Value>& values, FastPropertyName name, const Value& value) {
    const auto [entry, isNew] = values.try_emplace(name, value);
    if (isNew)
        ++gPropertyRevision;
    else
        Assign(entry->second, value);
}

template <class Map>
auto* Find(Map& values, FastPropertyName name) {
    const auto entry = values.find(name);
    return entry == values.end() ? nullptr : &entry->second;
}

const char* GetDimensionName(TextureDimension dimension) {
    static const char* const names[] = {"NONE", "1D", "2D", "3D", "cubemap", "2D rectangle", "any"};
    return names[dimension];
}

PropertySheet* s_GlobalSheets[3] = {};

}  // namespace

PropertySheet* GetGlobalPropertySheet(int32_t index) {
    return s_GlobalSheets[index];
}

void SetGlobalPropertySheet(int32_t index, PropertySheet* sheet) {
    if (s_GlobalSheets[index] == sheet) return;
    s_GlobalSheets[index] = sheet;
    ++gPropertyRevision;
}

PropertySheet::~PropertySheet() {
    for (IntShader& shader : activeIn) shader.SetActiveSheet(nullptr);
    // A new sheet may be allocated at the same address.
    ++gPropertyRevision;
}

const float* PropertySheet::FindFloat(FastPropertyName name) const {
    return Find(m_Floats, name);
}

const Vector4f* PropertySheet::FindVector(FastPropertyName name) const {
    return Find(m_Vectors, name);
}

const Matrix4x4f* PropertySheet::FindMatrix(FastPropertyName name) const {
    return Find(m_Matrices, name);
}

TexEnv* PropertySheet::FindTexEnv(FastPropertyName name) {
    TextureEntry* entry = Find(m_Textures, name);
    return entry ? &entry->texEnv : nullptr;
}

const TexEnv* PropertySheet::FindTexEnv(FastPropertyName name) const {
    const TextureEntry* entry = Find(m_Textures, name);
    return entry ? &entry->texEnv : nullptr;
}

float PropertySheet::GetFloat(FastPropertyName name) const {
    const float* value = FindFloat(name);
    return value ? *value : 0;
}

const Vector4f& PropertySheet::GetVector(FastPropertyName name) const {
    const Vector4f* value = FindVector(name);
    return value ? *value : Vector4f::zero;
}

bool PropertySheet::HasProperty(FastPropertyName name) const {
    return FindFloat(name) || FindVector(name) || FindMatrix(name) || FindTexEnv(name);
}

void PropertySheet::SetFloat(FastPropertyName name, float value) {
    Assign(m_Floats, name, value);
}

void PropertySheet::SetVector(FastPropertyName name, float x, float y, float z, float w) {
    Assign(m_Vectors, name, Vector4f{x, y, z, w});
}

void PropertySheet::SetVectorValue(FastPropertyName name, const Vector4f& value) {
    Assign(m_Vectors, name, value);
}

void PropertySheet::SetVectorComponent(FastPropertyName name, int32_t component, float value) {
    Vector4f vector = GetVector(name);
    GetComponent(vector, component) = value;
    Assign(m_Vectors, name, vector);
}

void PropertySheet::SetMatrix(FastPropertyName name, const Matrix4x4f& value) {
    const RowNames& rows = GetRowNames(name);
    for (int row = 0; row < 4; ++row) Assign(m_Vectors, rows[row], GetRow(value, row));
    Assign(m_Matrices, name, value);
}

PropertySheet::TextureEntry& PropertySheet::GetOrCreateTexture(FastPropertyName name) {
    const auto [entry, isNew] = m_Textures.try_emplace(name);
    if (isNew) ++gPropertyRevision;
    return entry->second;
}

TexEnv& PropertySheet::GetOrCreateTexEnv(FastPropertyName name) {
    return GetOrCreateTexture(name).texEnv;
}

void PropertySheet::SetTexEnv(FastPropertyName name, const TexturePropertyDesc& desc) {
    m_Textures.erase(name);
    m_Textures.try_emplace(name, desc);
    ++gPropertyRevision;
}

TexEnv& PropertySheet::SetTexture(FastPropertyName name, Texture* texture) {
    TextureEntry& entry = GetOrCreateTexture(name);
    TexEnv& texEnv = entry.texEnv;
    entry.texelSize = nullptr;
    if (!texture) {
        texEnv.SetTexture(0, 0, kTextureDimensionNone);
        return texEnv;
    }

    const TextureDimension dimension = texture->GetDimension();
    texEnv.SetTexture(texture->GetInstanceID(), texture->GetGLTextureName(), dimension);
    if (dimension == kTextureDimensionRectangle) {
        AddTexelSizeProperty(name, entry);
        const Vector2f texelSize = texture->GetTexelSize();
        Assign(*entry.texelSize, {texelSize.x, texelSize.y, static_cast<float>(texture->GetGLWidth()),
                                  static_cast<float>(texture->GetGLHeight())});
    }

    const TextureDimension declared = texEnv.GetDeclaredDimension();
    if (declared != kTextureDimensionAny && declared != dimension)
        ReportError(std::string("Error assigning ") + GetDimensionName(dimension) + " texture to " +
                    GetDimensionName(declared) + " texture property '" + name.GetName() +
                    "': Dimensions must match");
    return texEnv;
}

void PropertySheet::SetTextureWithScaleOffset(FastPropertyName name, Texture* texture, const Vector2f& scale,
                                              const Vector2f& offset) {
    TexEnv& texEnv = SetTexture(name, texture);
    // Set without a texture too: a script may assign one later.
    texEnv.SetOffset(offset.x, offset.y);
    texEnv.SetScale(scale.x, scale.y);
}

void PropertySheet::SetTextureScale(FastPropertyName name, float x, float y) {
    GetOrCreateTexEnv(name).SetScale(x, y);
}

void PropertySheet::SetTextureOffset(FastPropertyName name, float x, float y) {
    GetOrCreateTexEnv(name).SetOffset(x, y);
}

void PropertySheet::SetTextureRotation(FastPropertyName name, float degrees) {
    GetOrCreateTexEnv(name).SetRotation(degrees);
}

void PropertySheet::SetTextureScaleOffsetComponent(FastPropertyName name, int32_t component, float value) {
    GetOrCreateTexEnv(name).SetScaleOffsetComponent(component, value);
}

void PropertySheet::AddTexelSizeProperty(FastPropertyName name, TextureEntry& entry) {
    if (entry.texelSize) return;
    const FastPropertyName texelSize(name.GetName() + "_TexelSize");
    entry.texelSize = &m_Vectors.try_emplace(texelSize, Vector4f{1, 1, 0, 0}).first->second;
    ++gPropertyRevision;
}

PropertySheet::BuiltinSlots& PropertySheet::GetSlots() {
    if (!m_Slots) m_Slots = std::make_unique<BuiltinSlots>();
    return *m_Slots;
}

void PropertySheet::CacheBuiltinVector(int32_t vector) {
    Vector4f& value = m_Vectors.try_emplace(GetBuiltinVectorName(vector), Vector4f{1, 0, 0, 0}).first->second;
    GetSlots()[vector] = &value;
}

void PropertySheet::CacheBuiltinMatrix(int32_t matrix) {
    m_Matrices.try_emplace(GetBuiltinMatrixName(matrix), Matrix4x4f::identity);
    for (int row = 0; row < 4; ++row) CacheBuiltinVector(4 * matrix + row);
}

void PropertySheet::SetBuiltinVector(int32_t vector, const Vector4f& value) {
    if (!m_Slots || !(*m_Slots)[vector]) CacheBuiltinVector(vector);
    Assign(*(*m_Slots)[vector], value);
}

void PropertySheet::CopyTexture(FastPropertyName name, const TextureEntry& other) {
    m_Textures.erase(name);
    TextureEntry& entry = m_Textures.try_emplace(name, other.texEnv).first->second;
    if (!other.texelSize) return;
    AddTexelSizeProperty(name, entry);
    *entry.texelSize = *other.texelSize;
}

void PropertySheet::CopyFrom(const PropertySheet& other) {
    m_Floats = other.m_Floats;
    m_Vectors = other.m_Vectors;
    m_Matrices = other.m_Matrices;
    for (const auto& [name, entry] : other.m_Textures) CopyTexture(name, entry);
    ++gPropertyRevision;
}

void PropertySheet::MergeFrom(const PropertySheet& other, bool overwrite) {
    const auto merge = [overwrite](auto& values, const auto& otherValues) {
        for (const auto& [name, value] : otherValues)
            if (overwrite || !values.contains(name)) Assign(values, name, value);
    };
    merge(m_Floats, other.m_Floats);
    merge(m_Vectors, other.m_Vectors);
    merge(m_Matrices, other.m_Matrices);
    for (const auto& [name, entry] : other.m_Textures)
        if (overwrite || !m_Textures.contains(name)) CopyTexture(name, entry);
    ++gPropertyRevision;
}

void PropertySheet::LerpProperties(const PropertySheet& from, const PropertySheet& to, float t) {
    for (const auto& [name, value] : from.m_Floats) SetFloat(name, value * (1 - t) + to.GetFloat(name) * t);
    for (const auto& [name, value] : from.m_Vectors)
        SetVectorValue(name, value * (1 - t) + to.GetVector(name) * t);
}
