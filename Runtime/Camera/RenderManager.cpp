#include "Runtime/Camera/RenderManager.h"

#include "Runtime/BaseClasses/ManagerContext.h"

IMPLEMENT_ENGINE_CLASS(RenderManager)

RenderManager& GetRenderManager() { return *static_cast<RenderManager*>(GetManagerBySlot(kRenderManagerSlot)); }
