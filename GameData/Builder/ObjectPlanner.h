#pragma once

#include <set>

#include "GameData/Builder/DataFilePlan.h"
#include "Runtime/BaseClasses/ClassID.h"

class BuildInput;
class ObjectNames;
class PersistentManager;
struct NamedClass;
struct ObjectPath;

// Creates the objects that a JSON file describes, gives them their file IDs and names, and links components
// and children to their game objects. Their fields are filled later, when every name is known.
class ObjectPlanner {
 public:
    ObjectPlanner(DataFilePlan& file, PersistentManager& manager, ObjectNames& names, BuildInput& input);

    // Managers have the same local file ID in every file. The global ones serve the objects that are built
    // after them.
    void PlanManager(int slot, JsonValue fields);
    // The "objects" of a JSON file: game objects and assets.
    void PlanObjects(JsonValue objects);
    // An object that exists already, with all its fields.
    void PlanExistingObject(Object& object);

 private:
    // Returns the instance ID of the game object's transform, or 0 after an error.
    InstanceID PlanGameObject(JsonValue json, const ObjectPath& parentPath, InstanceID parent);
    PlannedObject* PlanComponents(JsonValue components, PlannedObject& gameObject);
    PlannedObject* PlanComponent(const JsonValue& className, JsonValue fields, PlannedObject& gameObject,
                                 JsonValue& links);
    void PlanAsset(JsonValue json);
    // Returns null after an error. An object without an owner owns itself.
    PlannedObject* PlanObject(const NamedClass& wanted, const JsonValue& localFileID, const ObjectPath& path,
                              JsonValue fields, const Object* owner = nullptr);
    PlannedObject& AddObject(Object& object, int32_t localFileID, const ObjectPath& path, JsonValue fields,
                             const Object& owner);
    Object* MakeObject(const NamedClass& wanted);
    int32_t ChooseLocalFileID(const JsonValue& wanted);

    void AddLink(JsonValue& fields, const char* name, JsonValue link);

    DataFilePlan& m_File;
    PersistentManager& m_Manager;
    ObjectNames& m_Names;
    BuildInput& m_Input;
    const ObjectPath& m_FilePath;
    std::set<int32_t> m_LocalFileIDs;
};
