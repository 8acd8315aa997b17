#pragma once

#include <deque>
#include <string>

#include "GameData/Builder/DataFilePlan.h"
#include "GameData/Builder/ObjectNames.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Serialize/PathNamePersistentManager.h"

class BuildInput;
class ObjectPlanner;

// Converts a project's JSON files into the data files that the player reads. It creates real engine objects,
// whose classes must be registered, and fills and writes them through their transfer functions.
class DataBuilder {
 public:
    explicit DataBuilder(BuildInput& input);
    ~DataBuilder();
    DataBuilder(const DataBuilder&) = delete;
    DataBuilder& operator=(const DataBuilder&) = delete;

    // The assets that come with the engine; empty for none.
    void AddDefaultResources(const std::string& jsonPath);
    void AddProject(const std::string& projectPath);
    // Writes nothing after an error.
    void WriteDataFiles(const std::string& folder);

 private:
    void AddScripts();
    void AddAssets(const JsonValue& paths);
    void AddLevels(const JsonValue& paths, JsonValue globalManagers);
    DataFilePlan& AddFile(const std::string& fileName, const std::string& referenceName,
                          const std::string& jsonPath, bool isLevel = false);
    void PlanManagers(ObjectPlanner& planner, JsonValue managers, int firstSlot, int endSlot);
    void PlanObjects(ObjectPlanner& planner, JsonValue json);
    void ListResources(JsonValue& fields);
    void FillObject(PlannedObject& planned);
    void ReadFields(const PlannedObject& planned);
    void CompleteComponents();
    void NameShader(const PlannedObject& planned);
    void WriteDataFile(const DataFilePlan& file, const std::string& folder);

    BuildInput& m_Input;
    ManagerContext m_OuterManagers;
    PathNamePersistentManager m_Manager;
    ObjectNames m_Names;
    std::deque<DataFilePlan> m_Files;
};
