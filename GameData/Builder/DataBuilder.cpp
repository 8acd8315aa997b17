#include "GameData/Builder/DataBuilder.h"

#include <filesystem>
#include <fstream>

#include "External/lumishade/Library/IntShader.h"
#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/Importers.h"
#include "GameData/Builder/JsonFieldSource.h"
#include "GameData/Builder/MaterialPreparation.h"
#include "GameData/Builder/NetworkPreparation.h"
#include "GameData/Builder/ObjectPlanner.h"
#include "GameData/Writer/DataFileWriter.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Object.h"
#include "Runtime/Camera/MeshFilter.h"
#include "Runtime/GUI/TextMesh.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoManager.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Resources/BuiltinResourceManager.h"
#include "Runtime/Resources/ResourceManager.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Shaders/ScriptMapper.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/StringUtility.h"

DataBuilder::DataBuilder(BuildInput& input)
    : m_Input(input), m_OuterManagers(AccessManagerContext()), m_Manager(1) {
    if (!GetScriptAssemblies().engine) return;
    RegisterBuiltinScripts();
    for (MonoScript* script : MonoScript::GetLoadedScripts())
        m_Names.Add(m_Names.AddPath({script->GetName()}), *script, *script, false);
}

// Those that scripts have made in their constructors. Unlike the others they belong to no file.
static void UnloadGameObjectsOfScripts() {
    std::vector<Object*> gameObjects;
    Object::FindAllDerivedObjects(GameObject::kClassID, &gameObjects);
    for (Object* gameObject : gameObjects)
        if (!gameObject->IsPersistent()) UnloadObject(gameObject);
}

DataBuilder::~DataBuilder() {
    // They need the managers, which are among the planned objects.
    UnloadGameObjectsOfScripts();
    for (const DataFilePlan& file : m_Files)
        for (const PlannedObject& planned : file.objects) UnloadObject(planned.object);
    AccessManagerContext() = m_OuterManagers;
}

void DataBuilder::AddDefaultResources(const std::string& jsonPath) {
    if (jsonPath.empty()) return;
    std::optional<JsonValue> json = m_Input.ReadJson(jsonPath, {});
    if (!json) return;
    // The player finds the file of this name under that path.
    DataFilePlan& file = AddFile("orvel default resources", "Library/orvel default resources", jsonPath);
    ObjectPlanner planner(file, m_Manager, m_Names, m_Input);
    PlanObjects(planner, std::move(*json));
}

// Sets a manager's field that is derived from the project as a whole.
static void AddToManager(JsonValue& managers, const char* className, const char* fieldName, JsonValue value,
                         BuildInput& input) {
    JsonValue fields = managers.Take(className);
    if (fields.kind == JsonKind::kNull) fields = JsonValue::Object(value.place);
    if (const JsonValue* written = fields.Find(fieldName))
        input.AddError(written->place, std::string("the builder fills \"") + fieldName + "\" itself");
    fields.Add(fieldName, std::move(value));
    managers.Add(className, std::move(fields));
}

void DataBuilder::AddProject(const std::string& projectPath) {
    std::optional<JsonValue> project = m_Input.ReadJson(projectPath, {});
    if (!project) return;
    const JsonValue levels = m_Input.TakeMember(*project, "levels", JsonKind::kList);
    const JsonValue assets = m_Input.TakeMember(*project, "assets", JsonKind::kList);
    JsonValue resources = m_Input.TakeMember(*project, "resources", JsonKind::kObject);
    JsonValue managers = m_Input.TakeMember(*project, "managers", JsonKind::kObject);
    for (const JsonMember& member : project->members)
        m_Input.AddError(member.name.place, "a project has no \"" + member.name.string +
                                                "\", only levels, assets, resources and managers");

    AddToManager(managers, "BuildSettings", "levels", levels, m_Input);
    AddToManager(managers, "BuildSettings", "m_Version", JsonValue::String(project->place, kContentVersion),
                 m_Input);
    // Resource paths are not case-sensitive.
    for (JsonMember& resource : resources.members) resource.name.string = ToLowerCopy(resource.name.string);
    AddToManager(managers, "ResourceManager", "m_Container", std::move(resources), m_Input);
    AddLevels(levels, std::move(managers));
    AddAssets(assets);
}

void DataBuilder::AddLevels(const JsonValue& paths, JsonValue globalManagers) {
    // The global managers share their file with the first level, even when there is none.
    const size_t fileCount = std::max<size_t>(paths.elements.size(), 1);
    for (size_t i = 0; i < fileCount; ++i) {
        const std::string fileName = i == 0 ? "mainData" : "level" + std::to_string(i - 1);
        std::string path;
        std::optional<JsonValue> json;
        if (i < paths.elements.size()) {
            path = BuildInput::GetPathBeside(paths.place, paths.elements[i].string);
            json = m_Input.ReadJson(path, paths.elements[i].place);
        }
        DataFilePlan& file = AddFile(fileName, fileName, path, true);
        ObjectPlanner planner(file, m_Manager, m_Names, m_Input);
        if (i == 0) {
            PlanManagers(planner, std::move(globalManagers), 0, kGlobalManagerCount);
            AddScripts();
        }
        if (!json) continue;
        PlanManagers(planner, m_Input.TakeMember(*json, "managers", JsonKind::kObject), kGlobalManagerCount,
                     kManagerSlotCount);
        PlanObjects(planner, std::move(*json));
    }
}

// The scripts are found in the assemblies.
void DataBuilder::AddScripts() {
    if (!GetScriptAssemblies().engine) return;
    FetchMonoManager().AddMissingScripts();
    ObjectPlanner planner(AddFile("Scripts", "Scripts", "Scripts"), m_Manager, m_Names, m_Input);
    for (const PPtr<MonoScript>& script : FetchMonoManager().GetScripts())
        planner.PlanExistingObject(*script.Resolve());
}

void DataBuilder::AddAssets(const JsonValue& paths) {
    for (const JsonValue& name : paths.elements) {
        const std::string path = BuildInput::GetPathBeside(name.place, name.string);
        std::optional<JsonValue> json = m_Input.ReadJson(path, name.place);
        if (!json) continue;
        const std::string fileName = StripPathExtension(GetPathLastComponent(path));
        ObjectPlanner planner(AddFile(fileName, fileName, path), m_Manager, m_Names, m_Input);
        PlanObjects(planner, std::move(*json));
    }
}

DataFilePlan& DataBuilder::AddFile(const std::string& fileName, const std::string& referenceName,
                                   const std::string& jsonPath, bool isLevel) {
    const std::string jsonName = StripPathExtension(GetPathLastComponent(jsonPath));
    const auto report = [&](const std::string& taken, const DataFilePlan& other) {
        m_Input.AddError({}, jsonPath + " needs another name: " + taken + " is made from " + other.jsonPath);
    };
    for (const DataFilePlan& other : m_Files) {
        if (CompareStringsNoCase(other.fileName, fileName) == 0) {
            report("the data file " + other.fileName, other);
        } else if (isLevel && other.isLevel && CompareStringsNoCase(other.jsonName, jsonName) == 0) {
            report("the level " + other.jsonName, other);
        }
    }
    DataFilePlan& file = m_Files.emplace_back();
    file.fileName = fileName;
    file.referenceName = referenceName;
    file.jsonPath = jsonPath;
    file.jsonName = jsonName;
    file.isLevel = isLevel;
    return file;
}

// Global managers are always written, with their defaults if the project does not name them. The player
// creates the level managers that a level lacks.
void DataBuilder::PlanManagers(ObjectPlanner& planner, JsonValue managers, int firstSlot, int endSlot) {
    const bool isGlobal = firstSlot < kGlobalManagerCount;
    std::vector<std::string> names;
    for (int slot = firstSlot; slot < endSlot; ++slot) {
        names.push_back(ClassIDToName(AccessManagerContext().m_ManagerClassIDs[slot]));
        JsonValue fields = managers.Take(names.back());
        if (fields.kind == JsonKind::kNull) {
            if (!isGlobal) continue;
            fields = JsonValue::Object(managers.place);
        }
        planner.PlanManager(slot, std::move(fields));
    }
    for (const JsonMember& member : managers.members)
        m_Input.AddError(member.name.place, "\"" + member.name.string + "\" is not a manager of " +
                                                (isGlobal ? "the whole game" : "a level") +
                                                "; these are: " + JoinNames(names));
}

void DataBuilder::PlanObjects(ObjectPlanner& planner, JsonValue json) {
    planner.PlanObjects(m_Input.TakeMember(json, "objects", JsonKind::kList));
    for (const JsonMember& member : json.members)
        m_Input.AddError(member.name.place, "unexpected member \"" + member.name.string + "\"");
}

// Scripts go by the name of their own class.
static std::string GetWrittenClassName(Object& object) {
    const MonoBehaviour* behaviour = ObjectCast<MonoBehaviour>(&object);
    const MonoScript* script = behaviour ? behaviour->GetScript().Resolve() : nullptr;
    return script ? script->GetScriptClassName() : object.GetClassName();
}

// A resource path leads to every asset of the name that the project gives; scripts choose one by its class.
void DataBuilder::ListResources(JsonValue& fields) {
    const JsonValue resources = fields.Take("m_Container");
    JsonValue list = JsonValue::List(resources.place);
    for (const JsonMember& resource : resources.members) {
        const JsonPlace& place = resource.value.place;
        if (resource.value.kind != JsonKind::kString) {
            m_Input.AddError(place, "a resource is the name of an asset, not " + Describe(resource.value));
            continue;
        }
        for (const InstanceID asset : m_Names.FindAssets(resource.value, m_Input)) {
            JsonValue& entry = list.elements.emplace_back(JsonValue::List(place));
            entry.elements = {resource.name, JsonValue::Reference(place, asset)};
        }
    }
    fields.Add("m_Container", std::move(list));
}

void DataBuilder::FillObject(PlannedObject& planned) {
    if (planned.importer) {
        const JsonPlace& place = planned.fields.place;
        const std::string path = BuildInput::GetPathBeside(place, planned.importedFile);
        const std::optional<std::string> contents = m_Input.ReadFile(path, place);
        // The importer would have taken some of the fields.
        if (!contents) return;
        ImportedFile file = {*contents, place, m_Input, *planned.object, planned.fields};
        planned.importer->import(file);
    }
    if (ObjectCast<ResourceManager>(planned.object)) ListResources(planned.fields);
    ReadFields(planned);
    NameShader(planned);
}

void DataBuilder::ReadFields(const PlannedObject& planned) {
    JsonFieldSource source(planned.fields, GetWrittenClassName(*planned.object), planned.path, m_Names,
                           m_Input);
    NamedFieldRead transfer(source);
    planned.object->TransferByName(transfer);
    source.Finish();
}

// Colliders, joints and network views take defaults from the rest of their game object, so all components get
// theirs again when that is complete.
void DataBuilder::CompleteComponents() {
    for (const DataFilePlan& file : m_Files) {
        for (const PlannedObject& planned : file.objects) {
            // Renderers learn from these what they draw.
            if (ObjectCast<MeshFilter>(planned.object) || ObjectCast<TextMesh>(planned.object))
                planned.object->OnDataReady(kDataReadyFromFile);
        }
    }
    for (const DataFilePlan& file : m_Files) {
        for (const PlannedObject& planned : file.objects) {
            if (!ObjectCast<Component>(planned.object)) continue;
            planned.object->ApplyDefaults();
            ReadFields(planned);
        }
    }
}

// Scripts and other shaders find a shader by the name in its source.
void DataBuilder::NameShader(const PlannedObject& planned) {
    const Shader* shader = ObjectCast<Shader>(planned.object);
    if (!shader) return;
    const std::string name = ReadShaderName(shader->GetScriptText());
    if (name.empty())
        m_Input.AddError(planned.fields.place, "the shader's source does not begin with Shader \"Name\"");
    if (ScriptMapper* mapper = FetchScriptMapperPtr()) mapper->AddShader(*shader, name);
}

void DataBuilder::WriteDataFiles(const std::string& folder) {
    for (DataFilePlan& file : m_Files)
        for (PlannedObject& planned : file.objects) FillObject(planned);
    if (m_Input.GetErrorCount() != 0) return;
    CompleteComponents();
    PrepareMaterials(m_Files, m_Input);
    PrepareForNetwork(m_Files);
    std::filesystem::create_directories(folder);
    for (const DataFilePlan& file : m_Files) WriteDataFile(file, folder);
}

void DataBuilder::WriteDataFile(const DataFilePlan& file, const std::string& folder) {
    DataFileObjects objects;
    for (const PlannedObject& planned : file.objects) objects.emplace(planned.localFileID, planned.object);
    const std::vector<uint8_t> bytes = EncodeDataFile(m_Manager, file.referenceName, objects);
    const std::string path = JoinPath(folder, file.fileName);
    std::ofstream out(path, std::ios::binary);
    out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    out.close();
    if (!out) m_Input.AddError({}, path + " cannot be written");
}
