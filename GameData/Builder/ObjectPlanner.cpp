#include "GameData/Builder/ObjectPlanner.h"

#include <algorithm>
#include <map>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/ComponentList.h"
#include "GameData/Builder/GameObjectJson.h"
#include "GameData/Builder/Importers.h"
#include "GameData/Builder/NamedClass.h"
#include "GameData/Builder/ObjectNames.h"
#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoManager.h"
#include "Runtime/Mono/ScriptComponents.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Utilities/PathUtility.h"

ObjectPlanner::ObjectPlanner(DataFilePlan& file, PersistentManager& manager, ObjectNames& names,
                             BuildInput& input)
    : m_File(file),
      m_Manager(manager),
      m_Names(names),
      m_Input(input),
      m_FilePath(names.AddPath({file.jsonName})) {}

void ObjectPlanner::PlanManager(int slot, JsonValue fields) {
    const ClassID classID = AccessManagerContext().m_ManagerClassIDs[slot];
    const JsonPlace place = fields.place;
    const JsonValue className = JsonValue::String(place, ClassIDToName(classID));
    // The global managers outlive the level that shares their file, so its objects are out of their reach.
    const ObjectPath* parent = slot < kGlobalManagerCount ? nullptr : &m_FilePath;
    const PlannedObject* manager = PlanObject({className, classID}, JsonValue::Integer(place, slot + 1),
                                              m_Names.AddPath({className.string, parent}), std::move(fields));
    if (manager && slot < kGlobalManagerCount)
        AccessManagerContext().m_Managers[slot] = static_cast<GameManager*>(manager->object);
}

void ObjectPlanner::PlanExistingObject(Object& object) {
    AddObject(object, ChooseLocalFileID({}), m_Names.AddPath({object.GetName(), &m_FilePath}),
              JsonValue::Object({}), object);
}

void ObjectPlanner::PlanObjects(JsonValue objects) {
    for (JsonValue& json : objects.elements) {
        if (json.kind != JsonKind::kObject) {
            m_Input.AddError(json.place, "expected an object, not " + Describe(json));
        } else if (IsGameObjectJson(json)) {
            PlanGameObject(CompleteGameObjectJson(std::move(json), m_Input), m_FilePath, 0);
        } else {
            PlanAsset(std::move(json));
        }
    }
}

// The level may use a game object's file without naming it again.
static std::vector<JsonValue> ListNamesInFiles(const JsonValue& name, const JsonPlace& gameObject) {
    if (name.elements.empty()) return {};
    std::vector<JsonValue> names = {JsonValue::String(gameObject, name.string),
                                    JsonValue::String(name.place, name.string)};
    names.insert(names.end(), name.elements.begin(), name.elements.end());
    return names;
}

InstanceID ObjectPlanner::PlanGameObject(JsonValue json, const ObjectPath& parentPath, InstanceID parent) {
    const JsonPlace place = json.place;
    const JsonValue name = m_Input.TakeMember(json, "name", JsonKind::kString);
    JsonValue components = m_Input.TakeMember(json, "components", JsonKind::kObject);
    JsonValue children = m_Input.TakeMember(json, "children", JsonKind::kList);
    const JsonValue localFileID = json.Take("id");
    // A prefab is inactive; its instances are activated.
    if (!m_File.isLevel) AddLink(json, "m_IsActive", JsonValue::Bool(place, false));

    const ObjectPath& path = m_Names.AddPath({name.string, &parentPath, ListNamesInFiles(name, place)});
    PlannedObject* gameObject =
        PlanObject({JsonValue::String(place, GameObject::kClassName), GameObject::kClassID}, localFileID,
                   path, std::move(json));
    if (!gameObject) return 0;
    gameObject->object->SetName(name.string);

    PlannedObject* transform = PlanComponents(std::move(components), *gameObject);
    if (!transform) return 0;
    const InstanceID transformID = transform->object->GetInstanceID();
    AddLink(transform->fields, "m_Father", JsonValue::Reference(place, parent));
    JsonValue links = JsonValue::List(place);
    for (JsonValue& child : children.elements) {
        const InstanceID childID = PlanGameObject(std::move(child), path, transformID);
        links.elements.push_back(JsonValue::Reference(place, childID));
    }
    AddLink(transform->fields, "m_Children", std::move(links));
    return transformID;
}

// A network view observes a sibling component, which is named by its class.
static void LinkObservedComponent(JsonValue& fields, const std::map<std::string, InstanceID>& siblings) {
    const JsonValue* written = fields.Find("m_Observed");
    const auto observed = siblings.find(written ? written->string : "");
    if (observed == siblings.end()) return;
    const JsonPlace place = fields.Take("m_Observed").place;
    fields.Add("m_Observed", JsonValue::Reference(place, observed->second));
}

// Returns the transform, which every game object has.
PlannedObject* ObjectPlanner::PlanComponents(JsonValue components, PlannedObject& gameObject) {
    const JsonPlace place = gameObject.fields.place;
    PlannedObject* transform = nullptr;
    JsonValue links = JsonValue::List(place);
    std::vector<PlannedObject*> planned;
    std::map<std::string, InstanceID> byClass;
    for (JsonMember& member : CompleteComponentList(std::move(components), place, m_Input)) {
        PlannedObject* component = PlanComponent(member.name, std::move(member.value), gameObject, links);
        if (!component) continue;
        if (ObjectCast<Transform>(component->object)) transform = component;
        planned.push_back(component);
        byClass.emplace(member.name.string, component->object->GetInstanceID());
    }
    for (PlannedObject* component : planned) LinkObservedComponent(component->fields, byClass);
    AddLink(gameObject.fields, "m_Component", std::move(links));
    return transform;
}

// Returns why the class cannot be that of a component, or an empty string if it can.
static std::string GetComponentRefusal(const NamedClass& wanted) {
    const std::string& name = wanted.name.string;
    if (wanted.script) return GetScriptRefusal(wanted.script);
    if (wanted.classID == -1) return {};
    if (!IsDerivedFrom(wanted.classID, Component::kClassID)) return "a " + name + " cannot be a component";
    if (MonoManager::FindScriptByClassName(name))
        return "the engine has a component " + name + " too: give the script another name";
    return {};
}

PlannedObject* ObjectPlanner::PlanComponent(const JsonValue& className, JsonValue fields,
                                            PlannedObject& gameObject, JsonValue& links) {
    const NamedClass wanted = FindComponentClass(className);
    if (const std::string refusal = GetComponentRefusal(wanted); !refusal.empty()) {
        m_Input.AddError(className.place, refusal);
        return nullptr;
    }
    const JsonPlace place = fields.place;
    const InstanceID gameObjectID = gameObject.object->GetInstanceID();
    AddLink(fields, "m_GameObject", JsonValue::Reference(place, gameObjectID));
    PlannedObject* component = PlanObject(wanted, {}, *gameObject.path, std::move(fields), gameObject.object);
    if (!component) return nullptr;

    JsonValue link = JsonValue::List(place);
    link.elements.push_back(JsonValue::Integer(place, component->object->GetClassID()));
    link.elements.push_back(JsonValue::Reference(place, component->object->GetInstanceID()));
    links.elements.push_back(std::move(link));
    return component;
}

void ObjectPlanner::PlanAsset(JsonValue json) {
    const JsonPlace place = json.place;
    const std::string file = m_Input.TakeMember(json, "file", JsonKind::kString).string;
    JsonValue className = json.Take("class");
    const Importer* importer = FindImporter(file, className.string);
    if (!file.empty() && !importer) {
        m_Input.AddError(place, "unknown file type: " + file);
        return;
    }
    if (importer && className.kind == JsonKind::kNull)
        className = JsonValue::String(place, importer->className);
    std::string name = m_Input.TakeMember(json, "name", JsonKind::kString).string;
    if (name.empty()) name = StripPathExtension(GetPathLastComponent(file));

    const JsonValue localFileID = json.Take("id");
    PlannedObject* asset = PlanObject(FindAssetClass(className), localFileID,
                                      m_Names.AddPath({name, &m_FilePath}), std::move(json));
    if (!asset) return;
    if (importer && !IsObjectOfClassOrSubclass(*asset->object, ClassNameToID(importer->className))) {
        m_Input.AddError(className.place, file + " becomes a " + importer->className + ", not a " +
                                              asset->object->GetClassName());
        return;
    }
    asset->object->SetName(name);
    asset->importer = importer;
    asset->importedFile = file;
}

PlannedObject* ObjectPlanner::PlanObject(const NamedClass& wanted, const JsonValue& localFileID,
                                         const ObjectPath& path, JsonValue fields, const Object* owner) {
    if (fields.kind != JsonKind::kObject) {
        m_Input.AddError(fields.place, wanted.name.string + " must be an object, not " + Describe(fields));
        return nullptr;
    }
    Object* object = MakeObject(wanted);
    if (!object) return nullptr;
    return &AddObject(*object, ChooseLocalFileID(localFileID), path, std::move(fields),
                      owner ? *owner : *object);
}

static std::string ListInstantiable(const ClassRecord& base) {
    std::vector<ClassID> classes;
    ListDerivedClasses(base.classID, classes, true);
    std::vector<std::string> names;
    for (const ClassID classID : classes) names.push_back(ClassIDToName(classID));
    return JoinNames(names);
}

Object* ObjectPlanner::MakeObject(const NamedClass& wanted) {
    const std::string quotedName = "\"" + wanted.name.string + "\"";
    const ClassRecord* record = FindClassRecord(wanted.classID);
    if (!record || record->isAbstract) {
        m_Input.AddError(wanted.name.place,
                         !record
                             ? "there is no class " + quotedName +
                                   "; if it is a script, is it a MonoBehaviour in one of the game's SCRIPTS?"
                             : "cannot instantiate the abstract class " + quotedName +
                                   ", only those that derive from it: " + ListInstantiable(*record));
        return nullptr;
    }
    Object* object = ObjectFactory(wanted.classID, 0, kCreateRegistered);
    object->ApplyDefaults();
    if (wanted.script) static_cast<MonoBehaviour*>(object)->AssignScript(wanted.script);
    return object;
}

PlannedObject& ObjectPlanner::AddObject(Object& object, int32_t localFileID, const ObjectPath& path,
                                        JsonValue fields, const Object& owner) {
    m_Manager.MakeObjectPersistent(object.GetInstanceID(), localFileID, m_File.referenceName);
    m_Names.Add(path, object, owner, m_File.isLevel);
    return m_File.objects.emplace_back(
        PlannedObject{&object, localFileID, &path, std::move(fields), nullptr, {}});
}

int32_t ObjectPlanner::ChooseLocalFileID(const JsonValue& wanted) {
    int32_t chosen = m_File.isLevel ? kManagerSlotCount + 1 : 1;
    if (!m_LocalFileIDs.empty()) chosen = std::max(chosen, *m_LocalFileIDs.rbegin() + 1);
    if (wanted.kind == JsonKind::kInteger && wanted.integer > 0 && wanted.integer <= INT32_MAX) {
        chosen = static_cast<int32_t>(wanted.integer);
    } else if (wanted.kind != JsonKind::kNull) {
        m_Input.AddError(wanted.place, "an \"id\" is a whole number above 0, not " + Describe(wanted));
    }
    if (!m_LocalFileIDs.insert(chosen).second)
        m_Input.AddError(wanted.place, "another object has the id " + std::to_string(chosen) + " already");
    return chosen;
}

void ObjectPlanner::AddLink(JsonValue& fields, const char* name, JsonValue link) {
    if (const JsonValue* written = fields.Find(name))
        m_Input.AddError(written->place, std::string("\"") + name + "\" is filled by the builder");
    fields.Add(name, std::move(link));
}
