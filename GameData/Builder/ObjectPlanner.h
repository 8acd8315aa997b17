#pragma once

#include <set>
#include <string>

#include "GameData/Builder/DataFilePlan.h"
#include "Runtime/BaseClasses/ClassID.h"

class BuildInput;
class ObjectNames;
class PersistentManager;

// Makes the objects that a text asks for, gives them their places in the data file and their names, and links
// components and children with their game objects. Their fields are filled later, when every name is known.
class ObjectPlanner {
 public:
    ObjectPlanner(DataFilePlan& file, PersistentManager& manager, ObjectNames& names, BuildInput& input)
        : m_File(file), m_Manager(manager), m_Names(names), m_Input(input) {}

    // Managers have the same local file ID in every file. They serve the objects that are built after them.
    void PlanManager(int slot, TextValue fields);
    // The "objects" of a text: game objects and assets.
    void PlanObjects(TextValue objects);
    // An object that exists already, with all its fields.
    void PlanExistingObject(Object& object);

 private:
    // The result is the instance ID of the game object's transform; 0 after a complaint.
    InstanceID PlanGameObject(TextValue text, const std::string& parentPath, InstanceID father);
    PlannedObject* PlanComponents(TextValue components, PlannedObject& gameObject);
    PlannedObject* PlanComponent(const TextValue& className, TextValue fields, PlannedObject& gameObject,
                                 TextValue& links);
    void PlanAsset(TextValue text);
    // Null after a complaint. Without an owner the object is its own.
    PlannedObject* PlanObject(const TextValue& className, const TextValue& localFileID,
                              const std::string& path, TextValue fields, const Object* owner = nullptr);
    PlannedObject& AddObject(Object& object, int32_t localFileID, const std::string& path, TextValue fields,
                             const Object& owner);
    Object* MakeObject(const TextValue& className);
    int32_t ChooseLocalFileID(const TextValue& wanted);

    void AddLink(TextValue& fields, const char* name, TextValue link);

    DataFilePlan& m_File;
    PersistentManager& m_Manager;
    ObjectNames& m_Names;
    BuildInput& m_Input;
    std::set<int32_t> m_LocalFileIDs;
};
