#pragma once

#include <set>
#include <string>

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
    void PlanManager(int slot, TextValue fields);
    // The "objects" of a JSON file: game objects and assets.
    void PlanObjects(TextValue objects);
    // An object that exists already, with all its fields.
    void PlanExistingObject(Object& object);

 private:
    // Returns the instance ID of the game object's transform, or 0 after an error.
    InstanceID PlanGameObject(TextValue text, const ObjectPath& parentPath, InstanceID parent);
    PlannedObject* PlanComponents(TextValue components, PlannedObject& gameObject);
    PlannedObject* PlanComponent(const TextValue& className, TextValue fields, PlannedObject& gameObject,
                                 TextValue& links);
    void PlanAsset(TextValue text);
    // Returns null after an error. An object without an owner owns itself.
    PlannedObject* PlanObject(const NamedClass& wanted, const TextValue& localFileID, const ObjectPath& path,
                              TextValue fields, const Object* owner = nullptr);
    PlannedObject& AddObject(Object& object, int32_t localFileID, const ObjectPath& path, TextValue fields,
                             const Object& owner);
    Object* MakeObject(const NamedClass& wanted);
    int32_t ChooseLocalFileID(const TextValue& wanted);

    void AddLink(TextValue& fields, const char* name, TextValue link);

    DataFilePlan& m_File;
    PersistentManager& m_Manager;
    ObjectNames& m_Names;
    BuildInput& m_Input;
    const ObjectPath& m_FilePath;
    std::set<int32_t> m_LocalFileIDs;
};
