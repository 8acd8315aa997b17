#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Graphics/RenderTexture.h"

// Post-processes a camera's image.
class ImageFilter {
 public:
    // A null destination is the screen.
    virtual void RenderImage(RenderTexture* source, RenderTexture* destination) = 0;
    // Lower ones run first.
    virtual int32_t GetSortIndex() = 0;

 protected:
    ~ImageFilter() = default;
};

// The image filters of one camera. While there are any, the camera renders into a temporary texture, each
// filter reads the previous result, and the last one writes to the camera's target.
class CameraImageFilterChain {
 public:
    // A filter is added after those with the same sort index. Changes between Prepare and ReleaseTemporaries
    // are deferred, and a removed filter acts as a copy until then.
    void AddFilter(ImageFilter& filter);
    void RemoveFilter(ImageFilter& filter);
    void RemoveAllFilters();

    // Acquires temporaries of the given size. `target` is the camera's, null for the screen. `allowsCopy`
    // says whether an empty chain may get the copy filter while a grab pass requests it.
    void Prepare(RenderTexture* target, int32_t width, int32_t height, bool allowsCopy);
    // The texture that filter `index` reads. The camera renders into index 0; the index after the last filter
    // is the target.
    RenderTexture* GetTarget(size_t index, RenderTexture* target) const;
    // What the filters draw to the target covers its viewport, as on the screen.
    void Run(RenderTexture* target, const RectInt& viewport);
    void ReleaseTemporaries();

    const std::vector<ImageFilter*>& GetFilters() const { return m_Filters; }

 private:
    void UpdateCopyFilter(bool allowsCopy);

    // An entry is null if its filter was removed while the chain was running.
    std::vector<ImageFilter*> m_Filters;
    std::vector<ImageFilter*> m_AddedMeanwhile;
    std::array<PPtr<RenderTexture>, 2> m_Temporaries;
    bool m_IsAtWork = false;
};
