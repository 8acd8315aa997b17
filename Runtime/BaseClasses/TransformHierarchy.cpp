// How transforms hang together: fathers and children, their search by path, and their repair after loading.

#include <algorithm>
#include <cmath>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Utilities/Report.h"

Transform::~Transform() {
    if (IsPersistent()) {
        UnloadLinks();
    } else {
        DestroyChildren();
        RemoveFromParent();
    }
}

// The file still has this transform: its relatives will load it again when they need it.
void Transform::UnloadLinks() {
    for (const ObjectRef<Transform>& child : m_Children) {
        Transform* loaded = child.ResolveIfLoaded();
        if (loaded && loaded->m_Father.GetInstanceID() == GetInstanceID()) loaded->m_Father.ForgetAddress();
    }
    if (Transform* father = m_Father.ResolveIfLoaded()) {
        for (ObjectRef<Transform>& sibling : father->m_Children)
            if (sibling.GetInstanceID() == GetInstanceID()) sibling.ForgetAddress();
    }
}

void Transform::DestroyChildren() {
    while (!m_Children.empty()) {
        Transform* child = m_Children.back().Resolve();
        // Out of the list before it is destroyed: a child that names another father would never leave it.
        m_Children.pop_back();
        if (!child) continue;
        child->m_Father = nullptr;
        if (GameObject* gameObject = child->GetGameObject()) DestroyObjectNow(gameObject);
    }
}

int32_t Transform::FindChild(const Transform* transform) const {
    int32_t index = 0;
    while (index < GetChildCount() && GetChild(index) != transform) ++index;
    return index;
}

void Transform::RemoveFromParent() {
    Transform* father = m_Father.ResolveIfLoaded();
    if (!father) return;
    const int32_t index = father->FindChild(this);
    if (index == father->GetChildCount()) return;
    father->m_Children.erase(father->m_Children.begin() + index);
    father->MarkChanged();
}

bool Transform::SetParent(Transform* father, bool keepWorldPose) {
    if (father && father->IsChildOf(this)) return false;

    const Vector3f position = GetPosition();
    const Quaternionf rotation = GetRotation();
    const Matrix3x3f rotationAndScale = GetWorldRotationAndScale();

    RemoveFromParent();
    if (father) {
        father->m_Children.push_back(this);
        father->MarkChanged();
    }
    m_Father = father;

    if (keepWorldPose) {
        SetRotation(rotation);
        SetPosition(position);
        SetWorldRotationAndScale(rotationAndScale);
    } else {
        NotifyChanged(kEverythingChanged);
    }
    MarkChanged();
    InvalidateWorldMatrixCache();
    return true;
}

Transform* Transform::GetRoot() {
    Transform* root = this;
    while (Transform* father = root->GetParent()) root = father;
    return root;
}

bool Transform::IsChildOf(const Transform* other) const {
    const Transform* transform = this;
    while (transform && transform != other) transform = transform->GetParent();
    return transform != nullptr;
}

int32_t Transform::GetDepth() const {
    int32_t depth = 0;
    for (const Transform* father = GetParent(); father; father = father->GetParent()) ++depth;
    return depth;
}

Transform* Transform::FindChildByPath(const std::string& path) {
    if (path.starts_with('/')) return FindActiveTransformByPath(path);
    if (path == "..") return GetParent();
    if (path.starts_with("../")) return GetParent() ? GetParent()->FindChildByPath(path.substr(3)) : nullptr;

    const size_t slash = path.find('/');
    const std::string name = path.substr(0, slash);
    for (const ObjectRef<Transform>& entry : m_Children) {
        Transform* child = entry.Resolve();
        if (!child || child->GetName() != name) continue;
        return slash == std::string::npos ? child : child->FindChildByPath(path.substr(slash + 1));
    }
    return nullptr;
}

// The transform that the path names, when it begins with this game object.
static Transform* FindTransformFromRoot(const std::string& path, const GameObject& gameObject,
                                        bool rootOnly) {
    const std::string& name = gameObject.GetName();
    // A name ends where its part of the path does: "Player" does not begin "PlayerCamera".
    if (!path.starts_with(name) || (path.size() > name.size() && path[name.size()] != '/')) return nullptr;
    Transform* transform = FindComponent<Transform>(gameObject);
    if (!transform || (rootOnly && transform->GetParent())) return nullptr;

    const std::string rest = path.size() > name.size() ? path.substr(name.size() + 1) : "";
    if (rest.empty() && gameObject.IsActive()) return transform;
    Transform* found = transform->FindChildByPath(rest);
    return found && found->IsGameObjectActive() ? found : nullptr;
}

Transform* FindActiveTransformByPath(const std::string& path) {
    const bool rootOnly = path.starts_with('/');
    const std::string names = path.substr(rootOnly ? 1 : 0);
    if (names.empty()) return nullptr;

    ActiveGameObjectLists& lists = GetActiveGameObjectLists();
    for (IntrusiveList<GameObject>* list : {&lists.tagged, &lists.untagged})
        for (const GameObject& gameObject : *list)
            if (Transform* found = FindTransformFromRoot(names, gameObject, rootOnly)) return found;
    return nullptr;
}

void Transform::CheckConsistency() {
    Super::CheckConsistency();
    const auto makeFinite = [](auto&... values) { ((values = std::isfinite(values) ? values : 0), ...); };
    makeFinite(m_LocalRotation.x, m_LocalRotation.y, m_LocalRotation.z, m_LocalRotation.w);
    makeFinite(m_LocalPosition.x, m_LocalPosition.y, m_LocalPosition.z);
    makeFinite(m_LocalScale.x, m_LocalScale.y, m_LocalScale.z);
    m_LocalRotation = QuaternionNormalize(m_LocalRotation);
    UpdateScaleKind();

    if (HasCyclicFathers()) {
        ReportError("CheckConsistency: Transform is its own ancestor", this);
        m_Father = nullptr;
    }
    if (Transform* father = GetParent()) {
        if (father->FindChild(this) == father->GetChildCount()) father->m_Children.push_back(this);
    }
    RemoveForeignChildren();
}

bool Transform::HasCyclicFathers() const {
    // A circle may also lie above this transform, without passing through it.
    int32_t stepsLeft = GetLiveObjectCount();
    for (const Transform* father = GetParent(); father; father = father->GetParent())
        if (father == this || --stepsLeft < 0) return true;
    return false;
}

void Transform::RemoveForeignChildren() {
    for (size_t i = 0; i < m_Children.size();) {
        Transform* child = m_Children[i].Resolve();
        if (child && child->GetParent() == this) {
            ++i;
            continue;
        }
        if (child) {
            ReportError("CheckConsistency: Transform child has another father", child);
        } else {
            ReportError("CheckConsistency: Transform child cant be loaded", this);
        }
        // Resolving may have changed the list.
        if (i < m_Children.size()) m_Children.erase(m_Children.begin() + static_cast<ptrdiff_t>(i));
    }
}
