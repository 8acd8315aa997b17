// Which leads, a rigid body or its transform?
//
// | the body is                                  | leads      | after a step                        |
// |----------------------------------------------|------------|-------------------------------------|
// | dynamic                                      | kBody      | the transform moves to the body     |
// | dynamic, beside a character controller       | kTransform | the body goes back to the transform |
// | kinematic, last placed by a call to the body | kBody      | the transform moves to the body     |
// | kinematic, last placed by its transform      | kTransform | the body follows, if a parent moved |
// | the same, but jointed to a moving parent     | kJoints    | the transform moves to the body     |
//
// In the last case the body holds its parent, like the hand by which a rag doll hangs. If it went along, the
// two would pull each other away.

#include <utility>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/CharacterController.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/Rigidbody.h"

using PhysicsKit::Pose;

static Pose GetPoseOf(const Transform& transform) {
    Pose pose;
    transform.GetPositionAndRotation(pose.position, pose.rotation);
    return pose;
}

static bool HasKinematicBodyAbove(const Transform& transform) {
    for (const Transform* parent = transform.GetParent(); parent; parent = parent->GetParent())
        if (Rigidbody* body = FindSibling<Rigidbody>(*parent); body && body->GetBody().IsKinematic())
            return true;
    return false;
}

bool Rigidbody::IsCharacter() const {
    return FindSibling<CharacterController>(*this) != nullptr;
}

// A character's body follows his transform only once a frame.
Pose Rigidbody::GetPose() {
    return IsCharacter() ? GetPoseOf(GetTransform()) : GetBody().GetPose();
}

Pose Rigidbody::GetTargetPose() {
    return IsCharacter() ? GetPose() : GetBody().GetTargetPose();
}

void Rigidbody::LetTransformLead() {
    m_Leader = m_IsKinematic || IsCharacter() ? PoseLeader::kTransform : PoseLeader::kBody;
}

void Rigidbody::UpdateShownPose() {
    m_ShownPose = GetPoseOf(GetTransform());
    m_ShownLocalPose = {GetTransform().GetLocalPosition(), GetTransform().GetLocalRotation()};
}

void Rigidbody::SyncActorPose() {
    UpdateShownPose();
    GetBody().SetPose(m_ShownPose);
    m_SkipsInterpolation = true;
    LetTransformLead();
}

// Where a body goes from its pose when a script has changed its transform. What has been left as it was shown
// may be interpolated, or MovePosition may have sent it elsewhere. A parent takes the body along from where
// the body is.
static Pose FollowTransform(const Pose& body, const Pose& shown, const Pose& now, bool isTakenAlong) {
    Pose pose = now;
    for (int axis = 0; axis < 3; ++axis) {
        if (now.position[axis] == shown.position[axis])
            pose.position[axis] = body.position[axis];
        else if (isTakenAlong)
            pose.position[axis] += body.position[axis] - shown.position[axis];
    }
    if (now.rotation == shown.rotation)
        pose.rotation = body.rotation;
    else if (isTakenAlong)
        pose.rotation = now.rotation * (QuaternionInverse(shown.rotation) * body.rotation);
    return pose;
}

void Rigidbody::OnTransformChanged(TransformChange changes) {
    if (!m_Body) return;
    const Pose shown = m_ShownPose, shownLocal = m_ShownLocalPose;
    UpdateShownPose();
    if (PhysicsMovesTransforms::IsActive()) return;
    // A change of parent arrives with the scale bit set, and may change the depth.
    if (changes & kScaleChanged) UpdateListMembership();

    Pose present = m_ShownPose, target = present;
    if (!IsCharacter()) {
        const bool isTakenAlong = m_ShownLocalPose == shownLocal;
        const auto follow = [&](const Pose& pose) {
            return FollowTransform(pose, shown, m_ShownPose, isTakenAlong);
        };
        present = follow(m_Body->GetPose());
        target = follow(m_Body->GetTargetPose());
    }
    // An animated body moves what stands on it by friction, until the animation starts again elsewhere.
    const float jump = PhysicsKit::GetJumpInStep(GetTimeManager().GetFixedDeltaTime());
    const bool isAnimated =
        (changes & kAnimatedInFixedStep) && Magnitude(target.position - m_Body->GetPose().position) < jump;
    if (isAnimated && !m_IsKinematic && HasKinematicBodyAbove(GetTransform())) return;
    if (isAnimated) {
        m_Body->MoveTo(target);
        m_SkipsInterpolation = false;
    } else {
        m_SkipsInterpolation |= present != m_Body->GetPose();
        m_Body->SetPose(present);
        if (target != present) return m_Body->MoveTo(target);
    }
    // A call to the body may have sent it elsewhere, where the transform will follow it after the step.
    if (target == m_ShownPose) LetTransformLead();
}

// Be it through other bodies.
bool Rigidbody::HasJointsToParent() const {
    if (m_Body->GetJoints().empty()) return false;
    const PhysicsKit::Actor* parent = m_Body->GetParent();
    while (parent && !m_Body->IsConnectedTo(*parent)) parent = parent->GetParent();
    return parent != nullptr;
}

// Only a parent can take a transform away from a sleeping body.
bool Rigidbody::IsAtTransform() const {
    return !GetTransform().GetParent() || IsClose(GetPoseOf(GetTransform()), m_Body->GetTargetPose());
}

void Rigidbody::PrepareStep() {
    if (m_Leader != PoseLeader::kBody) {
        LetTransformLead();
        // A load that a light character tows would hold the body back while the character walks on.
        m_Body->SetKinematic(m_IsKinematic || (IsCharacter() && !m_Body->GetJoints().empty()));
        if (m_IsKinematic && HasJointsToParent()) m_Leader = PoseLeader::kJoints;
    }
    m_Body->SetFollowsParent(m_Leader == PoseLeader::kTransform);
    // Writing a transform that leads would only add rounding errors, unless an animation moves it.
    if (m_Leader != PoseLeader::kTransform) m_SkipsInterpolation = false;
    if (m_Interpolate == kInterpolate) m_PreviousPose = m_Body->GetPose();
}

void Rigidbody::WriteBackPose() {
    const PhysicsMovesTransforms guard;
    if (m_Leader == PoseLeader::kTransform) {
        if (m_IsKinematic && IsAtTransform()) return;
        m_Body->MoveTo(GetPoseOf(GetTransform()));
        m_Body->SetVelocity({});
        m_Body->SetAngularVelocity({});
        m_SkipsInterpolation = true;
    } else if (!m_Body->IsSleeping() || !IsAtTransform()) {
        const Pose pose = m_Body->GetPose();
        GetTransform().SetPositionAndRotation(pose.position, pose.rotation);
    }
}

void Rigidbody::ResetInterpolation() {
    // A parent has gone back to its body without a notification, and has taken the transform along.
    if (GetTransform().GetParent()) UpdateShownPose();
    if (m_Interpolate == kInterpolateNone) return;
    if (m_Leader == PoseLeader::kTransform && std::exchange(m_SkipsInterpolation, true)) return;
    if (m_Body->IsSleeping() && IsAtTransform()) return;
    const Pose pose = m_Body->GetPose();
    GetTransform().SetPositionAndRotationSilently(pose.position, pose.rotation);
    GetTransform().InvalidateWorldMatrixCache();
    UpdateShownPose();
}

// The rotation that a constant angular velocity produces in the given time.
static Quaternionf QuaternionFromAngularVelocity(const Vector3f& velocity, float time) {
    const float speed = Magnitude(velocity);
    if (!(speed > Vector3f::epsilon)) return Quaternionf::identity;
    return QuaternionNormalize(QuaternionFromAxisAngle(velocity / speed, speed * time));
}

void Rigidbody::Interpolate(float alpha, float elapsed) {
    if (m_Interpolate == kInterpolateNone || m_SkipsInterpolation) return;
    if (m_Body->IsSleeping() && IsAtTransform()) return;
    const Pose current = m_Body->GetPose();
    if (m_Interpolate == kInterpolate) {
        GetTransform().SetPositionAndRotation(
            Vector3f::Lerp(m_PreviousPose.position, current.position, alpha),
            Quaternionf::Slerp(m_PreviousPose.rotation, current.rotation, alpha));
    } else if (m_Interpolate == kExtrapolate) {
        GetTransform().SetPositionAndRotation(
            current.position + m_Body->GetVelocity() * elapsed,
            QuaternionFromAngularVelocity(m_Body->GetAngularVelocity(), elapsed) * current.rotation);
    }
}
