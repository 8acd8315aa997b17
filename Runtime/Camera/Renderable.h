#pragma once

#include <cstdint>
#include <string>

class Shader;

// Something that draws itself in every camera's render queue, at the queues that it is registered for with
// the render manager. The replacement shader may be null; the tag selects its sub-shaders.
class Renderable {
 public:
    virtual void Render(int32_t queue, Shader* replacementShader, const std::string& replacementTag) = 0;
    // Called before each camera culls.
    virtual void PreCull() = 0;

 protected:
    ~Renderable() = default;
};

// Draws for one camera, before and after its scene.
class CameraRenderable {
 public:
    virtual void PreRender(Shader* replacementShader, const std::string& replacementTag) = 0;
    virtual void PostRender(Shader* replacementShader, const std::string& replacementTag) = 0;

 protected:
    ~CameraRenderable() = default;
};
