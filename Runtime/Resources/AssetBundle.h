#pragma once

#include <map>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/BaseClasses/PPtr.h"

// An asset of a bundle, and the part of the preload table that belongs to it.
struct AssetInfo {
    static constexpr const char* kTypeName = "AssetInfo";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(preloadIndex, "preloadIndex");
        transfer.Transfer(preloadSize, "preloadSize");
        transfer.Transfer(asset, "asset");
    }

    int32_t preloadIndex = 0;
    int32_t preloadSize = 0;
    PPtr<Object> asset;
};

// Assets that were stored together, found by name and read when they are used.
class AssetBundle : public NamedObject {
    ENGINE_CLASS(AssetBundle, NamedObject, 142)
    ENGINE_FIELDS

    using NamedObject::NamedObject;

    // Keys are in lower case.
    using Container = std::multimap<std::string, AssetInfo>;
    using Range = std::pair<Container::const_iterator, Container::const_iterator>;
    // The assets of the name, written in any letter case.
    Range GetPathRange(const std::string& name) const;
    const Container& GetAllAssets() const { return m_Container; }
    Object* GetMainAsset() const { return m_MainAsset.asset; }

    // Bundles come with the game's data and cannot leave it: reports so.
    void Unload();

 private:
    std::vector<PPtr<Object>> m_PreloadTable;
    Container m_Container;
    AssetInfo m_MainAsset;
};
