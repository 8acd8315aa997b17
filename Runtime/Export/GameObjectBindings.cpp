#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/TagManager.h"
#include "Runtime/BaseClasses/TagSearch.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Mono/AddComponent.h"
#include "Runtime/Mono/ScriptMessages.h"
#include "Runtime/Mono/ScriptSearch.h"
#include "Runtime/Player/CreatePrimitive.h"
#include "Runtime/Utilities/Report.h"

// GameObject, Component and Behaviour. Most of what a game object can do, scripts can also ask of any of its
// components.

static GameObject& GetOwner(const Component& component) {
    GameObject* gameObject = component.GetGameObject();
    if (!gameObject) RaiseNullReferenceException();
    return *gameObject;
}
static GameObject& GetOwner(GameObject& gameObject) {
    return gameObject;
}

template <class T, ManagedName kClassName>
static Component* Get(T& object) {
    static const ClassID classID = ClassNameToID(kClassName.text);
    return GetOwner(object).FindComponentByClassID(classID);
}

template <class T>
static Component* GetComponent(T& object, MonoClass* type) {
    return FindComponentOfScriptClass(GetOwner(object), type);
}

template <class T>
static std::vector<Component*> GetComponents(T& object, MonoClass* type) {
    return FindComponentsOfScriptClass(GetOwner(object), type);
}

static uint16_t GetTagNumber(const std::string& tag) {
    const int32_t number = StringToTag(tag);
    if (number == -1) RaiseOrvelException("Tag: " + tag + " is not defined!");
    return static_cast<uint16_t>(number);
}

template <class T>
static const std::string& GetTag(T& object) {
    return TagToString(GetOwner(object).GetTag());
}
template <class T>
static void SetTag(T& object, const std::string& tag) {
    GetOwner(object).SetTag(GetTagNumber(tag));
}
template <class T>
static bool CompareTag(T& object, const std::string& tag) {
    return GetOwner(object).GetTag() == GetTagNumber(tag);
}

template <class T>
static bool GetActive(T& object) {
    return GetOwner(object).IsActive();
}
template <class T>
static void SetActive(T& object, bool active) {
    if (active) {
        GetOwner(object).BecomeActive();
    } else {
        GetOwner(object).BecomeInactive(kDeactivate);
    }
}

static void SendToActive(GameObject& gameObject, const std::string& method, MonoObject* value) {
    if (gameObject.IsActive()) SendScriptMessageToGameObject(gameObject, method, value);
}

// The options are accepted and ignored.
template <class T>
static void SendMessage(T& object, const std::string& method, MonoObject* value, int32_t) {
    SendToActive(GetOwner(object), method, value);
}

// A receiver may change the hierarchy, so the game objects are collected before the first call.
static void SendToAll(const std::vector<GameObject*>& gameObjects, const std::string& method,
                      MonoObject* value) {
    for (GameObject* gameObject : gameObjects) SendToActive(*gameObject, method, value);
}

template <class T>
static void SendMessageUpwards(T& object, const std::string& method, MonoObject* value, int32_t) {
    std::vector<GameObject*> receivers = {&GetOwner(object)};
    const Transform* transform = FindComponent<Transform>(GetOwner(object));
    for (transform = transform ? transform->GetParent() : nullptr; transform;
         transform = transform->GetParent())
        receivers.push_back(&GetOwner(*transform));
    SendToAll(receivers, method, value);
}

static void ListHierarchy(GameObject& gameObject, std::vector<GameObject*>& listed) {
    listed.push_back(&gameObject);
    const Transform* transform = FindComponent<Transform>(gameObject);
    for (int32_t i = 0; transform && i < transform->GetChildCount(); ++i) {
        if (const Transform* child = transform->GetChild(i)) ListHierarchy(GetOwner(*child), listed);
    }
}

template <class T>
static void BroadcastMessage(T& object, const std::string& method, MonoObject* value, int32_t) {
    std::vector<GameObject*> receivers;
    ListHierarchy(GetOwner(object), receivers);
    SendToAll(receivers, method, value);
}

static void CreateGameObjectFor(MonoObject* wrapper, MonoString* name) {
    if (!wrapper) RaiseNullReferenceException();
    const std::string text = name ? ManagedStringToStdString(name) : "New Game Object";
    AttachManagedWrapper(*CreateGameObject(text, {"Transform"}), wrapper);
}

static Component* AddComponentOrReport(GameObject& gameObject, const std::string& className) {
    std::string reason;
    Component* component = AddComponentByName(gameObject, className, &reason);
    if (!component && !reason.empty()) ReportError(reason, &gameObject);
    return component;
}

static GameObject* FindByPath(const std::string& path) {
    const Transform* transform = FindActiveTransformByPath(path);
    return transform ? transform->GetGameObject() : nullptr;
}

template <ManagedName kClass, class T>
static void BindSharedCalls() {
    Bind<kClass + "::get_transform", &Get<T, "Transform">>();
    Bind<kClass + "::get_rigidbody", &Get<T, "Rigidbody">>();
    Bind<kClass + "::get_camera", &Get<T, "Camera">>();
    Bind<kClass + "::get_light", &Get<T, "Light">>();
    Bind<kClass + "::get_animation", &Get<T, "Animation">>();
    Bind<kClass + "::get_constantForce", &Get<T, "ConstantForce">>();
    Bind<kClass + "::get_renderer", &Get<T, "Renderer">>();
    Bind<kClass + "::get_audio", &Get<T, "AudioSource">>();
    Bind<kClass + "::get_guiText", &Get<T, "GUIText">>();
    Bind<kClass + "::get_networkView", &Get<T, "NetworkView">>();
    Bind<kClass + "::get_guiElement", &Get<T, "GUIElement">>();
    Bind<kClass + "::get_guiTexture", &Get<T, "GUITexture">>();
    Bind<kClass + "::get_collider", &Get<T, "Collider">>();
    Bind<kClass + "::get_hingeJoint", &Get<T, "HingeJoint">>();
    Bind<kClass + "::get_particleEmitter", &Get<T, "ParticleEmitter">>();

    Bind<kClass + "::INTERNAL_CALL_GetComponent", &GetComponent<T>>();
    Bind<kClass + "::INTERNAL_CALL_GetComponents", &GetComponents<T>>();
    BindProperty<kClass, "active", &GetActive<T>, &SetActive<T>>();
    BindProperty<kClass, "tag", &GetTag<T>, &SetTag<T>>();
    Bind<kClass + "::INTERNAL_CALL_CompareTag", &CompareTag<T>>();
    Bind<kClass + "::INTERNAL_CALL_SendMessage", &SendMessage<T>>();
    Bind<kClass + "::INTERNAL_CALL_SendMessageUpwards", &SendMessageUpwards<T>>();
    Bind<kClass + "::INTERNAL_CALL_BroadcastMessage", &BroadcastMessage<T>>();
}

static const InternalCalls s_GameObjectCalls([] {
    BindSharedCalls<"OrvelEngine.GameObject", GameObject>();
    BindSharedCalls<"OrvelEngine.Component", const Component>();
    Bind<"OrvelEngine.Component::get_gameObject", &Component::GetGameObject>();

    Bind<"OrvelEngine.GameObject::INTERNAL_CALL_Internal_CreateGameObject", &CreateGameObjectFor>();
    Bind<"OrvelEngine.GameObject::INTERNAL_CALL_CreatePrimitive", &CreatePrimitive>();
    Bind<"OrvelEngine.GameObject::INTERNAL_CALL_GetComponentByName", &FindComponentByClassName>();
    Bind<"OrvelEngine.GameObject::INTERNAL_CALL_AddComponent", &AddComponentOrReport>();
    BindProperty<"OrvelEngine.GameObject", "isStatic", &GameObject::IsStatic, &GameObject::SetStatic>();
    BindProperty<"OrvelEngine.GameObject", "layer", &GameObject::GetLayer, &GameObject::SetLayer>();
    Bind<"OrvelEngine.GameObject::INTERNAL_CALL_FindGameObjectWithTag",
         [](const std::string& tag) { return FindGameObjectWithTag(GetTagNumber(tag)); }>();
    Bind<"OrvelEngine.GameObject::INTERNAL_CALL_FindGameObjectsWithTag",
         [](const std::string& tag) { return FindGameObjectsWithTag(GetTagNumber(tag)); }>();
    Bind<"OrvelEngine.GameObject::INTERNAL_CALL_Find", &FindByPath>();

    BindProperty<"OrvelEngine.Behaviour", "enabled", &Behaviour::GetEnabled, &Behaviour::SetEnabled>();
});
