#include "Runtime/GfxDevice/GraphicsCaps.h"

#include <algorithm>
#include <cstring>

#include "Runtime/GfxDevice/opengles/DeviceState.h"

GraphicsCaps gGraphicsCaps;

static std::string GetString(GLenum name) {
    const GLubyte* text = glGetString(name);
    return text ? reinterpret_cast<const char*>(text) : "";
}

static int32_t GetInteger(GLenum name) {
    GLint value = 0;
    glGetIntegerv(name, &value);
    return value;
}

void FillGraphicsCaps(GraphicsCaps& caps) {
    const std::string extensions = GetString(GL_EXTENSIONS) + " ";
    if (extensions == " ") return;
    const auto has = [&](const std::string& extension) {
        return extensions.find(extension + " ") != std::string::npos;
    };
    caps.renderer = GetString(GL_RENDERER);
    caps.vendor = GetString(GL_VENDOR);
    caps.version = GetString(GL_VERSION);
    caps.textureUnits = std::clamp(GetInteger(GL_MAX_TEXTURE_UNITS), 1, GfxDeviceGLES::kMaxTextureUnits);
    // A computer's driver offers sizes at which one atlas or render texture takes gigabytes.
    constexpr int32_t kLargestTextureSize = 4096;
    caps.maxTextureSize = std::min(GetInteger(GL_MAX_TEXTURE_SIZE), kLargestTextureSize);
    caps.hasNonPowerOfTwoTextures = has("GL_OES_texture_npot") || has("GL_ARB_texture_non_power_of_two");
    // Render textures of any size are bound like others.
    caps.hasRectangleTextures = caps.hasNonPowerOfTwoTextures;
    if (has("GL_EXT_texture_filter_anisotropic"))
        glGetFloatv(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, &caps.maxAnisotropy);
}
