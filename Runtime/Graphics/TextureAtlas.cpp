#include "Runtime/Graphics/TextureAtlas.h"

#include <algorithm>
#include <numeric>

#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Utilities/Report.h"

// Fills rows from the bottom up, tallest images first. Returns false if they do not fit.
static bool ArrangeInRows(const std::vector<size_t>& tallestFirst, int32_t padding, int32_t width,
                          int32_t height, std::vector<RectInt>& places) {
    int32_t x = 0, y = 0, rowHeight = 0;
    for (const size_t i : tallestFirst) {
        RectInt& place = places[i];
        if (x + place.width > width) {
            x = 0;
            y += rowHeight + padding;
            rowHeight = 0;
        }
        if (place.width > width || y + place.height > height) return false;
        place.x = x;
        place.y = y;
        x += place.width + padding;
        rowHeight = std::max(rowHeight, place.height);
    }
    return true;
}

// Finds the smallest power-of-two size that holds all images.
static bool FindAtlasSize(std::vector<RectInt>& places, int32_t padding, int32_t maximumSize, int32_t& width,
                          int32_t& height) {
    std::vector<size_t> tallestFirst(places.size());
    std::iota(tallestFirst.begin(), tallestFirst.end(), 0);
    std::stable_sort(tallestFirst.begin(), tallestFirst.end(),
                     [&](size_t a, size_t b) { return places[a].height > places[b].height; });
    width = height = 1;
    while (!ArrangeInRows(tallestFirst, padding, width, height, places)) {
        int32_t& smaller = width <= height ? width : height;
        smaller *= 2;
        if (smaller > maximumSize) return false;
    }
    return true;
}

bool PackTextures(Texture2D& atlas, const std::vector<Texture2D*>& textures, int32_t padding,
                  int32_t maximumSize, std::vector<Rectf>& places) {
    std::vector<RectInt> pixels;
    for (const Texture2D* texture : textures) {
        if (!texture || !texture->IsReadable()) {
            ReportError("A texture for the atlas is missing or not readable", texture);
            return false;
        }
        pixels.push_back({0, 0, texture->GetDataWidth(), texture->GetDataHeight()});
    }
    int32_t width, height;
    maximumSize = std::clamp(maximumSize, 0, gGraphicsCaps.maxTextureSize);
    // A wider gap separates no better, and would overflow the coordinates.
    padding = std::clamp(padding, 0, maximumSize);
    if (!FindAtlasSize(pixels, padding, maximumSize, width, height)) return false;

    // The atlas itself may be one of the textures.
    std::vector<Image> images;
    for (const Texture2D* texture : textures) images.push_back(texture->CopyImage());
    if (!atlas.Initialize(width, height, kTextureFormatARGB32, atlas.HasMipMap())) return false;

    places.clear();
    const ImageView target = atlas.GetImage();
    for (size_t i = 0; i < images.size(); ++i) {
        const RectInt& place = pixels[i];
        ConvertImage(images[i], {target.GetRow(place.y) + place.x * 4, target.format, place.width,
                                 place.height, target.rowBytes});
        const float atlasWidth = static_cast<float>(width), atlasHeight = static_cast<float>(height);
        places.push_back({place.x / atlasWidth, place.y / atlasHeight, place.width / atlasWidth,
                          place.height / atlasHeight});
    }
    atlas.Apply(true);
    return true;
}
