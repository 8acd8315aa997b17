#pragma once

#include <string>
#include <vector>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/Math/Matrix3x3.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/TransformType.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Utilities/EnumFlags.h"

// Sent to the components of a game object that has moved; the argument is a TransformChange.
extern const MessageIdentifier kOnTransformChanged;

enum TransformChange : int32_t {
    kPositionChanged = 1,
    kRotationChanged = 2,
    kScaleChanged = 8,
    kEverythingChanged = kPositionChanged | kRotationChanged | kScaleChanged,
    // The transform is animated in fixed steps, so a kinematic body pushes what is in its way.
    kAnimatedInFixedStep = 0x10,
};
template <>
constexpr bool kIsFlagEnum<TransformChange> = true;

// The position, rotation and scale of a game object, relative to its parent transform. Every game object of a
// scene has one.
class Transform : public Component {
    ENGINE_CLASS(Transform, Component, 4)
    ENGINE_FIELDS

    using Component::Component;

    void Withdraw() override;
    void OnDataReady(DataReadyMode mode) override;
    void CheckConsistency() override;
    EventInterest GetEventInterestMask() override;
    void OnEventInterestChanged(EventInterest) override { m_HasNoListeners = false; }
    void OnGameObjectActivated() override;
    void OnGameObjectDeactivated(DeactivationMode) override { m_HasNoListeners = false; }

    // In the parent's space.
    const Vector3f& GetLocalPosition() const { return m_LocalPosition; }
    const Quaternionf& GetLocalRotation() const { return m_LocalRotation; }
    const Vector3f& GetLocalScale() const { return m_LocalScale; }

    // In world space.
    Vector3f GetPosition() const;
    Quaternionf GetRotation() const;
    void GetPositionAndRotation(Vector3f& position, Quaternionf& rotation) const;
    Vector3f TransformPoint(const Vector3f& point) const;
    Vector3f InverseTransformPoint(const Vector3f& point) const;
    // Only the rotation is applied, neither translation nor scale.
    Vector3f TransformDirection(const Vector3f& direction) const;
    Vector3f InverseTransformDirection(const Vector3f& direction) const;

    // Both compute the local-to-world matrix and return its type. In the first, kNegativeScale
    // means that some axis is mirrored; in the second, that the result is: two mirrored axes make a rotation.
    TransformType CalculateTransformMatrix(Matrix4x4f& matrix) const;
    TransformType CalculateLocalToWorld(Matrix4x4f& matrix) const;
    Matrix4x4f GetLocalToWorldMatrix() const;
    Matrix4x4f GetWorldToLocalMatrix() const;
    Matrix4x4f GetLocalToWorldMatrixNoScale() const;
    Matrix4x4f GetWorldToLocalMatrixNoScale() const;

    Matrix3x3f GetWorldRotationAndScale() const;
    // The above without the rotation: the scale on the diagonal, and shear.
    Matrix3x3f GetWorldScale() const;
    Vector3f GetLossyScale() const;
    TransformType GetWorldScaleMatrix(Matrix4x4f& matrix) const;

    void SetLocalPosition(const Vector3f& position);
    void SetLocalRotation(const Quaternionf& rotation);
    void SetLocalScale(const Vector3f& scale);
    void SetLocalTRS(const Vector3f& position, const Quaternionf& rotation, const Vector3f& scale);
    void SetPosition(const Vector3f& position);
    void SetRotation(const Quaternionf& rotation);
    void SetRotationUnnormalized(const Quaternionf& rotation);
    void SetPositionAndRotation(const Vector3f& position, const Quaternionf& rotation);
    // These notify nobody, and leave the cached matrices stale until the next NotifyChanged.
    void SetPositionSilently(const Vector3f& position);
    void SetPositionAndRotationSilently(const Vector3f& position, const Quaternionf& rotation);
    // Keeps the rotation unless it may turn the transform to spare it a shear.
    void SetWorldRotationAndScale(const Matrix3x3f& rotationAndScale, bool mayTurn);
    // The angle is in radians; the axis is in the parent's space, or in world space.
    void RotateAroundLocal(const Vector3f& axis, float angle);
    void RotateAround(const Vector3f& worldAxis, float angle);

    Transform* GetParent() const { return m_Father.Resolve(); }
    // Returns false, and changes nothing, if the new parent is this transform, is a descendant of it, or is
    // dying.
    bool SetParent(Transform* parent, bool keepWorldPose);
    void RemoveFromParent();
    int32_t GetChildCount() const { return static_cast<int32_t>(m_Children.size()); }
    Transform* GetChild(int32_t index) const { return m_Children[static_cast<size_t>(index)].Resolve(); }
    // Returns GetChildCount() if the transform is not a child.
    int32_t FindChild(const Transform* transform) const;
    Transform* GetRoot();
    bool IsChildOf(const Transform* other) const;
    int32_t GetDepth() const;
    // Grows whenever a script attaches a transform below this one or takes one away.
    uint32_t GetHierarchyVersion() const { return m_HierarchyVersion; }

    // The path has game object names, separated by '/'. ".." is the parent, and a leading '/' starts at the
    // roots.
    Transform* FindChildByPath(const std::string& path);

    // Sends to this game object and all its descendants.
    void DispatchMessageToHierarchy(const MessageIdentifier& message, const MessageData& data);

    // For callers that write the local values in place, as animation does.
    struct LocalValues {
        Vector3f& position;
        Quaternionf& rotation;
        Vector3f& scale;
    };
    LocalValues AccessLocalValues() { return {m_LocalPosition, m_LocalRotation, m_LocalScale}; }
    void UpdateScaleKind();
    // Notifies the listening components of this game object and its descendants.
    void NotifyChanged(TransformChange changes);
    void InvalidateWorldMatrixCache();

 private:
    const Matrix4x4f& UpdateCachedMatrix() const;
    TransformType GetLocalToWorldType() const;
    // Whether the scale of any parent is negative.
    bool HasMirroredParent() const;
    void NotifyListeners(TransformChange changes);
    void UnloadLinks();
    void DestroyChildren();
    bool IsDyingWithGameObject() const;
    void CutCycleOfParents();
    void RemoveDamagedChildren();
    bool IsListedOnceByParent() const;

    // The children lie beside the flags, so that marking a moved hierarchy reads one cache line of each
    // transform.
    std::vector<ObjectRef<Transform>> m_Children;
    TransformType m_ScaleKind = kNoScale;
    mutable bool m_IsCacheValid = false;
    // Spares a moved hierarchy a cache miss for each game object. Set only while the game object is active,
    // since only then does it announce changes of interest.
    bool m_HasNoListeners = false;
    // The repair after loading checks each list of children once, and marks the children that it finds.
    bool m_AreChildrenChecked = false;
    bool m_WasFoundInParent = false;
    mutable TransformType m_CachedType = kNoScale;
    uint32_t m_HierarchyVersion = 0;
    ObjectRef<Transform> m_Father;
    Quaternionf m_LocalRotation = Quaternionf::identity;
    Vector3f m_LocalPosition;
    Vector3f m_LocalScale = Vector3f::one;
    mutable Matrix4x4f m_CachedMatrix;
};

// Searches the active game objects: a leading '/' accepts only roots for the first name.
Transform* FindActiveTransformByPath(const std::string& path);
