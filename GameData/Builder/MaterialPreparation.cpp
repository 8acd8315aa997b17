#include "GameData/Builder/MaterialPreparation.h"

#include "External/lumishade/Library/IntShader.h"
#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/DataFilePlan.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"

// The properties of one type as they are written in the JSON file, an object by their names.
static const std::vector<JsonMember>& FindWritten(const JsonValue& fields, const char* type) {
    static const std::vector<JsonMember> none;
    const JsonValue* properties = fields.Find("m_SavedProperties");
    const JsonValue* written = properties ? properties->Find(type) : nullptr;
    return written ? written->members : none;
}

template <class Properties>
static void CheckNames(const std::vector<JsonMember>& written, const Properties& known, BuildInput& input) {
    for (const JsonMember& property : written) {
        if (known.contains(FastPropertyName(property.name.string))) continue;
        std::string names;
        for (const auto& [name, value] : known) names += (names.empty() ? "" : ", ") + name.GetName();
        input.AddWarning(property.name.place, "the material's shader has no \"" + property.name.string +
                                                  "\" here" + (names.empty() ? "" : ", only " + names));
    }
}

// A texture keeps the scale and offset that the shader's text gives it, unless the material has its own.
static void CompleteTextures(const std::vector<JsonMember>& written, const OrvelPropertySheet& defaults,
                             OrvelPropertySheet& saved) {
    for (const JsonMember& property : written) {
        const FastPropertyName name(property.name.string);
        const auto shaderTexture = defaults.m_TexEnvs.find(name);
        if (shaderTexture == defaults.m_TexEnvs.end() || property.value.kind != JsonKind::kObject) continue;
        OrvelTexEnv& texture = saved.m_TexEnvs[name];
        if (!property.value.Find("m_Scale")) texture.m_Scale = shaderTexture->second.m_Scale;
        if (!property.value.Find("m_Offset")) texture.m_Offset = shaderTexture->second.m_Offset;
    }
}

static void PrepareMaterial(Material& material, const JsonValue& fields, BuildInput& input) {
    const Shader& shader = *material.GetShader();
    OrvelPropertySheet defaults = shader.GetDefaultProperties();
    defaults.AddMissingFromSheet(*ReadShaderDefaults(shader.GetScriptText()));
    CheckNames(FindWritten(fields, "m_Floats"), defaults.m_Floats, input);
    CheckNames(FindWritten(fields, "m_Colors"), defaults.m_Colors, input);
    CheckNames(FindWritten(fields, "m_TexEnvs"), defaults.m_TexEnvs, input);

    OrvelPropertySheet& saved = material.GetSavedProperties();
    CompleteTextures(FindWritten(fields, "m_TexEnvs"), defaults, saved);
    // A material remembers what a script sets only under the names that it has saved, so it saves every
    // property of its shader.
    saved.AddMissingProperties(defaults);
}

void PrepareMaterials(const std::deque<DataFilePlan>& files, BuildInput& input) {
    for (const DataFilePlan& file : files)
        for (const PlannedObject& planned : file.objects)
            if (Material* material = ObjectCast<Material>(planned.object))
                PrepareMaterial(*material, planned.fields, input);
}
