#pragma once

#include <map>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/BaseClasses/PPtr.h"

// An asset of a bundle, with its range of the preload table.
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

// A collection of assets that are looked up by name and loaded on demand.
class AssetBundle : public NamedObject {
    ENGINE_CLASS(AssetBundle, NamedObject, 142)
    ENGINE_FIELDS

    using NamedObject::NamedObject;

    // Keys are in lower case.
    using Container = std::multimap<std::string, AssetInfo>;
    using Range = std::pair<Container::const_iterator, Container::const_iterator>;
    // The name is case-insensitive.
    Range GetPathRange(const std::string& name) const;
    const Container& GetAllAssets() const { return m_Container; }
    Object* GetMainAsset() const { return m_MainAsset.asset; }

    // Only reports an error: bundles are part of the game's data and cannot be unloaded.
    void Unload();

 private:
    std::vector<PPtr<Object>> m_PreloadTable;
    Container m_Container;
    AssetInfo m_MainAsset;
};
