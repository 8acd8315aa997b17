#pragma once

#include <map>
#include <set>
#include <span>
#include <string>

#include "Runtime/BaseClasses/PPtr.h"

// Looks up the engine's built-in assets (shaders, the default font, primitive meshes, the GUI skin) by name.
class BuiltinResourceManager {
 public:
    void RegisterResource(int32_t fileID, const std::string& name, const char* className);

    // Returns the first asset with this name whose class is or derives from the given one, or null. Names are
    // case-sensitive.
    Object* GetResource(ClassID classID, const std::string& name, HideFlags hideFlags);

 private:
    struct Entry {
        ClassID classID;
        int32_t fileID;
    };

    std::multimap<std::string, Entry> m_Entries;
    std::set<int32_t> m_FileIDs;
};

BuiltinResourceManager& GetBuiltinResourceManager();

template <class T>
T* GetBuiltinResource(const std::string& name) {
    return static_cast<T*>(GetBuiltinResourceManager().GetResource(T::kClassID, name, kHideFlagsAll));
}

struct BuiltinResource {
    int32_t fileID;
    const char* name;
    const char* className;
};
std::span<const BuiltinResource> GetBuiltinResourceTable();
void RegisterBuiltinResources(BuiltinResourceManager& manager);
// Registers the scripts that are part of the engine's assembly, unless they exist.
void RegisterBuiltinScripts();
// Lets the resources that scripts have destroyed be loaded again, as new objects.
void RestoreBuiltinResources();
