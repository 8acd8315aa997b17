#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Graphics/RenderTexture.h"

// Makes a new picture out of a camera's finished one.
class ImageFilter {
 public:
    // The destination is the screen with null.
    virtual void RenderImage(RenderTexture* source, RenderTexture* destination) = 0;
    // Lower ones run first.
    virtual int32_t GetSortIndex() = 0;

 protected:
    ~ImageFilter() = default;
};

// The filters of one camera. While there are any, the camera draws into a temporary texture and the filters
// hand the picture on, the last one into the camera's real target.
class CameraImageFilterChain {
 public:
    // Behind those with the same sort index. From Prepare to ReleaseTemporaries changes wait: a filter that
    // left hands the picture on as it is.
    void AddFilter(ImageFilter& filter);
    void RemoveFilter(ImageFilter& filter);
    void RemoveAllFilters();

    // The target is the camera's: null for the screen. Takes temporary textures of the given size.
    // `allowsCopy`: whether an empty chain may get the copy filter while a grab pass requests it.
    void Prepare(RenderTexture* target, int32_t width, int32_t height, bool allowsCopy);
    // What filter `index` reads. The camera draws into the first; behind the last filter is the target.
    RenderTexture* GetTarget(size_t index, RenderTexture* target) const;
    void Run(RenderTexture* target);
    void ReleaseTemporaries();

    const std::vector<ImageFilter*>& GetFilters() const { return m_Filters; }

 private:
    void UpdateCopyFilter(bool allowsCopy);

    // Null where a filter has left while the chain was at work.
    std::vector<ImageFilter*> m_Filters;
    std::vector<ImageFilter*> m_AddedMeanwhile;
    std::array<PPtr<RenderTexture>, 2> m_Temporaries;
    bool m_IsAtWork = false;
};
