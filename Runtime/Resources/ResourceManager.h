#pragma once

#include <map>
#include <string>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/PPtr.h"

// The assets that the game's scripts load by their paths.
class ResourceManager : public GlobalGameManager {
    ENGINE_CLASS(ResourceManager, GlobalGameManager, 147)
    ENGINE_FIELDS

    using GlobalGameManager::GlobalGameManager;

    // Keys are in lower case.
    using Container = std::multimap<std::string, PPtr<Object>>;
    using Range = std::pair<Container::const_iterator, Container::const_iterator>;
    // What lies under the path, written in any letter case.
    Range GetPathRange(const std::string& path) const;
    const Container& GetAllResources() const { return m_Container; }

 private:
    Container m_Container;
};

ResourceManager& GetResourceManager();
