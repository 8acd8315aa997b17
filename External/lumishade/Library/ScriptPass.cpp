#include "External/lumishade/Library/SpecialPasses.h"

namespace Lumishade {

ScriptPass::~ScriptPass() = default;

bool ScriptPass::ApplyPass() {
    return false;
}

void ScriptPass::BecameVisible() {}

void ScriptPass::BecameInvisible() {}

bool ScriptPass::InitializeSupported() {
    return false;
}

std::shared_ptr<Pass> ScriptPass::Clone() const {
    return std::make_shared<ScriptPass>(*this);
}

}  // namespace Lumishade
