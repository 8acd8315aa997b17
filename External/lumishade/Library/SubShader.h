#pragma once

#include <memory>
#include <string>
#include <vector>

#include "External/lumishade/Library/Pass.h"

namespace Lumishade {

// One way to draw an object: passes that are drawn one after the other.
class SubShader : public ShaderState {
 public:
    explicit SubShader(const ShaderState& parent) : ShaderState(parent) {}
    // Copies the passes too.
    SubShader(const SubShader& other);

    void SetPasses(std::vector<std::shared_ptr<Pass>> passes);
    const std::vector<std::shared_ptr<Pass>>& GetPasses() const { return m_Passes; }
    // Excludes the shadow passes that the device cannot run.
    int32_t GetSupportedPassCount() const { return m_SupportedPassCount; }

    // Prepares every pass. Only shadow passes may fail.
    bool IsSupported();
    // Pass names are upper case.
    std::vector<std::shared_ptr<Pass>> FindPassesByName(const std::string& name) const;
    // Replaces each UsePass with the passes that it names.
    void ResolveUsePasses();

    void ComputeChannelBindings(VertexChannelBindings& complete, bool& needsScreenGrab) override;

 private:
    std::vector<std::shared_ptr<Pass>> m_Passes;
    int32_t m_SupportedPassCount = 0;
};

}  // namespace Lumishade
