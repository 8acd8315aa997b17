#pragma once

#include <map>
#include <set>
#include <span>
#include <string>

#include "Runtime/BaseClasses/PPtr.h"

// The engine's own assets (shaders, the default font, simple meshes, the GUI skin), found by their names.
class BuiltinResourceManager {
 public:
    void RegisterResource(int32_t fileID, const std::string& name, const char* className);

    // The first asset of this name whose class is, or derives from, the given one; null when there is none.
    // Names are told apart by letter case.
    Object* GetResource(ClassID classID, const std::string& name, uint32_t hideFlags);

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
// The scripts that the engine brings along.
void RegisterBuiltinScripts();
