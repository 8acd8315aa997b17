#include "GameData/Builder/ObjectPlanner.h"

#include <algorithm>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/Importers.h"
#include "GameData/Builder/ObjectNames.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Graphics/Transform.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Utilities/PathUtility.h"

void ObjectPlanner::PlanManager(int slot, TextValue fields) {
    const std::string& className = ClassIDToName(AccessManagerContext().m_ManagerClassIDs[slot]);
    const TextPlace place = fields.place;
    PlanObject(TextValue::Text(place, className), TextValue::Integer(place, slot + 1),
               m_File.textName + "/" + className, std::move(fields));
}

void ObjectPlanner::PlanObjects(TextValue objects) {
    for (TextValue& text : objects.elements) {
        if (text.kind != TextKind::kObject) {
            m_Input.Complain(text.place, "an object with fields is wanted here, not " + Describe(text));
        } else if (text.Find("class") != nullptr || text.Find("file") != nullptr) {
            PlanAsset(std::move(text));
        } else {
            PlanGameObject(std::move(text), m_File.textName, 0);
        }
    }
}

InstanceID ObjectPlanner::PlanGameObject(TextValue text, const std::string& parentPath, InstanceID father) {
    const TextPlace place = text.place;
    const std::string name = TakeText(text, "name");
    TextValue components = text.Take("components");
    TextValue children = TakeList(text, "children");
    const TextValue localFileID = text.Take("id");
    // A prefab sleeps; what is made of it wakes up.
    if (!m_File.isLevel) AddLink(text, "m_IsActive", TextValue::Bool(place, false));

    PlannedObject* gameObject = PlanObject(TextValue::Text(place, GameObject::kClassName), localFileID,
                                           parentPath + "/" + name, std::move(text));
    if (gameObject == nullptr) return 0;
    gameObject->object->SetName(name);

    PlannedObject* transform = PlanComponents(std::move(components), *gameObject);
    if (transform == nullptr) return 0;
    const InstanceID transformID = transform->object->GetInstanceID();
    AddLink(transform->fields, "m_Father", TextValue::Reference(place, father));
    TextValue links = TextValue::List(place);
    for (TextValue& child : children.elements) {
        const InstanceID childID = PlanGameObject(std::move(child), gameObject->path, transformID);
        links.elements.push_back(TextValue::Reference(place, childID));
    }
    AddLink(transform->fields, "m_Children", std::move(links));
    return transformID;
}

// Gives the transform, which every game object has.
PlannedObject* ObjectPlanner::PlanComponents(TextValue components, PlannedObject& gameObject) {
    if (components.kind != TextKind::kObject && components.kind != TextKind::kNull) {
        m_Input.Complain(components.place, "components are written as {\"Class\": {fields}, ...}, not as " +
                                               Describe(components));
        return nullptr;
    }
    const TextPlace place = gameObject.fields.place;
    if (components.Find(Transform::kClassName) == nullptr) {
        TextMember transform = {TextValue::Text(place, Transform::kClassName), TextValue::Object(place)};
        components.members.insert(components.members.begin(), std::move(transform));
    }

    PlannedObject* transform = nullptr;
    TextValue links = TextValue::List(place);
    for (TextMember& member : components.members) {
        // A list of several of the same class.
        const bool isList = member.value.kind == TextKind::kList;
        std::vector<TextValue> single;
        if (!isList) single.push_back(std::move(member.value));
        for (TextValue& fields : isList ? member.value.elements : single) {
            PlannedObject* component = PlanComponent(member.name, std::move(fields), gameObject, links);
            if (component != nullptr && ObjectCast<Transform>(component->object)) transform = component;
        }
    }
    AddLink(gameObject.fields, "m_Component", std::move(links));
    return transform;
}

PlannedObject* ObjectPlanner::PlanComponent(const TextValue& className, TextValue fields,
                                            PlannedObject& gameObject, TextValue& links) {
    const TextPlace place = fields.place;
    const InstanceID gameObjectID = gameObject.object->GetInstanceID();
    AddLink(fields, "m_GameObject", TextValue::Reference(place, gameObjectID));
    PlannedObject* component =
        PlanObject(className, {}, gameObject.path, std::move(fields), gameObject.object);
    if (component == nullptr) return nullptr;
    if (ObjectCast<Component>(component->object) == nullptr)
        m_Input.Complain(className.place, "a " + className.text + " cannot be a component");

    TextValue link = TextValue::List(place);
    link.elements.push_back(TextValue::Integer(place, component->object->GetClassID()));
    link.elements.push_back(TextValue::Reference(place, component->object->GetInstanceID()));
    links.elements.push_back(std::move(link));
    return component;
}

void ObjectPlanner::PlanAsset(TextValue text) {
    const TextPlace place = text.place;
    const std::string file = TakeText(text, "file");
    const Importer* importer = FindImporter(file);
    if (!file.empty() && importer == nullptr) {
        m_Input.Complain(place, "nothing is known about files like " + file);
        return;
    }
    TextValue className = text.Take("class");
    if (importer != nullptr && className.kind == TextKind::kNull)
        className = TextValue::Text(place, importer->className);
    std::string name = TakeText(text, "name");
    if (name.empty()) name = StripPathExtension(GetPathLastComponent(file));

    const TextValue localFileID = text.Take("id");
    PlannedObject* asset = PlanObject(className, localFileID, m_File.textName + "/" + name, std::move(text));
    if (asset == nullptr) return;
    asset->object->SetName(name);
    asset->importer = importer;
    asset->importedFile = file;
}

PlannedObject* ObjectPlanner::PlanObject(const TextValue& className, const TextValue& localFileID,
                                         const std::string& path, TextValue fields, const Object* owner) {
    if (fields.kind != TextKind::kObject) {
        m_Input.Complain(fields.place,
                         className.text + " wants an object with fields, not " + Describe(fields));
        return nullptr;
    }
    const ClassRecord* record = FindClassRecord(ClassNameToID(className.text));
    if (record == nullptr || record->isAbstract) {
        m_Input.Complain(className.place,
                         (record == nullptr ? "there is no class \"" : "nothing can be just a \"") +
                             className.text + "\"");
        return nullptr;
    }
    Object* object = ObjectFactory(record->classID, 0, kCreateRegistered);
    object->ApplyDefaults();
    const int32_t chosenID = ChooseLocalFileID(localFileID);
    m_Manager.MakeObjectPersistent(object->GetInstanceID(), chosenID, m_File.referenceName);
    m_Names.Add(path, *object, owner != nullptr ? *owner : *object, m_File.isLevel);
    return &m_File.objects.emplace_back(
        PlannedObject{object, chosenID, path, std::move(fields), nullptr, {}});
}

int32_t ObjectPlanner::ChooseLocalFileID(const TextValue& wanted) {
    int32_t chosen = m_File.isLevel ? kManagerSlotCount + 1 : 1;
    if (!m_LocalFileIDs.empty()) chosen = std::max(chosen, *m_LocalFileIDs.rbegin() + 1);
    if (wanted.kind == TextKind::kInteger && wanted.integer > 0 && wanted.integer <= INT32_MAX) {
        chosen = static_cast<int32_t>(wanted.integer);
    } else if (wanted.kind != TextKind::kNull) {
        m_Input.Complain(wanted.place, "an \"id\" is a whole number above 0, not " + Describe(wanted));
    }
    if (!m_LocalFileIDs.insert(chosen).second)
        m_Input.Complain(wanted.place, "another object has the id " + std::to_string(chosen) + " already");
    return chosen;
}

TextValue ObjectPlanner::TakeList(TextValue& text, const char* name) {
    TextValue list = text.Take(name);
    if (list.kind != TextKind::kList && list.kind != TextKind::kNull)
        m_Input.Complain(list.place, std::string("\"") + name + "\" wants a list, not " + Describe(list));
    return list;
}

std::string ObjectPlanner::TakeText(TextValue& text, const char* name) {
    const TextValue value = text.Take(name);
    if (value.kind != TextKind::kText && value.kind != TextKind::kNull)
        m_Input.Complain(value.place, std::string("\"") + name + "\" wants a text, not " + Describe(value));
    return value.text;
}

void ObjectPlanner::AddLink(TextValue& fields, const char* name, TextValue link) {
    if (const TextValue* written = fields.Find(name))
        m_Input.Complain(written->place, std::string("\"") + name + "\" is filled by the builder");
    fields.Add(name, std::move(link));
}
