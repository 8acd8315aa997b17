#pragma once

#include <map>
#include <memory>
#include <string>

#include "Runtime/GfxDevice/DeviceLight.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/GfxDevice/opengles/VBO.h"
#include "Runtime/Images/Image.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"

class Texture2D;

// A device without a window and the built-in shaders, with a ball and a square to draw them on. The light and
// the viewer are in front.
class ShaderStage {
 public:
    ShaderStage();
    ~ShaderStage();

    // All built-in shaders by the names of their files. Those that others fall back on are read first.
    const std::map<std::string, Shader*>& GetShaders() const { return m_Shaders; }

    // Light of intensity 0.25 travels in the direction given; the ambient light is 0.2, which the device gets
    // halved.
    void Clear(const ColorRGBAf& color, const Vector3f& lightDirection);
    void DrawBall(Material& material) { Draw(material, *m_Ball, m_BallRange); }
    void DrawSquare(Material& material) { Draw(material, *m_Square, m_SquareRange); }
    ColorRGBA32 ReadMiddle() const;
    // The square part of the screen that is drawn on.
    Image ReadPicture() const;

    static constexpr int32_t kSize = 160;
    // Creates a texture of one colour.
    static Texture2D* MakeTexture(const ColorRGBAf& color);

 private:
    void Draw(Material& material, VBO& vbo, const DrawRange& range);
    void MakeBall();
    void MakeSquare();
    void LoadShaders();

    std::unique_ptr<GfxDeviceGLES> m_Device;
    VBO* m_Ball = nullptr;
    VBO* m_Square = nullptr;
    DrawRange m_BallRange;
    DrawRange m_SquareRange;
    std::map<std::string, Shader*> m_Shaders;
};
