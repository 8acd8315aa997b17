#pragma once

#include <memory>
#include <string>

#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/BaseClasses/TextAsset.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Shaders/OrvelPropertySheet.h"
#include "Runtime/Utilities/IntrusiveList.h"

class IntShader;
class PropertySheet;
class Texture;
class VertexChannelBindings;

// A shader's source and its parsed form. An unusable source falls back to the error shader, so that there is
// always something to draw with.
class Shader : public TextAsset {
    ENGINE_CLASS(Shader, TextAsset, 48)
    ENGINE_FIELDS

    explicit Shader(ObjectCreationMode mode);
    ~Shader() override;
    void Withdraw() override;

    void OnDataReady(DataReadyMode mode) override;
    const std::string& GetName() const override;
    // Returns false if the source is unusable.
    bool SetScriptText(const std::string& text) override;
    std::string GetScriptClassName() const override { return GetName(); }

    IntShader& GetParsedShader() const { return *m_Parsed; }
    bool IsSupported() const;
    // Parses the source again if ShaderClearAll has discarded the parsed form.
    void ParseWhenNeeded();

    // Applies a pass. Returns false if the pass does not exist or draws nothing.
    bool SetPass(int32_t subShader, int32_t pass);
    // The sheet that the next SetPass draws with.
    void SetActiveSheet(PropertySheet* sheet);
    std::unique_ptr<PropertySheet> CreateRuntimeProperties() const;

    // The material gets the static properties now and whenever they change.
    void AddMaterialUser(Material& material);
    const OrvelPropertySheet& GetDefaultProperties() const { return m_DefaultProperties; }
    OrvelPropertySheet& GetDefaultProperties() { return m_DefaultProperties; }

    std::string GetTag(const std::string& tag, bool firstSubShaderOnly,
                       const std::string& defaultValue) const;
    // The first sub-shader whose tag has exactly this value, or -1.
    int32_t FindSubShaderWithTag(const std::string& tag, const std::string& value) const;
    // The mesh channels that the sub-shader reads, one bit each. Positions are always included.
    uint32_t GetSubShaderChannelMask(int32_t subShader) const;
    void NotifyBecameVisible();
    void NotifyBecameInvisible();

    // Properties that all materials of the shader share.
    ColorRGBAf GetStaticColor(FastPropertyName name) const;
    float GetStaticFloat(FastPropertyName name) const;
    Texture* GetStaticTexture(FastPropertyName name) const;
    void SetStaticColor(FastPropertyName name, const ColorRGBAf& color);
    void SetStaticFloat(FastPropertyName name, float value);
    void SetStaticTexture(FastPropertyName name, Texture* texture);

    // The shader and sub-shader of the pass that was set last.
    static Shader* GetCurrent();
    static int32_t GetCurrentSubShader();

 private:
    friend void ShaderClearAll();

    void Parse(const std::string& text);
    void PostParse();
    void ForgetParsedShader();

    // Null while the error shader is used instead.
    std::unique_ptr<IntShader> m_OwnParsed;
    IntShader* m_Parsed;
    bool m_NeedsParse = false;
    OrvelPropertySheet m_DefaultProperties;
    OrvelPropertySheet m_StaticProperties;
    IntrusiveList<Material> m_Users;
};

// The hidden shader of materials that have none.
Shader* GetDefaultShader();

// Parses all shaders again.
void ShaderClearAll();

// Sub-shaders above this level of detail are not chosen, unless a shader has a maximum of its own.
void SetGlobalMaximumShaderLOD(int32_t lod);

// Which mesh channels feed the pass that was applied last.
const VertexChannelBindings& GetCurrentPassChannelBindings();
