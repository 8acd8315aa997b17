#include "Runtime/Export/BindField.h"
#include "Runtime/Filters/Lines/LineRenderer.h"
#include "Runtime/Filters/Lines/TrailRenderer.h"

static const InternalCalls s_LineRendererCalls([] {
    Bind<"OrvelEngine.LineRenderer::INTERNAL_CALL_SetWidth", &LineRenderer::SetWidth>();
    Bind<"OrvelEngine.LineRenderer::INTERNAL_CALL_SetColors", &LineRenderer::SetColors>();
    Bind<"OrvelEngine.LineRenderer::INTERNAL_CALL_SetVertexCount", &LineRenderer::SetVertexCount>();
    Bind<"OrvelEngine.LineRenderer::INTERNAL_CALL_SetPosition", &LineRenderer::SetPosition>();
    BindProperty<"OrvelEngine.LineRenderer", "useWorldSpace", &LineRenderer::GetUseWorldSpace,
                 &LineRenderer::SetUseWorldSpace>();
});

static const InternalCalls s_TrailRendererCalls([] {
    BindField<"OrvelEngine.TrailRenderer", "time", &TrailRenderer::time>();
    BindField<"OrvelEngine.TrailRenderer", "startWidth", &TrailRenderer::startWidth>();
    BindField<"OrvelEngine.TrailRenderer", "endWidth", &TrailRenderer::endWidth>();
    BindProperty<"OrvelEngine.TrailRenderer", "autodestruct", &TrailRenderer::GetAutodestruct,
                 &TrailRenderer::SetAutodestruct>();
});
