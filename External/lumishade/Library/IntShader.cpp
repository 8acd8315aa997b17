#include "External/lumishade/Library/IntShader.h"

#include <algorithm>
#include <cstdlib>

#include "External/lumishade/Library/LumishadeLibrary.h"
#include "External/lumishade/Library/LumishadeScanner.h"
#include "Runtime/Utilities/Report.h"

using Lumishade::Pass;
using Lumishade::SubShader;

IntShader* gCurrentShader = nullptr;

IntShader::IntShader() {
    BuildSheets();
}

IntShader::~IntShader() {
    if (gCurrentShader == this) gCurrentShader = nullptr;
}

void IntShader::BuildSheets() {
    m_DefaultSheet = CreateSheetFromDeclarations(m_Defaults);
    m_StaticSheet = CreateSheetFromDeclarations(m_Statics);
    SetActiveSheet(m_DefaultSheet.get());
}

void IntShader::SetActiveSheet(PropertySheet* sheet) {
    m_ActiveSheetNode.Unlink();
    m_ActiveSheet = sheet;
    if (sheet) sheet->activeIn.Append(m_ActiveSheetNode);
}

void IntShader::SetPropertyLists(const PropertyDeclarations& defaults, const PropertyDeclarations& statics) {
    MergePropertyDeclarations(m_Defaults, defaults);
    MergePropertyDeclarations(m_Statics, statics);
    BuildSheets();
}

void IntShader::AddSubShader(std::unique_ptr<SubShader> subShader) {
    m_SubShaders.push_back(std::move(subShader));
}

std::unique_ptr<PropertySheet> IntShader::CreateProperties() const {
    auto sheet = std::make_unique<PropertySheet>();
    sheet->CopyFrom(*m_DefaultSheet);
    return sheet;
}

SubShader* IntShader::GetSubShader(int32_t index) const {
    return static_cast<size_t>(index) < m_SubShaders.size() ? m_SubShaders[index].get() : nullptr;
}

Pass* IntShader::GetPass(int32_t subShaderIndex, int32_t passIndex) const {
    const SubShader* subShader = GetSubShader(subShaderIndex);
    if (!subShader || static_cast<size_t>(passIndex) >= subShader->GetPasses().size()) return nullptr;
    return subShader->GetPasses()[passIndex].get();
}

const std::string& IntShader::GetTag(const std::string& name, bool firstSubShaderOnly,
                                     const std::string& defaultValue) const {
    for (const auto& subShader : m_SubShaders) {
        if (const std::string* value = subShader->FindTag(name)) return *value;
        if (firstSubShaderOnly) break;
    }
    return defaultValue;
}

// Returns the first non-null result of `find`, trying the sheets in lookup order.
template <class Finder>
auto* IntShader::FindInSheets(Finder find) const {
    for (PropertySheet* sheet : {GetGlobalPropertySheet(kObjectPropertySheet), m_ActiveSheet,
                                 GetGlobalPropertySheet(1), GetGlobalPropertySheet(0)}) {
        if (!sheet) continue;
        if (auto* value = find(*sheet)) return value;
    }
    return decltype(find(*m_ActiveSheet)){};
}

float IntShader::GetFloat(FastPropertyName name) const {
    const float* value = FindInSheets([name](const PropertySheet& sheet) { return sheet.FindFloat(name); });
    return value ? *value : 0;
}

const Vector4f& IntShader::GetVector(FastPropertyName name) const {
    const Vector4f* value =
        FindInSheets([name](const PropertySheet& sheet) { return sheet.FindVector(name); });
    return value ? *value : Vector4f::zero;
}

const Matrix4x4f& IntShader::GetMatrix(FastPropertyName name) const {
    const Matrix4x4f* value =
        FindInSheets([name](const PropertySheet& sheet) { return sheet.FindMatrix(name); });
    return value ? *value : Matrix4x4f::identity;
}

TexEnv& IntShader::GetTexEnv(FastPropertyName name) const {
    PropertySheet* const globals = GetGlobalPropertySheet(0);
    if (TexEnv* own = m_ActiveSheet ? m_ActiveSheet->FindTexEnv(name) : nullptr) {
        if (own->HasTexture()) return *own;
        if (TexEnv* standIn = globals ? globals->FindTexEnv(own->GetDefaultTexture()) : nullptr)
            return *standIn;
    }
    for (PropertySheet* sheet : {GetGlobalPropertySheet(1), globals})
        if (TexEnv* texEnv = sheet ? sheet->FindTexEnv(name) : nullptr) return *texEnv;
    static TexEnv none;
    return none;
}

IntShader::TextureInfo IntShader::GetTexEnvDimensionAndTexGen(FastPropertyName name) const {
    const TexEnv* texEnv =
        FindInSheets([name](const PropertySheet& sheet) { return sheet.FindTexEnv(name); });
    return texEnv ? TextureInfo{texEnv->GetDimension(), texEnv->GetTexGen()}
                  : TextureInfo{kTextureDimensionUnknown, kTexGenUnknown};
}

// The fallback already includes the sub-shaders of its own fallback.
void IntShader::AppendFallback() {
    if (m_FallbackName.empty()) return;
    const IntShader* fallback = FindParsedShaderByName(m_FallbackName);
    if (!fallback) {
        PrintConsole("Shader '%s': fallback shader '%s' not found\n", GetLumishadeShaderName().c_str(),
                     m_FallbackName.c_str());
        return;
    }
    for (const auto& subShader : fallback->m_SubShaders)
        AddSubShader(std::make_unique<SubShader>(*subShader));
}

void IntShader::ResolveFallbackAndSubShaders() {
    AppendFallback();
    for (const auto& subShader : m_SubShaders) subShader->ResolveUsePasses();

    gCurrentShader = this;
    BuildSheets();
    std::erase_if(m_SubShaders, [](const auto& subShader) { return !subShader->IsSupported(); });

    m_UsesGrabPass = false;
    VertexChannelBindings scratch;
    for (const auto& subShader : m_SubShaders) subShader->ComputeChannelBindings(scratch, m_UsesGrabPass);
}

bool ParseRenderQueue(const std::string& text, int32_t& value) {
    struct Queue {
        const char* name;
        int32_t value;
    };
    static const Queue queues[] = {{"BACKGROUND", kBackgroundQueue},
                                   {"GEOMETRY", kGeometryQueue},
                                   {"TRANSPARENT", kTransparentQueue},
                                   {"OVERLAY", kOverlayQueue}};

    const std::string upper = ToUpperCopy(text);
    for (const Queue& queue : queues) {
        if (!StartsWith(upper, queue.name)) continue;
        const char* const rest = upper.c_str() + std::char_traits<char>::length(queue.name);
        char* end = nullptr;
        const long offset = std::strtol(rest, &end, 10);
        if (*rest != '\0' && end == rest) continue;
        constexpr long kFarthest = 1'000'000'000;
        value = queue.value + static_cast<int32_t>(std::clamp(offset, -kFarthest, kFarthest));
        return true;
    }
    return false;
}

void IntShader::ChooseSubShader() {
    const int32_t maximumLOD = m_MaximumLOD == -1 ? GetGlobalMaximumLOD() : m_MaximumLOD;
    const auto fits = [maximumLOD](const auto& subShader) { return subShader->lod <= maximumLOD; };
    const auto first = std::ranges::find_if(m_SubShaders, fits);
    const auto chosenPlace = first == m_SubShaders.end() ? m_SubShaders.end() - 1 : first;
    m_ChosenSubShader = static_cast<int32_t>(chosenPlace - m_SubShaders.begin());
    const SubShader& chosen = **chosenPlace;

    m_RenderQueue = kGeometryQueue;
    if (const std::string* queue = chosen.FindTag("QUEUE"); queue && !ParseRenderQueue(*queue, m_RenderQueue))
        ReportError("Undefined Queue: '" + *queue + "'");

    const std::string* ignoresProjectors = chosen.FindTag("IGNOREPROJECTOR");
    m_IgnoresProjectors = ignoresProjectors && CompareStringsNoCase(*ignoresProjectors, "true") == 0;

    m_HasScriptPass = std::ranges::any_of(chosen.GetPasses(), &Pass::IsScriptPass);

    // A replacement shader draws with any of its sub-shaders, not only the chosen one.
    for (const auto& subShader : m_SubShaders)
        for (const std::shared_ptr<Pass>& pass : subShader->GetPasses()) pass->ParseLightModeTags();
}

void IntShader::SetMaximumLOD(int32_t lod) {
    if (lod == m_MaximumLOD) return;
    m_MaximumLOD = lod;
    ChooseSubShader();
}
