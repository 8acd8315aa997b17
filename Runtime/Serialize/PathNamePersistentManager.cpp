#include "Runtime/Serialize/PathNamePersistentManager.h"

#include "Runtime/Utilities/StringUtility.h"

int32_t PathNamePersistentManager::InsertFileRef(const ExternalFileRef& reference, bool create) {
    return PathNameToFileIndex(reference.pathName, create);
}

int32_t PathNamePersistentManager::PathNameToFileIndex(const std::string& path, bool create) {
    const std::string key = ToLowerCopy(path);
    if (const auto found = m_FileIndices.find(key); found != m_FileIndices.end()) return found->second;
    if (!create) return -1;
    const int32_t fileIndex = static_cast<int32_t>(m_PathNames.size());
    m_FileIndices.emplace(key, fileIndex);
    m_PathNames.push_back(path);
    AddStream();
    return fileIndex;
}

std::string PathNamePersistentManager::FileIndexToPathName(int32_t fileIndex) const {
    return m_PathNames.at(fileIndex);
}

ExternalFileRef PathNamePersistentManager::FileIndexToFileRef(int32_t fileIndex) const {
    ExternalFileRef reference;
    reference.pathName = m_PathNames.at(fileIndex);
    return reference;
}
