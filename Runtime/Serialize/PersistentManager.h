#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Serialize/ExternalFileRef.h"
#include "Runtime/Serialize/InstanceIDTable.h"

class LoadBatch;
class Object;
class SerializedFile;

// What becomes of an object's entry in its data file when the object leaves it.
enum DetachMode {
    kDetach = 0,                  // reading that location again creates a new object
    kDetachAndMarkDestroyed = 1,  // the location is never read again
    // As 1, but the location keeps its instance ID, and can be read again after RestoreDestroyedObjects.
    kDetachAndRememberInstanceID = 2
};

// Owns the data files and reads their objects: one when a reference to it is first followed, or a whole file
// at once. Each file gets an index, and each object of a file a lasting instance ID. There is one manager,
// created at start-up; the derived class decides how files are identified.
class PersistentManager {
 public:
    explicit PersistentManager(size_t maximumCachedBlocks);
    virtual ~PersistentManager();
    PersistentManager(const PersistentManager&) = delete;
    PersistentManager& operator=(const PersistentManager&) = delete;

    // Returns the file's index; -1 if it has none and `create` is false.
    virtual int32_t InsertFileRef(const ExternalFileRef& reference, bool create) = 0;
    virtual int32_t PathNameToFileIndex(const std::string& path, bool create) = 0;
    virtual std::string FileIndexToPathName(int32_t fileIndex) const = 0;
    virtual ExternalFileRef FileIndexToFileRef(int32_t fileIndex) const = 0;

    // Files. Asking for `source`, in any letter case, gives the file `target`.
    void SetPathRemap(const std::string& source, const std::string& target);
    std::string RemapPathName(const std::string& path) const;
    // Opened when needed; null when it cannot be opened.
    SerializedFile* GetSerializedFile(const std::string& path);
    // Closes the file. Its objects stay and keep their instance IDs.
    void UnloadStream(const std::string& path);

    // Reading, in the steps of a LoadBatch. ReadObject returns null if the object belongs to no file or
    // cannot be read.
    Object* ReadObject(InstanceID instanceID);
    // Reads every object of the file, or only the given ones, in their order; those in memory stay as they
    // are. False when the file cannot be opened.
    bool LoadAllObjectsOfFile(const std::string& path, const std::vector<int32_t>* localFileIDs = nullptr);

    // Instance IDs.
    InstanceID FileIDToInstanceID(const std::string& path, int32_t localFileID);
    // Empty for objects of no file.
    std::string GetPathName(InstanceID instanceID) const;
    // -1 when the object cannot be read.
    ClassID GetSerializedClassID(InstanceID instanceID);
    bool IsInstanceLoadable(InstanceID instanceID);
    void GetAllFileIDs(const std::string& path, std::vector<int32_t>& localFileIDs);
    // All objects of the file and those that were added to it at run time.
    void GetInstanceIDsAtPath(const std::string& path, std::set<InstanceID>& instanceIDs);
    void GetLoadedInstanceIDsAtPath(const std::string& path, std::set<InstanceID>& instanceIDs);
    size_t CountObjectsAtPath(const std::string& path);

    // References as they are stored: m_FileID is 0 for the file itself and n for its n-th external reference.
    // Both calls are relative to the active file and give null references without one. Neither opens the
    // other file.
    InstanceID FileRefToInstanceID(int32_t fileID, int32_t pathID);
    // False, with 0 and 0, for an object of no file. Files that the active one did not refer to yet are added
    // to it.
    bool InstanceIDToFileRef(InstanceID instanceID, int32_t& fileID, int32_t& pathID);

    // Makes a file the active one while its objects are read or written. Following a reference may read from
    // another file in between.
    class ActiveFile {
     public:
        ActiveFile(PersistentManager& manager, int32_t fileIndex) : m_Manager(manager) {
            manager.m_ActiveFiles.push_back(fileIndex);
        }
        ~ActiveFile() { m_Manager.m_ActiveFiles.pop_back(); }
        ActiveFile(const ActiveFile&) = delete;
        ActiveFile& operator=(const ActiveFile&) = delete;

     private:
        PersistentManager& m_Manager;
    };
    // The files that a file refers to, whether it exists already or is only being written.
    std::vector<ExternalFileRef> GetExternalRefs(int32_t fileIndex) const;

    // Assigns objects in memory to a file. A local file ID of 0 is replaced by a new one.
    void MakeObjectPersistent(InstanceID instanceID, int32_t localFileID, const std::string& path);
    void MakeObjectsPersistent(const InstanceID* instanceIDs, int32_t* localFileIDs, size_t count,
                               const std::string& path);
    void DetachObjectFromFile(InstanceID instanceID, DetachMode mode);
    // False if the file never had the object.
    bool MarkDestroyedInFile(InstanceID instanceID);
    // False if there were none.
    bool RestoreDestroyedObjects();

 protected:
    // Every file index has a stream, opened or not.
    void AddStream();

 private:
    struct Stream {
        std::unique_ptr<SerializedFile> file;
        int32_t highestLocalFileID = 0;
        // The file indices that m_FileID stands for in this file; the first is the file itself.
        std::vector<int32_t> referencedFiles;
    };

    SerializedFile* GetSerializedFile(int32_t fileIndex);
    void RegisterReferences(int32_t fileIndex);
    void ReadIntoBatch(const LoadBatch& batch, FileLocation location, InstanceID instanceID);
    int32_t MakeLocalFileID(int32_t fileIndex);

    std::vector<Stream> m_Streams;
    InstanceIDTable m_InstanceIDs;
    std::string m_RemapSource;
    std::string m_RemapTarget;
    size_t m_MaximumCachedBlocks;
    std::vector<int32_t> m_ActiveFiles;
    std::vector<FileLocation> m_Restorable;
};

// Returns null before start-up has created it.
PersistentManager* GetPersistentManager();
