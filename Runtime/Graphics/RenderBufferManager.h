#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/GfxDevice/TextureSettings.h"

class RenderTexture;

// A pool of temporary render textures, for image filters, grab passes and scripts.
class RenderBufferManager {
 public:
    // Returns null if render textures are unavailable. A size below 1 means the size of the current viewport.
    RenderTexture* GetTempBuffer(int32_t width, int32_t height, DepthFormat depthFormat,
                                 int32_t colorFormat = 0, bool isCubemap = false, bool isPowerOfTwo = false);
    void ReleaseTempBuffer(RenderTexture* texture);

    // While requested, screen cameras render into a texture where they can, so that a grab pass can sample
    // the image without reading the screen back.
    void RequestCameraImageCopy(bool isNeeded) { m_IsCameraImageCopyNeeded = isNeeded; }
    bool IsCameraImageCopyNeeded() const { return m_IsCameraImageCopyNeeded; }

    // Called once a frame: destroys the buffers that have been free for more than 5 frames.
    void GarbageCollect();
    // Destroys all buffers, including those in use.
    void Cleanup();

 private:
    struct Format {
        int32_t width, height;
        DepthFormat depthFormat;
        int32_t colorFormat;
        bool isCubemap, isPowerOfTwo;
        bool operator==(const Format&) const = default;
    };
    struct Buffer {
        Format format;
        InstanceID texture;  // scripts may destroy it
        int32_t lastUse;     // the frame in which it was released
        bool isTaken;
    };

    std::vector<Buffer> m_Buffers;
    int32_t m_Frame = 0;
    bool m_IsCameraImageCopyNeeded = false;
};

RenderBufferManager& GetRenderBufferManager();
