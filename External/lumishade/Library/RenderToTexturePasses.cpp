#include "External/lumishade/Library/SpecialPasses.h"

void (*gPassFinishCallback)() = nullptr;

void RunPassFinishCallback() {
    if (!gPassFinishCallback) return;
    void (*const callback)() = gPassFinishCallback;
    gPassFinishCallback = nullptr;
    callback();
}

void ClearR2TTextureSizes() {}

namespace Lumishade {

bool R2TPass::InitializeSupported() {
    return false;
}

std::shared_ptr<Pass> R2TPass::Clone() const {
    return std::make_shared<R2TPass>(*this);
}

bool GrabPass::ApplyPass() {
    return false;
}

std::shared_ptr<Pass> GrabPass::Clone() const {
    return std::make_shared<GrabPass>(*this);
}

void GrabPass::ComputeChannelBindings(VertexChannelBindings& complete, bool& needsScreenGrab) {
    Pass::ComputeChannelBindings(complete, needsScreenGrab);
    needsScreenGrab = true;
}

bool OffScreenPass::ApplyPass() {
    return false;
}

std::shared_ptr<Pass> OffScreenPass::Clone() const {
    return std::make_shared<OffScreenPass>(*this);
}

}  // namespace Lumishade
