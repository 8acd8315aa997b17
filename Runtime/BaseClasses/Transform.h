#pragma once

#include <string>
#include <vector>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/Math/Matrix3x3.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Vector3.h"

// Sent to the components of a game object that has moved; the argument is a mask of TransformChange bits.
extern const MessageIdentifier kOnTransformChanged;

enum TransformChange : int32_t {
    kPositionChanged = 1,
    kRotationChanged = 2,
    kScaleChanged = 8,
    kEverythingChanged = kPositionChanged | kRotationChanged | kScaleChanged,
    // The transform is animated in fixed steps, so a kinematic body pushes what is in its way.
    kAnimatedInFixedStep = 0x10,
};

// The kind of scale that a matrix holds; a transform's own and those of its fathers are combined.
enum TransformType : int32_t {
    kNoScale = 0,
    kUniformScale = 2,
    kNonUniformScale = 4,
    kNegativeScale = 8,
};

// The place of a game object: position, rotation and scale relative to its father transform. Every game
// object of a scene has one.
class Transform : public Component {
    ENGINE_CLASS(Transform, Component, 4)
    ENGINE_FIELDS

    using Component::Component;

    void Withdraw() override;
    void OnDataReady(DataReadyMode mode) override;
    void CheckConsistency() override;
    void ApplyDefaults() override;
    int32_t GetEventInterestMask() override;
    void OnGameObjectActivated() override { NotifyChanged(kEverythingChanged); }

    // In the father's space.
    const Vector3f& GetLocalPosition() const { return m_LocalPosition; }
    const Quaternionf& GetLocalRotation() const { return m_LocalRotation; }
    const Vector3f& GetLocalScale() const { return m_LocalScale; }

    // In the world.
    Vector3f GetPosition() const;
    Quaternionf GetRotation() const;
    void GetPositionAndRotation(Vector3f& position, Quaternionf& rotation) const;
    Vector3f TransformPoint(const Vector3f& point) const;
    Vector3f InverseTransformPoint(const Vector3f& point) const;
    // Turned only, neither moved nor scaled.
    Vector3f TransformDirection(const Vector3f& direction) const;
    Vector3f InverseTransformDirection(const Vector3f& direction) const;

    // Both give the matrix and the scale that is in it, as TransformType bits. In the first the mirroring bit
    // means that some axis was mirrored, in the second that the result is: two mirrored axes make a rotation.
    int32_t CalculateTransformMatrix(Matrix4x4f& matrix) const;
    int32_t CalculateLocalToWorld(Matrix4x4f& matrix) const;
    Matrix4x4f GetLocalToWorldMatrix() const;
    Matrix4x4f GetWorldToLocalMatrix() const;
    Matrix4x4f GetLocalToWorldMatrixNoScale() const;
    Matrix4x4f GetWorldToLocalMatrixNoScale() const;

    Matrix3x3f GetWorldRotationAndScale() const;
    // What is left of the above without the rotation: the scale on the diagonal, and shear.
    Matrix3x3f GetWorldScale() const;
    Vector3f GetLossyScale() const;
    int32_t GetWorldScaleMatrix(Matrix4x4f& matrix) const;

    void SetLocalPosition(const Vector3f& position);
    void SetLocalRotation(const Quaternionf& rotation);
    void SetLocalScale(const Vector3f& scale);
    void SetLocalTRS(const Vector3f& position, const Quaternionf& rotation, const Vector3f& scale);
    void SetPosition(const Vector3f& position);
    void SetRotation(const Quaternionf& rotation);
    void SetRotationUnnormalized(const Quaternionf& rotation);
    void SetPositionAndRotation(const Vector3f& position, const Quaternionf& rotation);
    // Leave everything else as it was, the cached matrices included, until the next notification.
    void SetPositionSilently(const Vector3f& position);
    void SetPositionAndRotationSilently(const Vector3f& position, const Quaternionf& rotation);
    void SetWorldRotationAndScale(const Matrix3x3f& rotationAndScale);
    // Radians; the axis is in the father's space, or in the world.
    void RotateAroundLocal(const Vector3f& axis, float angle);
    void RotateAround(const Vector3f& worldAxis, float angle);

    Transform* GetParent() const { return m_Father.Resolve(); }
    // False, and nothing changes, when the new parent is this transform, is below it, or is dying.
    bool SetParent(Transform* father, bool keepWorldPose);
    void RemoveFromParent();
    int32_t GetChildCount() const { return static_cast<int32_t>(m_Children.size()); }
    Transform* GetChild(int32_t index) const { return m_Children[static_cast<size_t>(index)].Resolve(); }
    // GetChildCount() when it is none.
    int32_t FindChild(const Transform* transform) const;
    Transform* GetRoot();
    bool IsChildOf(const Transform* other) const;
    int32_t GetDepth() const;

    // By the names of the game objects, separated by '/'; ".." is the father, and a leading '/' starts at the
    // roots.
    Transform* FindChildByPath(const std::string& path);

    // To this game object and all below it.
    void DispatchMessageToHierarchy(const MessageIdentifier& message, const MessageData& data);

    // For those who write the local values in place, as the animation does.
    struct LocalValues {
        Vector3f& position;
        Quaternionf& rotation;
        Vector3f& scale;
    };
    LocalValues AccessLocalValues() { return {m_LocalPosition, m_LocalRotation, m_LocalScale}; }
    void UpdateScaleKind();
    // Tells the components that listen, here and below. `changeMask` is made of TransformChange bits.
    void NotifyChanged(int32_t changeMask);
    void InvalidateWorldMatrixCache();

 private:
    const Matrix4x4f& UpdateCachedMatrix() const;
    int32_t GetLocalToWorldType() const;
    void UnloadLinks();
    void DestroyChildren();
    bool IsDyingWithGameObject() const;
    void CutCycleOfParents();
    void RemoveDamagedChildren();
    bool IsListedOnceByParent() const;

    Quaternionf m_LocalRotation = Quaternionf::identity;
    Vector3f m_LocalPosition;
    Vector3f m_LocalScale = Vector3f::one;
    int8_t m_ScaleKind = kNoScale;
    mutable bool m_IsCacheValid = false;
    // The repair after loading checks each list of children once, and marks the children that it finds.
    bool m_AreChildrenChecked = false;
    bool m_WasFoundInParent = false;
    mutable int32_t m_CachedType = kNoScale;
    mutable Matrix4x4f m_CachedMatrix;
    std::vector<ObjectRef<Transform>> m_Children;
    ObjectRef<Transform> m_Father;
};

// Searches the active game objects: a leading '/' accepts only roots for the first name.
Transform* FindActiveTransformByPath(const std::string& path);
