#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "External/lumishade/Library/PropertyDeclaration.h"
#include "External/lumishade/Library/SubShader.h"

// One shader text in parsed form.
class IntShader {
 public:
    IntShader();
    IntShader(const IntShader&) = delete;
    IntShader& operator=(const IntShader&) = delete;
    ~IntShader();

    // What the parser found, piece by piece.
    void SetName(const std::string& name) { m_Name = name; }
    void SetFallbackName(const std::string& name) { m_FallbackName = name; }
    void SetFallbackOff() { m_IsFallbackOff = true; }
    void SetPropertyLists(const PropertyDeclarations& defaults, const PropertyDeclarations& statics);
    void AddSubShader(std::unique_ptr<Lumishade::SubShader> subShader);

    // After parsing: adds the fallback's sub-shaders and drops those that the device cannot run.
    void ResolveFallbackAndSubShaders();
    // Takes the first sub-shader within the maximum level of detail, or the last.
    void ChooseSubShader();
    // -1 leaves it to the global maximum.
    void SetMaximumLOD(int32_t lod);
    int32_t GetMaximumLOD() const { return m_MaximumLOD; }

    const std::string& GetName() const { return m_Name; }
    const std::string& GetFallbackName() const { return m_FallbackName; }
    bool IsFallbackOff() const { return m_IsFallbackOff; }
    const std::vector<std::unique_ptr<Lumishade::SubShader>>& GetSubShaders() const { return m_SubShaders; }
    // Null when there is no such sub-shader or pass.
    Lumishade::SubShader* GetSubShader(int32_t index) const;
    Lumishade::Pass* GetPass(int32_t subShader, int32_t pass) const;
    int32_t GetChosenSubShader() const { return m_ChosenSubShader; }
    int32_t GetRenderQueue() const { return m_RenderQueue; }
    bool UsesGrabPass() const { return m_UsesGrabPass; }
    bool IgnoresProjectors() const { return m_IgnoresProjectors; }
    bool HasScriptPass() const { return m_HasScriptPass; }
    // The tag in the first sub-shader that has it, or in the very first alone.
    const std::string& GetTag(const std::string& name, bool firstSubShaderOnly,
                              const std::string& defaultValue) const;

    PropertySheet& GetDefaultSheet() { return *m_DefaultSheet; }
    const PropertySheet& GetStaticSheet() const { return *m_StaticSheet; }
    std::unique_ptr<PropertySheet> CreateProperties() const;
    // The sheet that is searched first: a material's while it is drawn.
    void SetActiveSheet(PropertySheet* sheet);
    const PropertySheet* GetActiveSheet() const { return m_ActiveSheet; }

    // The properties as a pass of this shader sees them: the active sheet's, then the engine's. Neutral
    // values where nobody has the property.
    float GetFloat(FastPropertyName name) const;
    const Vector4f& GetVector(FastPropertyName name) const;
    const Matrix4x4f& GetMatrix(FastPropertyName name) const;
    // A property without a texture gives the engine's texture of its default name.
    TexEnv& GetTexEnv(FastPropertyName name) const;
    struct TextureInfo {
        int32_t dimension;
        int32_t texGen;
    };
    // -1 and -1 where nobody has the property.
    TextureInfo GetTexEnvDimensionAndTexGen(FastPropertyName name) const;

 private:
    void BuildSheets();
    void AppendFallback();
    template <class Finder>
    auto* FindInSheets(Finder find) const;

    std::string m_Name;
    std::string m_FallbackName;
    std::vector<std::unique_ptr<Lumishade::SubShader>> m_SubShaders;
    PropertyDeclarations m_Defaults;
    PropertyDeclarations m_Statics;
    std::unique_ptr<PropertySheet> m_DefaultSheet;
    std::unique_ptr<PropertySheet> m_StaticSheet;
    PropertySheet* m_ActiveSheet = nullptr;
    // In the active sheet's list of the shaders that it is active in.
    IntrusiveListNode<IntShader> m_ActiveSheetNode{this};
    int32_t m_MaximumLOD = -1;
    int32_t m_ChosenSubShader = 0;
    int32_t m_RenderQueue = 2000;
    bool m_IsFallbackOff = false;
    bool m_UsesGrabPass = false;
    bool m_IgnoresProjectors = false;
    bool m_HasScriptPass = false;
};

// The shader through which all properties are looked up.
extern IntShader* gCurrentShader;

// Null, after its reports, when the text is no shader or none that the device can run.
std::unique_ptr<IntShader> ParseShader(const std::string& source);

// The name that a text gives its shader; empty when the text does not begin like one.
std::string ReadShaderName(const std::string& source);
// The default values in a text's Properties block. Needs neither a device nor the shaders that it refers to.
std::unique_ptr<PropertySheet> ReadShaderDefaults(const std::string& source);

// The parsed form of the shader asset of that name, which is loaded and parsed when it has to be. Null when
// there is none. Defined with the shader assets.
IntShader* FindParsedShaderByName(const std::string& name);

// Understands «Transparent» and «Geometry+1». False, with the value unchanged, for a text that names no
// queue.
bool ParseRenderQueue(const std::string& text, int32_t& value);
