// Parents and children: linking them, searching by path, and repairing the links after loading.

#include <algorithm>
#include <cmath>
#include <utility>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Utilities/Assert.h"
#include "Runtime/Utilities/Report.h"

void Transform::Withdraw() {
    if (IsPersistent()) {
        UnloadLinks();
    } else {
        DestroyChildren();
        RemoveFromParent();
    }
    Super::Withdraw();
}

// The file still has this transform: its relatives will load it again when they need it.
void Transform::UnloadLinks() {
    for (const ObjectRef<Transform>& child : m_Children) {
        Transform* loaded = child.ResolveIfLoaded();
        if (!loaded || loaded->m_Father.GetInstanceID() != GetInstanceID()) continue;
        loaded->m_Father.ForgetAddress();
        loaded->m_WasFoundInParent = false;
    }
    if (Transform* parent = m_Father.ResolveIfLoaded()) {
        for (ObjectRef<Transform>& sibling : parent->m_Children)
            if (sibling.GetInstanceID() == GetInstanceID()) sibling.ForgetAddress();
    }
}

// A child keeps its parent, and so its world pose, to its end.
void Transform::DestroyChildren() {
    while (!m_Children.empty()) {
        Transform* child = m_Children.back().Resolve();
        if (child && child->GetGameObject()) {
            DestroyObjectNow(child->GetGameObject());
        } else {
            DestroyObjectNow(child);
        }
        // A child that was dying before this call has not left the list yet.
        if (!m_Children.empty() && m_Children.back().Resolve() == child) m_Children.pop_back();
    }
}

bool Transform::IsDyingWithGameObject() const {
    const GameObject* gameObject = GetGameObject();
    return IsDyingOrDestroyed() || (gameObject && gameObject->IsDyingOrDestroyed());
}

bool Transform::IsListedOnceByParent() const {
    return !GetParent() ||
           std::ranges::count(GetParent()->m_Children, this, &ObjectRef<Transform>::Resolve) == 1;
}

// Searches from both ends: long lists are emptied from the first child or from the last.
int32_t Transform::FindChild(const Transform* transform) const {
    for (int32_t first = 0, last = GetChildCount() - 1; first <= last; ++first, --last) {
        if (GetChild(last) == transform) return last;
        if (GetChild(first) == transform) return first;
    }
    return GetChildCount();
}

void Transform::RemoveFromParent() {
    Transform* parent = m_Father.ResolveIfLoaded();
    if (!parent) return;
    const int32_t index = parent->FindChild(this);
    if (index == parent->GetChildCount()) return;
    parent->m_Children.erase(parent->m_Children.begin() + index);
    parent->MarkChanged();
}

bool Transform::SetParent(Transform* parent, bool keepWorldPose) {
    if (parent && (parent->IsDyingWithGameObject() || parent->IsChildOf(this))) return false;
    ORVEL_ASSERT(!IsDestroyed());

    const Vector3f position = GetPosition();
    const Quaternionf rotation = GetRotation();
    const Matrix3x3f rotationAndScale = GetWorldRotationAndScale();
    const bool hadMirroredParent = HasMirroredParent();

    if (parent != GetParent()) {
        for (Transform* level = GetParent(); level; level = level->GetParent()) ++level->m_HierarchyVersion;
        for (Transform* level = parent; level; level = level->GetParent()) ++level->m_HierarchyVersion;
    }
    RemoveFromParent();
    if (parent) {
        parent->m_Children.push_back(this);
        parent->MarkChanged();
    }
    m_Father = parent;
    // A script's constructor may run this while its level is still being checked.
    m_WasFoundInParent = false;
    ORVEL_ASSERT(IsListedOnceByParent());

    if (keepWorldPose) {
        SetRotation(rotation);
        SetPosition(position);
        // The rotations of mirrored parents turn things the other way, which GetRotation does not tell.
        SetWorldRotationAndScale(rotationAndScale, hadMirroredParent || HasMirroredParent());
    } else {
        NotifyChanged(kEverythingChanged);
    }
    MarkChanged();
    InvalidateWorldMatrixCache();
    return true;
}

Transform* Transform::GetRoot() {
    Transform* root = this;
    while (Transform* parent = root->GetParent()) root = parent;
    return root;
}

bool Transform::IsChildOf(const Transform* other) const {
    const Transform* transform = this;
    while (transform && transform != other) transform = transform->GetParent();
    return transform != nullptr;
}

int32_t Transform::GetDepth() const {
    int32_t depth = 0;
    for (const Transform* parent = GetParent(); parent; parent = parent->GetParent()) ++depth;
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

    CutCycleOfParents();
    RemoveDamagedChildren();
    if (Transform* parent = GetParent()) {
        parent->RemoveDamagedChildren();
        if (!m_WasFoundInParent && parent->FindChild(this) == parent->GetChildCount())
            parent->m_Children.push_back(this);
    }
}

// Floyd's cycle detection, since the cycle may also lie above this transform.
void Transform::CutCycleOfParents() {
    Transform* slow = this;
    Transform* fast = this;
    do {
        if (!fast || !fast->GetParent()) return;
        fast = fast->GetParent()->GetParent();
        slow = slow->GetParent();
    } while (slow != fast);
    ReportError("CheckConsistency: Transform is its own ancestor", slow);
    const auto isCut = [slow](const ObjectRef<Transform>& child) { return child.Resolve() == slow; };
    std::erase_if(slow->GetParent()->m_Children, isCut);
    slow->m_Father = nullptr;
}

void Transform::RemoveDamagedChildren() {
    if (std::exchange(m_AreChildrenChecked, true)) return;
    std::erase_if(m_Children, [this](const ObjectRef<Transform>& entry) {
        Transform* child = entry.Resolve();
        if (!child) {
            ReportError("CheckConsistency: Transform child cant be loaded", this);
        } else if (child->GetParent() != this) {
            ReportError("CheckConsistency: Transform child has another father", child);
        } else if (std::exchange(child->m_WasFoundInParent, true)) {
            ReportError("CheckConsistency: Transform child is listed twice", child);
        } else {
            return false;
        }
        return true;
    });
}
