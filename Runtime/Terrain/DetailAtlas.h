#pragma once

#include <vector>

#include "Runtime/Math/Rect.h"
#include "Runtime/Terrain/DetailPrototype.h"

class Mesh;

// What a kind of plant looks like.
struct DetailModel {
    // False when its picture or its mesh is missing.
    bool isComplete = false;
    // The part of the atlas that has its picture, which runs from 0 to 1.
    Rectf place;
    // Null for grass.
    PPtr<Mesh> mesh;
};

// The pictures of all plants of a terrain in one texture, so that each patch is drawn at once.
class DetailAtlas {
 public:
    DetailAtlas() = default;
    ~DetailAtlas() { DestroyTexture(); }
    DetailAtlas(const DetailAtlas&) = delete;
    DetailAtlas& operator=(const DetailAtlas&) = delete;

    // Loads all that the prototypes refer to. Those that are not complete are reported and left out.
    void Update(const std::vector<DetailPrototype>& prototypes);

    // Null before the first update.
    const PPtr<Texture2D>& GetTexture() const { return m_Texture; }
    void DestroyTexture();
    // One for each prototype.
    const std::vector<DetailModel>& GetModels() const { return m_Models; }

 private:
    PPtr<Texture2D> m_Texture;
    std::vector<DetailModel> m_Models;
};
