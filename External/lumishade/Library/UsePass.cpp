#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/LumishadeErrors.h"
#include "External/lumishade/Library/SpecialPasses.h"

namespace Lumishade {

bool UsePass::ResolveReferences(std::vector<std::shared_ptr<Pass>>& passes) {
    const size_t slash = m_Reference.rfind('/');
    if (slash == std::string::npos || slash == 0) {
        ReportLumishadeError("UsePass: unable to separate shader/passname part in '" + m_Reference + "'");
        return false;
    }
    const IntShader* shader = FindParsedShaderByName(m_Reference.substr(0, slash));
    const SubShader* subShader = shader ? shader->GetSubShader(0) : nullptr;
    if (!subShader) return false;
    for (const std::shared_ptr<Pass>& pass : subShader->FindPassesByName(m_Reference.substr(slash + 1)))
        passes.push_back(std::make_shared<PassReference>(pass));
    return true;
}

std::shared_ptr<Pass> UsePass::Clone() const {
    return std::make_shared<UsePass>(m_Reference);
}

PassReference::PassReference(const std::shared_ptr<Pass>& pass) : Pass(ShaderState()), m_Pass(pass) {
    name = ToUpperCopy(pass->name);
}

void PassReference::ComputeChannelBindings(VertexChannelBindings& complete, bool& needsScreenGrab) {
    m_Pass->ComputeChannelBindings(complete, needsScreenGrab);
}

std::shared_ptr<Pass> PassReference::Clone() const {
    return std::make_shared<PassReference>(m_Pass);
}

}  // namespace Lumishade
