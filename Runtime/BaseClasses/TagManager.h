#pragma once

#include <cstdint>
#include <string>

#include "Runtime/BaseClasses/GameManager.h"

// Layers below this one are the engine's; the others are named by the game.
constexpr uint32_t kFirstUserLayer = 8;
constexpr uint32_t kFirstUserTag = 20000;

// The names of tags and layers are one table for the whole process.
void RegisterDefaultTagsAndLayers();
void RegisterTag(uint32_t tag, const std::string& name);
void RegisterLayer(uint32_t layer, const std::string& name);

// Empty for a tag without a name.
const std::string& TagToString(uint32_t tag);
// -1 for an unknown name.
int32_t StringToTag(const std::string& name);
// Empty for a layer without a name, and for numbers that are no layer.
const std::string& LayerToString(uint32_t layer);
int32_t StringToLayer(const std::string& name);
constexpr uint32_t GetDefaultLayer() {
    return 0;
}

// 0 to 31, and -1 for the value 0.
int32_t IndexOfHighestBit(uint32_t value);

// Serializes the game's own tags and layer names.
class TagManager : public GlobalGameManager {
    ENGINE_CLASS(TagManager, GlobalGameManager, 78)
    ENGINE_FIELDS

    using GlobalGameManager::GlobalGameManager;
};
