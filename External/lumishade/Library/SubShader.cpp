#include "External/lumishade/Library/SubShader.h"

#include <algorithm>

namespace Lumishade {

SubShader::SubShader(const SubShader& other) : ShaderState(other) {
    for (const std::shared_ptr<Pass>& pass : other.m_Passes) m_Passes.push_back(pass->Clone());
    m_SupportedPassCount = static_cast<int32_t>(m_Passes.size());
}

void SubShader::SetPasses(std::vector<std::shared_ptr<Pass>> passes) {
    m_Passes = std::move(passes);
    m_SupportedPassCount = static_cast<int32_t>(m_Passes.size());
}

static bool IsShadowPass(const Pass& pass) {
    const std::string* lightMode = pass.FindTag("LIGHTMODE");
    return lightMode && (CompareStringsNoCase(*lightMode, "SHADOWCASTER") == 0 ||
                         CompareStringsNoCase(*lightMode, "SHADOWCOLLECTOR") == 0);
}

bool SubShader::IsSupported() {
    for (const std::shared_ptr<Pass>& pass : m_Passes) {
        if (pass->InitializeSupported()) continue;
        if (!IsShadowPass(*pass)) return false;
        --m_SupportedPassCount;
    }
    return true;
}

std::vector<std::shared_ptr<Pass>> SubShader::FindPassesByName(const std::string& wanted) const {
    std::vector<std::shared_ptr<Pass>> found;
    std::ranges::copy_if(m_Passes, std::back_inserter(found),
                         [&](const auto& pass) { return pass->name == wanted; });
    return found;
}

void SubShader::ResolveUsePasses() {
    std::vector<std::shared_ptr<Pass>> resolved;
    for (const std::shared_ptr<Pass>& pass : m_Passes) {
        std::vector<std::shared_ptr<Pass>> references;
        if (pass->ResolveReferences(references) && !references.empty())
            resolved.insert(resolved.end(), references.begin(), references.end());
        else
            resolved.push_back(pass);
    }
    SetPasses(std::move(resolved));
}

void SubShader::ComputeChannelBindings(VertexChannelBindings& complete, bool& needsScreenGrab) {
    channelBindings.Clear();
    for (const std::shared_ptr<Pass>& pass : m_Passes)
        pass->ComputeChannelBindings(channelBindings, needsScreenGrab);
    complete.Merge(channelBindings);
}

}  // namespace Lumishade
