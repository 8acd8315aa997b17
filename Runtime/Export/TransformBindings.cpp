#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Math/FloatConversion.h"

static void SetParent(Transform& transform, Transform* parent) {
    transform.SetParent(parent, true);
}

static void DetachChildren(Transform& transform) {
    for (int32_t i = transform.GetChildCount() - 1; i >= 0; --i) {
        if (Transform* child = transform.GetChild(i)) child->SetParent(nullptr, true);
    }
}

static Transform* GetChild(const Transform& transform, int32_t index) {
    if (index < 0 || index >= transform.GetChildCount()) RaiseOrvelException("Transform child out of bounds");
    return transform.GetChild(index);
}

// If the up vector is of no use, the shortest rotation is taken. A point at the transform's own position is
// ignored.
static void LookAt(Transform& transform, const Vector3f& point, const Vector3f& up) {
    const Vector3f forward = point - transform.GetPosition();
    Quaternionf rotation;
    if (LookRotationToQuaternion(forward, up, rotation)) {
        transform.SetRotation(rotation);
    } else if (Magnitude(forward) > Vector3f::epsilon) {
        transform.SetRotation(QuaternionFromToRotationSafe(Vector3f::zAxis, forward));
    }
}

// Games do this more often than anything else, so it is one call instead of three. The angles are in degrees.
static void RotateLocally(Transform& transform, float x, float y, float z) {
    transform.SetLocalRotation(transform.GetLocalRotation() *
                               EulerToQuaternion(Vector3f(x, y, z) * kRadiansPerDegree));
}

static const InternalCalls s_TransformCalls([] {
    BindProperty<"OrvelEngine.Transform", "position", &Transform::GetPosition, &Transform::SetPosition>();
    BindProperty<"OrvelEngine.Transform", "localPosition", &Transform::GetLocalPosition,
                 &Transform::SetLocalPosition>();
    BindProperty<"OrvelEngine.Transform", "rotation", &Transform::GetRotation, &Transform::SetRotation>();
    BindProperty<"OrvelEngine.Transform", "localRotation", &Transform::GetLocalRotation,
                 &Transform::SetLocalRotation>();
    BindProperty<"OrvelEngine.Transform", "localScale", &Transform::GetLocalScale,
                 &Transform::SetLocalScale>();
    Bind<"OrvelEngine.Transform::get_lossyScale", &Transform::GetLossyScale>();
    Bind<"OrvelEngine.Transform::get_worldToLocalMatrix", &Transform::GetWorldToLocalMatrix>();
    Bind<"OrvelEngine.Transform::get_localToWorldMatrix", &Transform::GetLocalToWorldMatrix>();

    BindProperty<"OrvelEngine.Transform", "parent", &Transform::GetParent, &SetParent>();
    Bind<"OrvelEngine.Transform::get_root", &Transform::GetRoot>();
    Bind<"OrvelEngine.Transform::get_childCount", &Transform::GetChildCount>();
    Bind<"OrvelEngine.Transform::INTERNAL_CALL_GetChildCount", &Transform::GetChildCount>();
    Bind<"OrvelEngine.Transform::INTERNAL_CALL_GetChild", &GetChild>();
    Bind<"OrvelEngine.Transform::INTERNAL_CALL_DetachChildren", &DetachChildren>();
    Bind<"OrvelEngine.Transform::INTERNAL_CALL_Find", &Transform::FindChildByPath>();
    Bind<"OrvelEngine.Transform::INTERNAL_CALL_IsChildOf", &Transform::IsChildOf>();

    Bind<"OrvelEngine.Transform::INTERNAL_CALL_RotateLocally", &RotateLocally>();
    Bind<"OrvelEngine.Transform::INTERNAL_CALL_RotateAround", &Transform::RotateAround>();
    Bind<"OrvelEngine.Transform::INTERNAL_CALL_RotateAroundLocal", &Transform::RotateAroundLocal>();
    Bind<"OrvelEngine.Transform::INTERNAL_CALL_LookAt", &LookAt>();
    Bind<"OrvelEngine.Transform::INTERNAL_CALL_TransformDirection", &Transform::TransformDirection>();
    Bind<"OrvelEngine.Transform::INTERNAL_CALL_InverseTransformDirection",
         &Transform::InverseTransformDirection>();
    Bind<"OrvelEngine.Transform::INTERNAL_CALL_TransformPoint", &Transform::TransformPoint>();
    Bind<"OrvelEngine.Transform::INTERNAL_CALL_InverseTransformPoint", &Transform::InverseTransformPoint>();
});
