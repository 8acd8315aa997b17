#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"

class RenderTexture;

// Render textures that are lent for a while: for image effects, grabbed screens and scripts.
class RenderBufferManager {
 public:
    // Null when render textures cannot be used. Sizes below 1 are those of the picture being drawn. Depth
    // formats: 0 none, 1 16 bits, 2 24 bits.
    RenderTexture* GetTempBuffer(int32_t width, int32_t height, int32_t depthFormat, int32_t colorFormat = 0,
                                 bool isCubemap = false, bool isPowerOfTwo = false);
    void ReleaseTempBuffer(RenderTexture* texture);

    // A grab pass reads the image while it is drawn, so cameras then have to draw into a texture.
    void RequestCameraImageCopy(bool isNeeded) { m_IsCameraImageCopyNeeded = isNeeded; }
    bool IsCameraImageCopyNeeded() const { return m_IsCameraImageCopyNeeded; }

    // Once a frame: destroys the free ones that nobody took for more than 5 frames.
    void GarbageCollect();
    // Destroys all, lent or not.
    void Cleanup();

 private:
    struct Format {
        int32_t width, height, depthFormat, colorFormat;
        bool isCubemap, isPowerOfTwo;
        bool operator==(const Format&) const = default;
    };
    struct Buffer {
        Format format;
        InstanceID texture;  // scripts may destroy it
        int32_t lastUse;     // the frame in which it was given back
        bool isTaken;
    };

    std::vector<Buffer> m_Buffers;
    int32_t m_Frame = 0;
    bool m_IsCameraImageCopyNeeded = false;
};

RenderBufferManager& GetRenderBufferManager();
