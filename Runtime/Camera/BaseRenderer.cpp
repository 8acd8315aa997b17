#include "Runtime/Camera/BaseRenderer.h"

#include <utility>

#include "Runtime/Camera/Scene.h"
#include "Runtime/Utilities/Report.h"

void BaseRenderer::SetLightmapIndex(int32_t index) {
    const bool isValid = index >= -1 && index < kNoLightmap;
    if (!isValid) ReportError("Lightmap index must be less than 256");
    m_LightmapIndex = isValid && index != -1 ? static_cast<uint8_t>(index) : kNoLightmap;
}

void BaseRenderer::RemoveFromScene() {
    if (!m_SceneNode) return;
    const bool wasVisible = IsVisibleInScene();
    SceneNode* node = std::exchange(m_SceneNode, nullptr);
    node->scene->RemoveNode(node);
    if (wasVisible) OnBecameInvisible();
}

bool BaseRenderer::IsVisibleInScene() const {
    return m_SceneNode && m_SceneNode->visibleNode;
}
