#include "Runtime/Camera/Pipeline.h"

#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(Pipeline)
IMPLEMENT_ENGINE_CLASS(PipelineManager)

template <class Context>
void Pipeline::Transfer(Context& transfer) {
    Super::Transfer(transfer);
}
IMPLEMENT_ENGINE_FIELDS(Pipeline)

template <class Context>
void PipelineManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
}
IMPLEMENT_ENGINE_FIELDS(PipelineManager)
