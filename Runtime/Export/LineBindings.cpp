#include "Runtime/Export/BindField.h"
#include "Runtime/Filters/Lines/LineRenderer.h"
#include "Runtime/Filters/Lines/TrailRenderer.h"

static const InternalCalls s_LineRendererCalls([] {
    Bind<"OrvelEngine.LineRenderer::INTERNAL_CALL_SetWidth", &LineRenderer::SetWidth>();
    Bind<"OrvelEngine.LineRenderer::INTERNAL_CALL_SetColors", &LineRenderer::SetColors>();
    Bind<"OrvelEngine.LineRenderer::INTERNAL_CALL_SetVertexCount", &LineRenderer::SetVertexCount>();
    Bind<"OrvelEngine.LineRenderer::INTERNAL_CALL_SetPosition", &LineRenderer::SetPosition>();
    Bind<"OrvelEngine.LineRenderer::get_useWorldSpace", &LineRenderer::GetUseWorldSpace>();
    Bind<"OrvelEngine.LineRenderer::set_useWorldSpace", &LineRenderer::SetUseWorldSpace>();
});

static const InternalCalls s_TrailRendererCalls([] {
    BindField<"OrvelEngine.TrailRenderer", "time", &TrailRenderer::time>();
    BindField<"OrvelEngine.TrailRenderer", "startWidth", &TrailRenderer::startWidth>();
    BindField<"OrvelEngine.TrailRenderer", "endWidth", &TrailRenderer::endWidth>();
    Bind<"OrvelEngine.TrailRenderer::get_autodestruct", &TrailRenderer::GetAutodestruct>();
    Bind<"OrvelEngine.TrailRenderer::set_autodestruct", &TrailRenderer::SetAutodestruct>();
});
