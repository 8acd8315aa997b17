#include <algorithm>

#include "Platform/Surface.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/DeviceState.h"
#include "Runtime/Images/Image.h"
#include "Runtime/Utilities/Report.h"

// The GL description of a pixel format. Formats that GL lacks are converted to the nearest that it has.
struct UploadFormat {
    TextureFormat format;
    GLenum channels;
    GLenum type;
};

static UploadFormat GetUploadFormat(TextureFormat format) {
    switch (format) {
        case kTextureFormatAlpha8:
            return {format, GL_ALPHA, GL_UNSIGNED_BYTE};
        case kTextureFormatRGB24:
        case kTextureFormatBGR24:
            return {kTextureFormatRGB24, GL_RGB, GL_UNSIGNED_BYTE};
        case kTextureFormatRGB565:
            return {format, GL_RGB, GL_UNSIGNED_SHORT_5_6_5};
        case kTextureFormatLuminanceAlpha16:
            return {format, GL_LUMINANCE_ALPHA, GL_UNSIGNED_BYTE};
        default:
            return {kTextureFormatRGBA32, GL_RGBA, GL_UNSIGNED_BYTE};
    }
}

// Binds a texture to unit 0 for editing, and restores the unit's previous texture afterwards.
class GfxDeviceGLES::TextureChange {
 public:
    TextureChange(GfxDeviceGLES& device, uint32_t name)
        : m_Device(device), m_Previous(device.m_State->gl.units[0].texture.value_or(0)) {
        // Recorded draws must use the texture's old contents.
        device.FlushRetainedDrawCalls();
        device.SetTexture(0, name, kTextureDimension2D);
        device.UseTextureUnit(0);
    }
    ~TextureChange() { m_Device.SetTexture(0, m_Previous, kTextureDimension2D); }

 private:
    GfxDeviceGLES& m_Device;
    uint32_t m_Previous;
};

void GfxDeviceGLES::UploadTexture(uint32_t name, const std::vector<ImageView>& levels) {
    const TextureChange change(*this, name);
    Platform::PrintGLErrors("the calls before UploadTexture");
    for (size_t level = 0; level < levels.size(); ++level) {
        ImageView image = levels[level];
        const UploadFormat upload = GetUploadFormat(image.format);
        Image converted;
        if (upload.format != image.format) {
            converted = Image(image.width, image.height, upload.format);
            ConvertImage(image, converted);
            image = converted;
        }
        glTexImage2D(GL_TEXTURE_2D, static_cast<GLint>(level), upload.channels, image.width, image.height, 0,
                     upload.channels, upload.type, image.pixels);
    }
    if (const GLenum error = glGetError(); error != GL_NO_ERROR)
        ReportError("The graphics device refused a texture of " + std::to_string(levels[0].width) + " x " +
                    std::to_string(levels[0].height) + " pixels, error " + std::to_string(error));
}

void GfxDeviceGLES::UploadTextureRect(uint32_t name, int32_t level, int32_t x, int32_t y,
                                      const ImageView& pixels) {
    const TextureChange change(*this, name);
    const UploadFormat upload = GetUploadFormat(pixels.format);
    // Always a copy: OpenGL ES 1.1 cannot read rows that have gaps between them.
    Image packed(pixels.width, pixels.height, upload.format);
    ConvertImage(pixels, packed);
    glTexSubImage2D(GL_TEXTURE_2D, level, x, y, pixels.width, pixels.height, upload.channels, upload.type,
                    packed.GetPixels());
}

void GfxDeviceGLES::SetTextureSampling(uint32_t name, const TextureSampling& sampling) {
    static constexpr GLint kPlainFilters[] = {GL_NEAREST, GL_LINEAR, GL_LINEAR};
    static constexpr GLint kMipFilters[] = {GL_NEAREST_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_NEAREST,
                                            GL_LINEAR_MIPMAP_LINEAR};
    const TextureChange change(*this, name);
    const GLint wrap = sampling.wrap == kTextureWrapRepeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, kPlainFilters[sampling.filter]);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                    (sampling.hasMipMaps ? kMipFilters : kPlainFilters)[sampling.filter]);
    if (gGraphicsCaps.maxAnisotropy > 1) {
        // Some drivers let anisotropy override the filter, which blurs point-sampled textures and those that
        // are drawn texel for pixel, such as fonts.
        const bool isAllowed = sampling.hasMipMaps && kPlainFilters[sampling.filter] != GL_NEAREST;
        glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT,
                        isAllowed ? std::clamp(sampling.anisotropy, 1.0f, gGraphicsCaps.maxAnisotropy) : 1);
    }
}

void GfxDeviceGLES::DeleteTexture(uint32_t name) {
    FlushRetainedDrawCalls();
    for (TextureUnit& unit : m_State->gl.units)
        if (unit.texture == name) unit.texture.reset();
    // GL unbinds the texture, so the next pass has to bind its textures even if it is the same pass.
    InvalidateCombinerCache();
    glDeleteTextures(1, &name);
}

bool GfxDeviceGLES::CreateRenderSurface(uint32_t textureName, int32_t width, int32_t height,
                                        DepthFormat depthFormat, RenderSurface& surface) {
    const FramebufferCalls& calls = m_State->framebuffers;
    const TextureChange change(*this, textureName);
    Platform::PrintGLErrors("the calls before CreateRenderSurface");
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);

    surface = {.texture = textureName, .width = width, .height = height, .viewport = {0, 0, width, height}};
    calls.genFramebuffers(1, &surface.framebuffer);
    calls.bindFramebuffer(GL_FRAMEBUFFER_OES, surface.framebuffer);
    calls.framebufferTexture2D(GL_FRAMEBUFFER_OES, GL_COLOR_ATTACHMENT0_OES, GL_TEXTURE_2D, textureName, 0);
    GLenum status = calls.checkFramebufferStatus(GL_FRAMEBUFFER_OES);
    if (depthFormat != kDepthNone) {
        calls.genRenderbuffers(1, &surface.depthBuffer);
        calls.bindRenderbuffer(GL_RENDERBUFFER_OES, surface.depthBuffer);
        calls.framebufferRenderbuffer(GL_FRAMEBUFFER_OES, GL_DEPTH_ATTACHMENT_OES, GL_RENDERBUFFER_OES,
                                      surface.depthBuffer);
        // Whatever the format: with 16 bits a distant hill and the valley behind it get the same depth.
        for (const GLenum format : {GL_DEPTH_COMPONENT24_OES, GL_DEPTH_COMPONENT16_OES}) {
            calls.renderbufferStorage(GL_RENDERBUFFER_OES, format, width, height);
            status = calls.checkFramebufferStatus(GL_FRAMEBUFFER_OES);
            if (status == GL_FRAMEBUFFER_COMPLETE_OES) break;
        }
    }
    calls.bindFramebuffer(GL_FRAMEBUFFER_OES, m_Target ? m_Target->framebuffer : m_State->screenFramebuffer);
    Platform::PrintGLErrors("CreateRenderSurface");
    const bool isUsable = status == GL_FRAMEBUFFER_COMPLETE_OES;
    if (!isUsable) DestroyRenderSurface(surface);
    return isUsable;
}

void GfxDeviceGLES::DestroyRenderSurface(RenderSurface& surface) {
    if (m_Target == &surface) SetRenderTarget(nullptr);
    const FramebufferCalls& calls = m_State->framebuffers;
    if (surface.framebuffer) calls.deleteFramebuffers(1, &surface.framebuffer);
    if (surface.depthBuffer) calls.deleteRenderbuffers(1, &surface.depthBuffer);
    if (surface.texture) DeleteTexture(surface.texture);
    surface = {};
}

// By way of memory, because GL cannot rotate while it copies.
void GfxDeviceGLES::CopyViewportTo(const RenderSurface& surface) {
    Image image = ReadUpright(m_Viewport);
    if (image.IsEmpty() || image.GetWidth() > surface.width || image.GetHeight() > surface.height) return;
    const TextureChange change(*this, surface.texture);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, image.GetWidth(), image.GetHeight(), GL_RGBA, GL_UNSIGNED_BYTE,
                    image.GetPixels());
}
