#pragma once

#include <map>
#include <string>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/PPtr.h"

// The assets that scripts load with Resources.Load.
class ResourceManager : public GlobalGameManager {
    ENGINE_CLASS(ResourceManager, GlobalGameManager, 147)
    ENGINE_FIELDS

    using GlobalGameManager::GlobalGameManager;

    // Keys are in lower case.
    using Container = std::multimap<std::string, PPtr<Object>>;
    using Range = std::pair<Container::const_iterator, Container::const_iterator>;
    // The path is case-insensitive.
    Range GetPathRange(const std::string& path) const;
    const Container& GetAllResources() const { return m_Container; }

 private:
    Container m_Container;
};

ResourceManager& GetResourceManager();
