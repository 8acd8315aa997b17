#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "External/lumishade/Library/PropertyDeclaration.h"
#include "External/lumishade/Library/SubShader.h"
#include "Runtime/Shaders/RenderQueues.h"

// The parsed form of a shader.
class IntShader {
 public:
    IntShader();
    IntShader(const IntShader&) = delete;
    IntShader& operator=(const IntShader&) = delete;
    ~IntShader();

    // The parser calls these.
    void SetName(const std::string& name) { m_Name = name; }
    void SetFallbackName(const std::string& name) { m_FallbackName = name; }
    void SetFallbackOff() { m_IsFallbackOff = true; }
    void SetPropertyLists(const PropertyDeclarations& defaults, const PropertyDeclarations& statics);
    void AddSubShader(std::unique_ptr<Lumishade::SubShader> subShader);

    // After parsing: adds the fallback's sub-shaders and drops those that the device cannot run.
    void ResolveFallbackAndSubShaders();
    // Chooses the first sub-shader within the maximum level of detail, or else the last.
    void ChooseSubShader();
    // -1 uses the global maximum.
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
    // The tag's value in the first sub-shader that has it, optionally searching only the first sub-shader.
    const std::string& GetTag(const std::string& name, bool firstSubShaderOnly,
                              const std::string& defaultValue) const;

    PropertySheet& GetDefaultSheet() { return *m_DefaultSheet; }
    const PropertySheet& GetStaticSheet() const { return *m_StaticSheet; }
    std::unique_ptr<PropertySheet> CreateProperties() const;
    // The sheet that is searched first: a material's while it is drawn.
    void SetActiveSheet(PropertySheet* sheet);
    const PropertySheet* GetActiveSheet() const { return m_ActiveSheet; }

    // These search the active sheet, then the global sheets, and return a neutral value for an unknown
    // property.
    float GetFloat(FastPropertyName name) const;
    const Vector4f& GetVector(FastPropertyName name) const;
    const Matrix4x4f& GetMatrix(FastPropertyName name) const;
    // A property without a texture returns the built-in texture that it names as its default.
    TexEnv& GetTexEnv(FastPropertyName name) const;
    struct TextureInfo {
        TextureDimension dimension;
        TexGenMode texGen;
    };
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
    // Links this shader into the active sheet's `activeIn` list.
    IntrusiveListNode<IntShader> m_ActiveSheetNode{this};
    int32_t m_MaximumLOD = -1;
    int32_t m_ChosenSubShader = 0;
    int32_t m_RenderQueue = kGeometryQueue;
    bool m_IsFallbackOff = false;
    bool m_UsesGrabPass = false;
    bool m_IgnoresProjectors = false;
    bool m_HasScriptPass = false;
};

// The shader through which all properties are looked up.
extern IntShader* gCurrentShader;

// Reports errors and returns null if the source is invalid or no sub-shader can run on the device.
std::unique_ptr<IntShader> ParseShader(const std::string& source);

// The name declared in a shader's source; empty if the source does not start with one.
std::string ReadShaderName(const std::string& source);
// The default values in a text's Properties block. Needs neither a device nor the shaders that it refers to.
std::unique_ptr<PropertySheet> ReadShaderDefaults(const std::string& source);

// The parsed form of the named shader asset, which is loaded and parsed on demand; null if there is none.
// Defined in Shader.cpp.
IntShader* FindParsedShaderByName(const std::string& name);

// Parses a queue tag such as "Transparent" or "Geometry+1". Returns false, and keeps `value`, for an unknown
// queue.
bool ParseRenderQueue(const std::string& text, int32_t& value);
