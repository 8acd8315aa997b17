#pragma once

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/ImageFilters.h"
#include "Runtime/Camera/Renderable.h"

class MonoBehaviour;

// Calls a script's OnRenderObject after each camera's scene, and its OnRenderImage as an image filter of the
// camera on the same game object.
class ScriptDrawing : public Renderable, public ImageFilter {
 public:
    static bool IsWantedBy(const MonoBehaviour& script);

    explicit ScriptDrawing(MonoBehaviour& script);
    ScriptDrawing(const ScriptDrawing&) = delete;
    ~ScriptDrawing();

    void Render(int32_t queue, Shader* replacementShader, const std::string& replacementTag) override;
    void PreCull() override {}
    void RenderImage(RenderTexture* source, RenderTexture* destination) override;
    int32_t GetSortIndex() override;

 private:
    MonoBehaviour& m_Script;
    // The camera whose image the script filters.
    PPtr<Camera> m_Camera;
};
