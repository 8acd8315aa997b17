#include "Runtime/BaseClasses/TagManager.h"

#include <array>
#include <bit>
#include <map>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

IMPLEMENT_ENGINE_CLASS(TagManager)

namespace {

constexpr uint32_t kLastUserTag = 30000;

struct TagAndLayerNames {
    std::map<uint32_t, std::string> tagNames;
    std::map<std::string, uint32_t> tagNumbers;
    std::array<std::string, kLayerCount> layerNames;
    std::map<std::string, uint32_t> layerNumbers;
};

TagAndLayerNames& Names() {
    static TagAndLayerNames names;
    return names;
}

const std::string kNoName;

void WarnOfDuplicate(const std::string& message) {
    ReportWarning(message + " already registered", PeekManagerBySlot(kTagManagerSlot));
}

int32_t Find(const std::map<std::string, uint32_t>& numbers, const std::string& name) {
    const auto found = numbers.find(name);
    return found == numbers.end() ? -1 : static_cast<int32_t>(found->second);
}

// The stored form: the user tags in order, terminated by an empty name.
std::vector<std::string> CollectUserTags() {
    std::vector<std::string> tags;
    const auto& names = Names().tagNames;
    for (auto tag = names.lower_bound(kFirstUserTag); tag != names.end() && tag->first <= kLastUserTag; ++tag)
        tags.push_back(tag->second);
    if (tags.empty() || !tags.back().empty()) tags.emplace_back();
    return tags;
}

}  // namespace

void RegisterDefaultTagsAndLayers() {
    Names() = {};
    RegisterTag(0, "Untagged");
    RegisterTag(1, "Respawn");
    RegisterTag(2, "Finish");
    RegisterTag(3, "EditorOnly");
    RegisterTag(5, "MainCamera");
    RegisterTag(7, "GameController");
    RegisterTag(6, "Player");
    RegisterLayer(0, "Default");
    RegisterLayer(1, "TransparentFX");
    RegisterLayer(2, "Ignore Raycast");
    RegisterLayer(4, "Water");
}

void RegisterTag(uint32_t tag, const std::string& name) {
    const bool isNewName = Names().tagNumbers.emplace(name, tag).second;
    if (!isNewName && !name.empty()) WarnOfDuplicate("Default GameObject Tag: " + name);
    const bool isNewTag = Names().tagNames.emplace(tag, name).second;
    if (!isNewTag) WarnOfDuplicate("Default GameObject Tag for name: " + name);
}

void RegisterLayer(uint32_t layer, const std::string& name) {
    const bool isNewName = Names().layerNumbers.emplace(name, layer).second;
    if (!isNewName && !name.empty()) WarnOfDuplicate("Default GameObject BitMask: " + name);
    std::string& layerName = Names().layerNames.at(layer);
    if (layerName.empty()) {
        layerName = name;
    } else {
        WarnOfDuplicate("Default GameObject BitMask for name: " + name);
    }
}

const std::string& TagToString(uint32_t tag) {
    const auto found = Names().tagNames.find(tag);
    return found == Names().tagNames.end() ? kNoName : found->second;
}

int32_t StringToTag(const std::string& name) {
    return Find(Names().tagNumbers, name);
}

const std::string& LayerToString(uint32_t layer) {
    return layer < kLayerCount ? Names().layerNames[layer] : kNoName;
}

int32_t StringToLayer(const std::string& name) {
    return Find(Names().layerNumbers, name);
}

int32_t IndexOfHighestBit(uint32_t value) {
    return std::bit_width(value) - 1;
}

template <class Context>
void TagManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    std::vector<std::string> tags = CollectUserTags();
    transfer.Transfer(tags, "tags", kMetaSetting);

    std::array<std::string, kLayerCount> layers = Names().layerNames;
    for (uint32_t layer = 0; layer < kLayerCount; ++layer) {
        const bool isBuiltin = layer < kFirstUserLayer;
        const std::string name = (isBuiltin ? "Builtin Layer " : "User Layer ") + std::to_string(layer);
        transfer.Transfer(layers[layer], name.c_str(), isBuiltin ? kMetaSetting | kMetaFixed : kMetaSetting);
    }

    if constexpr (Context::kIsReading) {
        RegisterDefaultTagsAndLayers();
        for (size_t i = 0; i < tags.size(); ++i)
            RegisterTag(kFirstUserTag + static_cast<uint32_t>(i), tags[i]);
        for (uint32_t layer = kFirstUserLayer; layer < kLayerCount; ++layer)
            RegisterLayer(layer, layers[layer]);
    }
}
IMPLEMENT_ENGINE_FIELDS(TagManager)
