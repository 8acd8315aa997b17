#include "Runtime/Camera/RenderManager.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Camera/Camera.h"

IMPLEMENT_ENGINE_CLASS(RenderManager)

RenderManager& GetRenderManager() { return *static_cast<RenderManager*>(GetManagerBySlot(kRenderManagerSlot)); }

void RenderManager::SetWindowRects(const Rectf& windowRect) { m_WindowRect = windowRect; }
