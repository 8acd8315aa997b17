#include "GameData/Builder/ObjectPlanner.h"

#include <algorithm>
#include <map>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/ComponentList.h"
#include "GameData/Builder/GameObjectText.h"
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
      m_FilePath(names.AddPath({file.textName})) {}

void ObjectPlanner::PlanManager(int slot, TextValue fields) {
    const ClassID classID = AccessManagerContext().m_ManagerClassIDs[slot];
    const TextPlace place = fields.place;
    const TextValue className = TextValue::Text(place, ClassIDToName(classID));
    // The global managers outlive the level that shares their file, so its objects are out of their reach.
    const ObjectPath* parent = slot < kGlobalManagerCount ? nullptr : &m_FilePath;
    const PlannedObject* manager = PlanObject({className, classID}, TextValue::Integer(place, slot + 1),
                                              m_Names.AddPath({className.text, parent}), std::move(fields));
    if (manager != nullptr && slot < kGlobalManagerCount)
        AccessManagerContext().m_Managers[slot] = static_cast<GameManager*>(manager->object);
}

void ObjectPlanner::PlanExistingObject(Object& object) {
    AddObject(object, ChooseLocalFileID({}), m_Names.AddPath({object.GetName(), &m_FilePath}),
              TextValue::Object({}), object);
}

void ObjectPlanner::PlanObjects(TextValue objects) {
    for (TextValue& text : objects.elements) {
        if (text.kind != TextKind::kObject) {
            m_Input.AddError(text.place, "expected an object, not " + Describe(text));
        } else if (IsGameObjectText(text)) {
            PlanGameObject(CompleteGameObjectText(std::move(text), m_Input), m_FilePath, 0);
        } else {
            PlanAsset(std::move(text));
        }
    }
}

// The level may use a game object's file without naming it again.
static std::vector<TextValue> ListNamesInFiles(const TextValue& name, const TextPlace& gameObject) {
    if (name.elements.empty()) return {};
    std::vector<TextValue> names = {TextValue::Text(gameObject, name.text),
                                    TextValue::Text(name.place, name.text)};
    names.insert(names.end(), name.elements.begin(), name.elements.end());
    return names;
}

InstanceID ObjectPlanner::PlanGameObject(TextValue text, const ObjectPath& parentPath, InstanceID parent) {
    const TextPlace place = text.place;
    const TextValue name = m_Input.TakeMember(text, "name", TextKind::kText);
    TextValue components = m_Input.TakeMember(text, "components", TextKind::kObject);
    TextValue children = m_Input.TakeMember(text, "children", TextKind::kList);
    const TextValue localFileID = text.Take("id");
    // A prefab is inactive; its instances are activated.
    if (!m_File.isLevel) AddLink(text, "m_IsActive", TextValue::Bool(place, false));

    const ObjectPath& path = m_Names.AddPath({name.text, &parentPath, ListNamesInFiles(name, place)});
    PlannedObject* gameObject =
        PlanObject({TextValue::Text(place, GameObject::kClassName), GameObject::kClassID}, localFileID, path,
                   std::move(text));
    if (gameObject == nullptr) return 0;
    gameObject->object->SetName(name.text);

    PlannedObject* transform = PlanComponents(std::move(components), *gameObject);
    if (transform == nullptr) return 0;
    const InstanceID transformID = transform->object->GetInstanceID();
    AddLink(transform->fields, "m_Father", TextValue::Reference(place, parent));
    TextValue links = TextValue::List(place);
    for (TextValue& child : children.elements) {
        const InstanceID childID = PlanGameObject(std::move(child), path, transformID);
        links.elements.push_back(TextValue::Reference(place, childID));
    }
    AddLink(transform->fields, "m_Children", std::move(links));
    return transformID;
}

// A network view observes a sibling component, which is named by its class.
static void LinkObservedComponent(TextValue& fields, const std::map<std::string, InstanceID>& siblings) {
    const TextValue* written = fields.Find("m_Observed");
    const auto observed = siblings.find(written != nullptr ? written->text : "");
    if (observed == siblings.end()) return;
    const TextPlace place = fields.Take("m_Observed").place;
    fields.Add("m_Observed", TextValue::Reference(place, observed->second));
}

// Returns the transform, which every game object has.
PlannedObject* ObjectPlanner::PlanComponents(TextValue components, PlannedObject& gameObject) {
    const TextPlace place = gameObject.fields.place;
    PlannedObject* transform = nullptr;
    TextValue links = TextValue::List(place);
    std::vector<PlannedObject*> planned;
    std::map<std::string, InstanceID> byClass;
    for (TextMember& member : CompleteComponentList(std::move(components), place, m_Input)) {
        PlannedObject* component = PlanComponent(member.name, std::move(member.value), gameObject, links);
        if (component == nullptr) continue;
        if (ObjectCast<Transform>(component->object)) transform = component;
        planned.push_back(component);
        byClass.emplace(member.name.text, component->object->GetInstanceID());
    }
    for (PlannedObject* component : planned) LinkObservedComponent(component->fields, byClass);
    AddLink(gameObject.fields, "m_Component", std::move(links));
    return transform;
}

// Returns why the class cannot be that of a component, or an empty string if it can.
static std::string GetComponentRefusal(const NamedClass& wanted) {
    const std::string& name = wanted.name.text;
    if (wanted.script != nullptr) return GetScriptRefusal(wanted.script);
    if (wanted.classID == -1) return {};
    if (!IsDerivedFrom(wanted.classID, Component::kClassID)) return "a " + name + " cannot be a component";
    if (MonoManager::FindScriptByClassName(name) != nullptr)
        return "the engine has a component " + name + " too: give the script another name";
    return {};
}

PlannedObject* ObjectPlanner::PlanComponent(const TextValue& className, TextValue fields,
                                            PlannedObject& gameObject, TextValue& links) {
    const NamedClass wanted = FindComponentClass(className);
    if (const std::string refusal = GetComponentRefusal(wanted); !refusal.empty()) {
        m_Input.AddError(className.place, refusal);
        return nullptr;
    }
    const TextPlace place = fields.place;
    const InstanceID gameObjectID = gameObject.object->GetInstanceID();
    AddLink(fields, "m_GameObject", TextValue::Reference(place, gameObjectID));
    PlannedObject* component = PlanObject(wanted, {}, *gameObject.path, std::move(fields), gameObject.object);
    if (component == nullptr) return nullptr;

    TextValue link = TextValue::List(place);
    link.elements.push_back(TextValue::Integer(place, component->object->GetClassID()));
    link.elements.push_back(TextValue::Reference(place, component->object->GetInstanceID()));
    links.elements.push_back(std::move(link));
    return component;
}

void ObjectPlanner::PlanAsset(TextValue text) {
    const TextPlace place = text.place;
    const std::string file = m_Input.TakeMember(text, "file", TextKind::kText).text;
    TextValue className = text.Take("class");
    const Importer* importer = FindImporter(file, className.text);
    if (!file.empty() && importer == nullptr) {
        m_Input.AddError(place, "unknown file type: " + file);
        return;
    }
    if (importer != nullptr && className.kind == TextKind::kNull)
        className = TextValue::Text(place, importer->className);
    std::string name = m_Input.TakeMember(text, "name", TextKind::kText).text;
    if (name.empty()) name = StripPathExtension(GetPathLastComponent(file));

    const TextValue localFileID = text.Take("id");
    PlannedObject* asset = PlanObject(FindAssetClass(className), localFileID,
                                      m_Names.AddPath({name, &m_FilePath}), std::move(text));
    if (asset == nullptr) return;
    if (importer != nullptr &&
        !IsObjectOfClassOrSubclass(*asset->object, ClassNameToID(importer->className))) {
        m_Input.AddError(className.place, file + " becomes a " + importer->className + ", not a " +
                                              asset->object->GetClassName());
        return;
    }
    asset->object->SetName(name);
    asset->importer = importer;
    asset->importedFile = file;
}

PlannedObject* ObjectPlanner::PlanObject(const NamedClass& wanted, const TextValue& localFileID,
                                         const ObjectPath& path, TextValue fields, const Object* owner) {
    if (fields.kind != TextKind::kObject) {
        m_Input.AddError(fields.place, wanted.name.text + " must be an object, not " + Describe(fields));
        return nullptr;
    }
    Object* object = MakeObject(wanted);
    if (object == nullptr) return nullptr;
    return &AddObject(*object, ChooseLocalFileID(localFileID), path, std::move(fields),
                      owner != nullptr ? *owner : *object);
}

Object* ObjectPlanner::MakeObject(const NamedClass& wanted) {
    const std::string quotedName = "\"" + wanted.name.text + "\"";
    const ClassRecord* record = FindClassRecord(wanted.classID);
    if (record == nullptr || record->isAbstract) {
        m_Input.AddError(wanted.name.place,
                         record == nullptr ? "there is no class " + quotedName +
                                                 "; if it is a script, is its file among the game's SCRIPTS?"
                                           : "cannot instantiate the abstract class " + quotedName);
        return nullptr;
    }
    Object* object = ObjectFactory(wanted.classID, 0, kCreateRegistered);
    object->ApplyDefaults();
    if (wanted.script != nullptr) static_cast<MonoBehaviour*>(object)->AssignScript(wanted.script);
    return object;
}

PlannedObject& ObjectPlanner::AddObject(Object& object, int32_t localFileID, const ObjectPath& path,
                                        TextValue fields, const Object& owner) {
    m_Manager.MakeObjectPersistent(object.GetInstanceID(), localFileID, m_File.referenceName);
    m_Names.Add(path, object, owner, m_File.isLevel);
    return m_File.objects.emplace_back(
        PlannedObject{&object, localFileID, &path, std::move(fields), nullptr, {}});
}

int32_t ObjectPlanner::ChooseLocalFileID(const TextValue& wanted) {
    int32_t chosen = m_File.isLevel ? kManagerSlotCount + 1 : 1;
    if (!m_LocalFileIDs.empty()) chosen = std::max(chosen, *m_LocalFileIDs.rbegin() + 1);
    if (wanted.kind == TextKind::kInteger && wanted.integer > 0 && wanted.integer <= INT32_MAX) {
        chosen = static_cast<int32_t>(wanted.integer);
    } else if (wanted.kind != TextKind::kNull) {
        m_Input.AddError(wanted.place, "an \"id\" is a whole number above 0, not " + Describe(wanted));
    }
    if (!m_LocalFileIDs.insert(chosen).second)
        m_Input.AddError(wanted.place, "another object has the id " + std::to_string(chosen) + " already");
    return chosen;
}

void ObjectPlanner::AddLink(TextValue& fields, const char* name, TextValue link) {
    if (const TextValue* written = fields.Find(name))
        m_Input.AddError(written->place, std::string("\"") + name + "\" is filled by the builder");
    fields.Add(name, std::move(link));
}
