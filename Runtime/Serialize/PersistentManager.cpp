#include "Runtime/Serialize/PersistentManager.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "Runtime/BaseClasses/LoadBatch.h"
#include "Runtime/BaseClasses/Object.h"
#include "Runtime/Serialize/SerializedFile.h"
#include "Runtime/Serialize/TransferContext.h"
#include "Runtime/Serialize/TypeConversion.h"
#include "Runtime/Utilities/File.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

static constexpr int64_t kBlockSize = 16384;

static PersistentManager* s_PersistentManager = nullptr;

PersistentManager* GetPersistentManager() {
    return s_PersistentManager;
}

void InstanceIDToSerializedFileRef(InstanceID instanceID, int32_t& fileID, int32_t& pathID) {
    fileID = pathID = 0;
    if (s_PersistentManager) s_PersistentManager->InstanceIDToFileRef(instanceID, fileID, pathID);
}

void SerializedFileRefToInstanceID(int32_t fileID, int32_t pathID, InstanceID& instanceID) {
    instanceID = s_PersistentManager ? s_PersistentManager->FileRefToInstanceID(fileID, pathID) : 0;
}

PersistentManager::PersistentManager(size_t maximumCachedBlocks)
    : m_MaximumCachedBlocks(maximumCachedBlocks) {
    RegisterTypeConversions();
    s_PersistentManager = this;
}

PersistentManager::~PersistentManager() {
    s_PersistentManager = nullptr;
}

void PersistentManager::AddStream() {
    m_Streams.emplace_back();
}

void PersistentManager::SetPathRemap(const std::string& source, const std::string& target) {
    m_RemapSource = source;
    m_RemapTarget = target;
}

std::string PersistentManager::RemapPathName(const std::string& path) const {
    const bool isRemapped = !m_RemapSource.empty() && CompareStringsNoCase(path, m_RemapSource) == 0;
    return isRemapped ? m_RemapTarget : MakeAbsolutePath(path);
}

SerializedFile* PersistentManager::GetSerializedFile(const std::string& path) {
    return GetSerializedFile(PathNameToFileIndex(path, true));
}

SerializedFile* PersistentManager::GetSerializedFile(int32_t fileIndex) {
    if (m_Streams[fileIndex].file) return m_Streams[fileIndex].file.get();
    const std::string pathName = FileIndexToPathName(fileIndex);
    if (pathName.empty()) return nullptr;
    const std::string path = RemapPathName(pathName);
    if (!IsRegularFile(path)) return nullptr;
    auto file = std::make_unique<SerializedFile>();
    if (!file->OpenForRead(path, kBlockSize, m_MaximumCachedBlocks)) return nullptr;
    m_Streams[fileIndex].file = std::move(file);
    RegisterReferences(fileIndex);
    return m_Streams[fileIndex].file.get();
}

void PersistentManager::RegisterReferences(int32_t fileIndex) {
    std::vector<int32_t> referencedFiles = {fileIndex};
    for (const ExternalFileRef& reference : m_Streams[fileIndex].file->GetExternalRefs()) {
        referencedFiles.push_back(InsertFileRef(reference, true));
    }
    // InsertFileRef may have moved the streams.
    Stream& stream = m_Streams[fileIndex];
    stream.highestLocalFileID = std::max(stream.highestLocalFileID, stream.file->GetHighestFileID());
    stream.referencedFiles = std::move(referencedFiles);
}

void PersistentManager::UnloadStream(const std::string& path) {
    const int32_t fileIndex = PathNameToFileIndex(path, false);
    if (fileIndex == -1 || !m_Streams[fileIndex].file) return;
    m_Streams[fileIndex].file.reset();
    m_Streams[fileIndex].referencedFiles.clear();
}

Object* PersistentManager::ReadObject(InstanceID instanceID) {
    const FileLocation* location = m_InstanceIDs.Find(instanceID);
    if (!location) return nullptr;
    {
        const LoadBatch batch;
        ReadIntoBatch(batch, *location, instanceID);
    }
    // The repair or a script may have destroyed it.
    return InstanceIDToObject(instanceID);
}

void PersistentManager::ReadIntoBatch(const LoadBatch& batch, FileLocation location, InstanceID instanceID) {
    SerializedFile* file = GetSerializedFile(location.fileIndex);
    if (!file) return;
    const ActiveFile active(*this, location.fileIndex);
    Object* object = file->ReadObject(location.localFileID, instanceID);
    if (!object) return;
    object->SetPersistent(true);
    batch.Add(*object);
}

bool PersistentManager::LoadAllObjectsOfFile(const std::string& path,
                                             const std::vector<int32_t>* localFileIDs) {
    const auto start = std::chrono::steady_clock::now();
    const int32_t fileIndex = PathNameToFileIndex(path, true);
    SerializedFile* file = GetSerializedFile(fileIndex);
    if (!file) return false;
    std::vector<int32_t> allFileIDs;
    if (!localFileIDs) {
        file->GetAllFileIDs(allFileIDs);
        localFileIDs = &allFileIDs;
    }
    m_InstanceIDs.Reserve(localFileIDs->size());
    {
        const LoadBatch batch;
        for (const int32_t localFileID : *localFileIDs) {
            const FileLocation location = {fileIndex, localFileID};
            const InstanceID instanceID = m_InstanceIDs.GetOrCreateInstanceID(location);
            if (!InstanceIDToObject(instanceID)) ReadIntoBatch(batch, location, instanceID);
        }
    }
    const std::chrono::duration<double, std::milli> elapsed = std::chrono::steady_clock::now() - start;
    PrintConsole("\n\nEnd Load File completely %f\n\n", elapsed.count());
    return true;
}

InstanceID PersistentManager::FileIDToInstanceID(const std::string& path, int32_t localFileID) {
    return m_InstanceIDs.GetOrCreateInstanceID({PathNameToFileIndex(path, true), localFileID});
}

std::string PersistentManager::GetPathName(InstanceID instanceID) const {
    const int32_t fileIndex = m_InstanceIDs.InstanceIDToFileIndex(instanceID);
    return fileIndex != -1 ? FileIndexToPathName(fileIndex) : std::string();
}

ClassID PersistentManager::GetSerializedClassID(InstanceID instanceID) {
    const FileLocation* found = m_InstanceIDs.Find(instanceID);
    if (!found) return -1;
    const int32_t localFileID = found->localFileID;
    const SerializedFile* file = GetSerializedFile(found->fileIndex);
    return file && file->IsAvailable(localFileID) ? file->GetClassID(localFileID) : -1;
}

bool PersistentManager::IsInstanceLoadable(InstanceID instanceID) {
    const ClassRecord* record = FindClassRecord(GetSerializedClassID(instanceID));
    return record && !record->isAbstract;
}

void PersistentManager::GetAllFileIDs(const std::string& path, std::vector<int32_t>& localFileIDs) {
    localFileIDs.clear();
    if (const SerializedFile* file = GetSerializedFile(path)) file->GetAllFileIDs(localFileIDs);
}

void PersistentManager::GetInstanceIDsAtPath(const std::string& path, std::set<InstanceID>& instanceIDs) {
    std::vector<int32_t> localFileIDs;
    GetAllFileIDs(path, localFileIDs);
    for (const int32_t localFileID : localFileIDs) instanceIDs.insert(FileIDToInstanceID(path, localFileID));
    GetLoadedInstanceIDsAtPath(path, instanceIDs);
}

void PersistentManager::GetLoadedInstanceIDsAtPath(const std::string& path,
                                                   std::set<InstanceID>& instanceIDs) {
    const int32_t fileIndex = PathNameToFileIndex(path, false);
    if (fileIndex != -1) m_InstanceIDs.GetLoadedInstanceIDs(fileIndex, instanceIDs);
}

size_t PersistentManager::CountObjectsAtPath(const std::string& path) {
    std::set<InstanceID> instanceIDs;
    GetInstanceIDsAtPath(path, instanceIDs);
    return instanceIDs.size();
}

InstanceID PersistentManager::FileRefToInstanceID(int32_t fileID, int32_t pathID) {
    if (pathID == 0 || m_ActiveFiles.empty()) return 0;
    const int32_t activeFile = m_ActiveFiles.back();
    if (fileID == 0) return m_InstanceIDs.GetOrCreateInstanceID({activeFile, pathID});
    const std::vector<int32_t>& referencedFiles = m_Streams[activeFile].referencedFiles;
    if (fileID < 0 || static_cast<size_t>(fileID) >= referencedFiles.size()) return 0;
    return m_InstanceIDs.GetOrCreateInstanceID({referencedFiles[fileID], pathID});
}

bool PersistentManager::InstanceIDToFileRef(InstanceID instanceID, int32_t& fileID, int32_t& pathID) {
    fileID = pathID = 0;
    if (instanceID == 0) return true;
    const FileLocation* location = m_InstanceIDs.Find(instanceID);
    if (!location || m_ActiveFiles.empty()) return false;

    Stream& stream = m_Streams[m_ActiveFiles.back()];
    std::vector<int32_t>& referencedFiles = stream.referencedFiles;
    if (referencedFiles.empty()) referencedFiles.push_back(m_ActiveFiles.back());
    const auto known = std::find(referencedFiles.begin(), referencedFiles.end(), location->fileIndex);
    fileID = static_cast<int32_t>(known - referencedFiles.begin());
    pathID = location->localFileID;
    if (known == referencedFiles.end()) {
        referencedFiles.push_back(location->fileIndex);
        if (stream.file) stream.file->AddExternalRef(FileIndexToFileRef(location->fileIndex));
    }
    return true;
}

std::vector<ExternalFileRef> PersistentManager::GetExternalRefs(int32_t fileIndex) const {
    std::vector<ExternalFileRef> references;
    const std::vector<int32_t>& referencedFiles = m_Streams[fileIndex].referencedFiles;
    for (size_t i = 1; i < referencedFiles.size(); ++i)
        references.push_back(FileIndexToFileRef(referencedFiles[i]));
    return references;
}

void PersistentManager::MakeObjectPersistent(InstanceID instanceID, int32_t localFileID,
                                             const std::string& path) {
    MakeObjectsPersistent(&instanceID, &localFileID, 1, path);
}

void PersistentManager::MakeObjectsPersistent(const InstanceID* instanceIDs, int32_t* localFileIDs,
                                              size_t count, const std::string& path) {
    const int32_t fileIndex = PathNameToFileIndex(path, true);
    for (size_t i = 0; i < count; ++i) {
        Object* object = InstanceIDToObject(instanceIDs[i]);
        if (!object) {
            ReportError("Object " + std::to_string(instanceIDs[i]) +
                        " is not loaded and cannot be put into " + path);
            continue;
        }
        const FileLocation* location = m_InstanceIDs.Find(instanceIDs[i]);
        if (object->IsPersistent() && location) {
            const bool keepsItsPlace = localFileIDs[i] == 0 || localFileIDs[i] == location->localFileID;
            if (location->fileIndex == fileIndex && keepsItsPlace) continue;
            DetachObjectFromFile(instanceIDs[i], kDetachAndMarkDestroyed);
        }
        if (localFileIDs[i] == 0) localFileIDs[i] = MakeLocalFileID(fileIndex);
        m_Streams[fileIndex].highestLocalFileID =
            std::max(m_Streams[fileIndex].highestLocalFileID, localFileIDs[i]);
        m_InstanceIDs.SetMapping(instanceIDs[i], {fileIndex, localFileIDs[i]});
        object->SetPersistent(true);
        object->MarkChanged();
    }
}

int32_t PersistentManager::MakeLocalFileID(int32_t fileIndex) {
    const SerializedFile* file = GetSerializedFile(fileIndex);
    const int32_t highestInFile = file ? file->GetHighestFileID() : 0;
    return std::max(m_Streams[fileIndex].highestLocalFileID, highestInFile) + 1;
}

void PersistentManager::DetachObjectFromFile(InstanceID instanceID, DetachMode mode) {
    Object* object = InstanceIDToObject(instanceID);
    if (object && !object->IsPersistent()) return;
    if (mode != kDetach && MarkDestroyedInFile(instanceID) && mode == kDetachAndRememberInstanceID)
        m_Restorable.push_back(*m_InstanceIDs.Find(instanceID));
    m_InstanceIDs.Remove(instanceID, mode == kDetachAndRememberInstanceID);
    if (object) object->SetPersistent(false);
}

bool PersistentManager::MarkDestroyedInFile(InstanceID instanceID) {
    const FileLocation* found = m_InstanceIDs.Find(instanceID);
    if (!found) return false;
    const int32_t localFileID = found->localFileID;
    SerializedFile* file = GetSerializedFile(found->fileIndex);
    return file && file->MarkDestroyed(localFileID);
}

bool PersistentManager::RestoreDestroyedObjects() {
    const std::vector<FileLocation> restorable = std::exchange(m_Restorable, {});
    for (const FileLocation& location : restorable) {
        if (SerializedFile* file = GetSerializedFile(location.fileIndex))
            file->RemoveDestroyedMark(location.localFileID);
        m_InstanceIDs.GetOrCreateInstanceID(location);
    }
    return !restorable.empty();
}
