#include "Runtime/Dynamics/Joint.h"

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/GameObjectBounds.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Rigidbody.h"

using PhysicsKit::JointEnd;
using PhysicsKit::Pose;

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(Joint)
REQUIRE_COMPONENT(Joint, Rigidbody)

Joint::~Joint() = default;

void Joint::Withdraw() {
    Super::Withdraw();
    ReleaseKitJoint();
}

Transform& Joint::GetTransform() const {
    return *FindSibling<Transform>(*this);
}

void Joint::OnDataReady(DataReadyMode) {
    if (IsGameObjectActive()) {
        CreateKitJoint();
    } else {
        ReleaseKitJoint();
    }
}

void Joint::OnGameObjectActivated() {
    if (!m_KitJoint || m_KitJoint->IsBroken()) CreateKitJoint();
}

// A level load switches the objects that it keeps off and on one by one. Their joints keep their frames, and
// leave the scene with their bodies.
void Joint::OnGameObjectDeactivated(DeactivationMode mode) {
    if (mode != kDeactivateForLevelLoad) ReleaseKitJoint();
}

static IntrusiveList<Joint>& GetWaitingJoints() {
    static IntrusiveList<Joint> joints;
    return joints;
}

void Joint::ConnectWaitingJoints(const Rigidbody& activated) {
    std::vector<Joint*> joints;
    for (Joint& joint : GetWaitingJoints())
        if (joint.GetConnectedBody().Resolve() == &activated) joints.push_back(&joint);
    for (Joint* joint : joints) joint->CreateKitJoint();
}

void Joint::ReleaseKitJoint() {
    m_KitJoint.reset();
    m_WaitingNode.Unlink();
}

void Joint::ApplyDefaults() {
    // The anchor starts at the top of the game object's bounds.
    AABB bounds;
    const GameObject* gameObject = GetGameObject();
    const bool hasBounds = gameObject && GetGameObjectLocalAABB(*gameObject, bounds);
    m_Anchor = {0, hasBounds ? bounds.m_Center.y + bounds.m_Extent.y : 0, 0};
}

// ---- Frames

Vector3f Joint::GetUsableAxis() const {
    return SqrMagnitude(m_Axis) < Vector3f::epsilon ? Vector3f::xAxis : m_Axis;
}

Joint::WorldFrame Joint::CalculateWorldFrame() const {
    const Transform& transform = GetTransform();
    WorldFrame frame;
    frame.anchor = transform.TransformPoint(m_Anchor);
    frame.axis = transform.TransformDirection(GetUsableAxis());
    frame.normal = Vector3f::Cross(transform.GetPosition() - frame.anchor, frame.axis);
    return frame;
}

void Joint::GetLocalFrames(const Transform* connected, Pose& own, Pose& other) const {
    WorldFrame world = CalculateWorldFrame();
    OrthoNormalize(world.axis, world.normal);
    Matrix3x3f basis;
    basis.SetBasis(world.axis, world.normal, Vector3f::Cross(world.axis, world.normal));
    Pose frame{world.anchor};
    MatrixToQuaternion(basis, frame.rotation);

    const auto getLocal = [&](const Transform& transform) {
        return Inverse(Pose{transform.GetPosition(), transform.GetRotation()}) * frame;
    };
    own = getLocal(GetTransform());
    other = connected ? getLocal(*connected) : frame;
}

// ---- The joint in the scene

void Joint::CreateKitJoint() {
    Rigidbody* own = FindSibling<Rigidbody>(*this);
    Rigidbody* connected = m_ConnectedBody;
    // What hung on a body that has been destroyed does not hang on the world from then on.
    const bool isConnectionLost = !connected && !m_ConnectedBody.IsNull();
    if (!own || !FindSibling<Transform>(*this) || isConnectionLost) {
        ReleaseKitJoint();
        return;
    }
    const auto getBody = [](Rigidbody& rigidbody) {
        rigidbody.Create(true);
        rigidbody.SyncActorPose();
        return &rigidbody.GetBody();
    };
    // Without a connected body, or while that is inactive, the world takes its place.
    const bool isUsable = connected && connected != own && connected->IsGameObjectActive() &&
                          FindSibling<Transform>(*connected);
    const bool isWaiting = connected && !connected->IsGameObjectActive();
    if (!isUsable) connected = nullptr;
    JointEnd ownEnd{getBody(*own), {}};
    JointEnd otherEnd{connected ? getBody(*connected) : nullptr, {}};

    const int ownIndex = IsOwnEndFirst() ? 0 : 1;
    const bool isSame = m_KitJoint && !m_KitJoint->IsBroken() &&
                        m_KitJoint->GetEnd(ownIndex).body == ownEnd.body &&
                        m_KitJoint->GetEnd(1 - ownIndex).body == otherEnd.body;
    if (!isSame) ReleaseKitJoint();
    if (isWaiting) GetWaitingJoints().Append(m_WaitingNode);
    if (isSame) {
        UpdateSettings();
        return;
    }
    const PhysicsKit::JointDescription description = DescribeWithBreakLimits();
    if (!description.distance.IsValid()) return;
    GetLocalFrames(connected ? FindSibling<Transform>(*connected) : nullptr, ownEnd.frame, otherEnd.frame);
    m_KitJoint = std::make_unique<PhysicsKit::Joint>(this, ownIndex == 0 ? ownEnd : otherEnd,
                                                     ownIndex == 0 ? otherEnd : ownEnd, description);
}

PhysicsKit::JointDescription Joint::DescribeWithBreakLimits() const {
    PhysicsKit::JointDescription description = Describe();
    description.breakForce = m_BreakForce;
    description.breakTorque = m_BreakTorque;
    return description;
}

void Joint::UpdateSettings() {
    if (m_KitJoint) m_KitJoint->SetDescription(DescribeWithBreakLimits());
}

void Joint::UpdateFrames(FramePart part) {
    if (!m_KitJoint) return;
    const int ownIndex = IsOwnEndFirst() ? 0 : 1;
    const PhysicsKit::Body* connected = m_KitJoint->GetEnd(1 - ownIndex).body;
    Pose frames[2];
    GetLocalFrames(connected ? FindSibling<Transform>(*connected->GetRigidbody()) : nullptr, frames[ownIndex],
                   frames[1 - ownIndex]);
    for (const int end : {0, 1}) {
        const Pose& present = m_KitJoint->GetEnd(end).frame;
        if (part != kAnchors) frames[end].position = present.position;
        if (part != kAxes) frames[end].rotation = present.rotation;
    }
    m_KitJoint->SetFrames(frames[0], frames[1]);
}

// ---- Settings

void Joint::SetConnectedBody(Rigidbody* body) {
    m_ConnectedBody = body;
    MarkChanged();
    if (IsGameObjectActive()) CreateKitJoint();
}

}  // namespace Orvel
