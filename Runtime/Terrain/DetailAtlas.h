#pragma once

#include <vector>

#include "Runtime/Math/Rect.h"
#include "Runtime/Terrain/DetailPrototype.h"

class Mesh;

// The resolved mesh and atlas rectangle of a detail prototype.
struct DetailModel {
    // False if its texture or mesh is missing.
    bool isComplete = false;
    // Its rectangle in the atlas, in texture coordinates.
    Rectf atlasRect;
    // Null for grass.
    PPtr<Mesh> mesh;
};

// The textures of all detail prototypes packed into one, so that each patch takes one draw call.
class DetailAtlas {
 public:
    DetailAtlas() = default;
    ~DetailAtlas() { DestroyTexture(); }
    DetailAtlas(const DetailAtlas&) = delete;
    DetailAtlas& operator=(const DetailAtlas&) = delete;

    // Loads what the prototypes refer to. Incomplete prototypes are reported and skipped.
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
