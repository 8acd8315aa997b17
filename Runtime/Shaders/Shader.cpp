#include "Runtime/Shaders/Shader.h"

#include <utility>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/LumishadeLibrary.h"
#include "External/lumishade/Library/SpecialPasses.h"
#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/ScriptMapper.h"

using Lumishade::Pass;
using Lumishade::SubShader;

IMPLEMENT_ENGINE_CLASS(Shader)

template <class Context>
void Shader::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_DefaultProperties, "m_DefaultProperties");
    transfer.Transfer(m_StaticProperties, "m_StaticProperties");
    // The fallback is a dependency too, so the asset collector must see it.
    if constexpr (std::is_same_v<Context, PPtrVisitor>) {
        const ScriptMapper* const mapper = FetchScriptMapperPtr();
        const std::string& fallbackName = m_Parsed->GetFallbackName();
        PPtr<Shader> fallback;
        if (mapper && !fallbackName.empty()) fallback = mapper->LookupShaderByName(fallbackName, this);
        if (!fallback.IsNull()) transfer.Transfer(fallback, "m_Fallback", kMetaInternal);
    }
}
IMPLEMENT_ENGINE_FIELDS(Shader)

static Shader* s_Current = nullptr;
static int32_t s_CurrentSubShader = 0;
static Shader* s_DefaultShader = nullptr;
// The shader whose text is being parsed, and may refer to others.
static const Shader* s_Parsing = nullptr;

static std::vector<Shader*> GetLoadedShaders() {
    std::vector<Object*> objects;
    Object::FindAllDerivedObjects(Shader::kClassID, &objects);
    std::vector<Shader*> shaders;
    for (Object* object : objects) shaders.push_back(static_cast<Shader*>(object));
    return shaders;
}

Shader::Shader(ObjectCreationMode mode) : TextAsset(mode) {
    InitializeLumishade();
    ParseBuiltinShaders();
    m_Parsed = GetErrorShader();
    PostParse();
}

Shader::~Shader() {
    // Not in Withdraw: a pass that is being drawn goes on with its destroyed shader.
    if (s_Current == this) {
        s_Current = nullptr;
        s_CurrentSubShader = 0;
    }
}

void Shader::Withdraw() {
    if (s_DefaultShader == this) s_DefaultShader = nullptr;
    ScriptMapper* const mapper = FetchScriptMapperPtr();
    // Others can be read again from their files.
    const bool wasMadeAtRunTime = GetInstanceID() < 0;
    if (mapper && wasMadeAtRunTime) mapper->ForgetShader(*this);
    // A delayed destruction must not reach the shader that is read again with the same instance ID.
    if (PeekManagerBySlot(kDelayedCallManagerSlot)) GetDelayedCallManager().CancelAllCalls(*this);
    m_Users.Clear();
    Super::Withdraw();
}

void Shader::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    Parse(GetScriptText());
    PostParse();
}

const std::string& Shader::GetName() const {
    return m_Parsed->GetName();
}

bool Shader::SetScriptText(const std::string& text) {
    StoreScriptText(text);
    ForgetParsedShader();
    Parse(text);
    PostParse();
    // Shader.Find also finds shaders created at run time.
    ScriptMapper* const mapper = FetchScriptMapperPtr();
    if (mapper && IsSupported() && !IsPersistent()) mapper->AddShader(*this, GetName());
    return IsSupported();
}

void Shader::ForgetParsedShader() {
    m_Parsed = GetErrorShader();
    // One of its script passes may be what asked for this.
    if (m_OwnParsed) DestructionScope().ReleaseLater(std::move(m_OwnParsed));
}

void Shader::Parse(const std::string& text) {
    m_NeedsParse = false;
    // Parsing a text may load the shaders that it refers to, which are parsed meanwhile.
    const Shader* const outer = std::exchange(s_Parsing, this);
    std::unique_ptr<IntShader> parsed = ParseShader(text);
    s_Parsing = outer;
    ForgetParsedShader();
    m_OwnParsed = std::move(parsed);
    if (m_OwnParsed) m_Parsed = m_OwnParsed.get();
}

void Shader::ParseWhenNeeded() {
    if (!m_NeedsParse) return;
    Parse(GetScriptText());
    PostParse();
}

void Shader::PostParse() {
    m_Parsed->ChooseSubShader();
    m_DefaultProperties.AddMissingFromSheet(m_Parsed->GetDefaultSheet());
    m_StaticProperties.AddMissingFromSheet(m_Parsed->GetStaticSheet());
    m_StaticProperties.EraseTexturesMissingFrom(m_Parsed->GetStaticSheet());
}

bool Shader::IsSupported() const {
    return m_Parsed != GetErrorShader();
}

void Shader::SetActiveSheet(PropertySheet* sheet) {
    m_Parsed->SetActiveSheet(sheet);
}

std::unique_ptr<PropertySheet> Shader::CreateRuntimeProperties() const {
    return m_Parsed->CreateProperties();
}

bool Shader::SetPass(int32_t subShader, int32_t passIndex) {
    RunPassFinishCallback();
    Pass* const pass = m_Parsed->GetPass(subShader, passIndex);
    if (!pass) return false;
    s_Current = this;
    s_CurrentSubShader = subShader;
    // The material's properties must not change how the error shader looks.
    if (!IsSupported()) m_Parsed->SetActiveSheet(GetErrorShaderSheet());
    gCurrentShader = m_Parsed;
    return pass->ApplyPass();
}

void Shader::AddMaterialUser(Material& material) {
    material.GetProperties().MergeFrom(m_Parsed->GetStaticSheet(), true);
    m_Users.Append(material.m_ShaderUserNode);
}

std::string Shader::GetTag(const std::string& tag, bool firstSubShaderOnly,
                           const std::string& defaultValue) const {
    return m_Parsed->GetTag(tag, firstSubShaderOnly, defaultValue);
}

int32_t Shader::FindSubShaderWithTag(const std::string& tag, const std::string& value) const {
    const auto& subShaders = m_Parsed->GetSubShaders();
    for (size_t i = 0; i < subShaders.size(); ++i) {
        const std::string* found = subShaders[i]->FindTag(tag);
        if (found && *found == value) return static_cast<int32_t>(i);
    }
    return -1;
}

uint32_t Shader::GetSubShaderChannelMask(int32_t subShader) const {
    const SubShader* found = m_Parsed->GetSubShader(subShader);
    return (found ? found->GetChannelBindings().GetSourceMask() : 0) | 1u << kChannelVertex;
}

void Shader::NotifyBecameVisible() {
    for (const std::shared_ptr<Pass>& pass : m_Parsed->GetSubShader(0)->GetPasses()) pass->BecameVisible();
}

void Shader::NotifyBecameInvisible() {
    for (const std::shared_ptr<Pass>& pass : m_Parsed->GetSubShader(0)->GetPasses()) pass->BecameInvisible();
}

ColorRGBAf Shader::GetStaticColor(FastPropertyName name) const {
    const Vector4f& color = m_Parsed->GetStaticSheet().GetVector(name);
    return {color.x, color.y, color.z, color.w};
}

float Shader::GetStaticFloat(FastPropertyName name) const {
    return m_Parsed->GetStaticSheet().GetFloat(name);
}

Texture* Shader::GetStaticTexture(FastPropertyName name) const {
    const auto saved = m_StaticProperties.m_TexEnvs.find(name);
    return saved == m_StaticProperties.m_TexEnvs.end() ? nullptr : saved->second.m_Texture.Resolve();
}

void Shader::SetStaticColor(FastPropertyName name, const ColorRGBAf& color) {
    const auto saved = m_StaticProperties.m_Colors.find(name);
    if (saved == m_StaticProperties.m_Colors.end()) return;
    saved->second = color;
    MarkChanged();
    for (Material& user : m_Users) user.GetProperties().SetVector(name, color.r, color.g, color.b, color.a);
}

void Shader::SetStaticFloat(FastPropertyName name, float value) {
    if (const auto saved = m_StaticProperties.m_Floats.find(name);
        saved != m_StaticProperties.m_Floats.end()) {
        saved->second = value;
        MarkChanged();
    }
    for (Material& user : m_Users) user.GetProperties().SetFloat(name, value);
}

void Shader::SetStaticTexture(FastPropertyName name, Texture* texture) {
    if (const auto saved = m_StaticProperties.m_TexEnvs.find(name);
        saved != m_StaticProperties.m_TexEnvs.end()) {
        saved->second.m_Texture = texture;
        MarkChanged();
    }
    for (Material& user : m_Users) user.GetProperties().SetTexture(name, texture);
}

Shader* Shader::GetCurrent() {
    return s_Current;
}

int32_t Shader::GetCurrentSubShader() {
    return s_CurrentSubShader;
}

Shader* GetDefaultShader() {
    if (!s_DefaultShader) {
        s_DefaultShader = static_cast<Shader*>(ObjectFactory(Shader::kClassID, 0, kCreateRegistered));
        s_DefaultShader->SetHideFlags(kHideFlagsEngineOwned);
    }
    return s_DefaultShader;
}

void ShaderClearAll() {
    const std::vector<Shader*> shaders = GetLoadedShaders();
    for (Shader* shader : shaders) {
        if (!shader->IsSupported()) continue;
        shader->ForgetParsedShader();
        shader->m_NeedsParse = true;
    }
    for (Shader* shader : shaders) {
        if (shader == s_DefaultShader) continue;
        shader->Parse(shader->GetScriptText());
        shader->PostParse();
    }
}

void SetGlobalMaximumShaderLOD(int32_t lod) {
    if (lod == GetGlobalMaximumLOD()) return;
    SetGlobalMaximumLOD(lod);
    for (Shader* shader : GetLoadedShaders()) shader->GetParsedShader().ChooseSubShader();
}

const VertexChannelBindings& GetCurrentPassChannelBindings() {
    static const VertexChannelBindings none;
    return gCurrentPass ? gCurrentPass->GetChannelBindings() : none;
}

IntShader* FindParsedShaderByName(const std::string& name) {
    const ScriptMapper* const mapper = FetchScriptMapperPtr();
    Shader* const shader = mapper ? mapper->LookupShaderByName(name, s_Parsing) : nullptr;
    if (!shader) return nullptr;
    shader->ParseWhenNeeded();
    return &shader->GetParsedShader();
}
