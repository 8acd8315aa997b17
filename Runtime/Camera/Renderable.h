#pragma once

#include <cstdint>
#include <string>

class Shader;

// Draws itself between the objects of every camera's render queue, at the places that it has with the render
// manager. A replacement shader, null for none, comes with the tag by which its sub-shaders are chosen.
class Renderable {
 public:
    virtual void Render(int32_t queue, Shader* replacementShader, const std::string& replacementTag) = 0;
    // Before a camera looks for what it sees.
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
