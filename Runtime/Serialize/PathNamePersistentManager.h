#pragma once

#include <unordered_map>

#include "Runtime/Serialize/PersistentManager.h"

// The player's manager: a file is known by its path, in any letter case.
class PathNamePersistentManager final : public PersistentManager {
 public:
    using PersistentManager::PersistentManager;

    int32_t InsertFileRef(const ExternalFileRef& reference, bool create) override;
    int32_t PathNameToFileIndex(const std::string& path, bool create) override;
    std::string FileIndexToPathName(int32_t fileIndex) const override;
    ExternalFileRef FileIndexToFileRef(int32_t fileIndex) const override;

 private:
    std::unordered_map<std::string, int32_t> m_FileIndices;
    std::vector<std::string> m_PathNames;
};
