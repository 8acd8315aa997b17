#include "Runtime/Dynamics/Kit/Joint.h"

#include <algorithm>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/Kit/Solver/ConstraintLink.h"
#include "Runtime/Utilities/Assert.h"

namespace PhysicsKit {

Joint::Joint(Orvel::Joint* component, const JointEnd& first, const JointEnd& second,
             const JointDescription& description)
    : m_Component(component), m_Ends{first, second}, m_Constraint(description) {
    ORVEL_ASSERT(description.distance.IsValid());
    for (const JointEnd& end : m_Ends)
        if (end.body) end.body->AddJoint(*this);
    OnBodyChanged();
}

Joint::~Joint() {
    LeaveScene();
    for (const JointEnd& end : m_Ends)
        if (end.body) end.body->RemoveJoint(*this);
}

void Joint::OnBodyChanged() {
    const auto getFrame = [](const JointEnd& end) {
        return end.body ? Inverse(end.body->GetMassFrame()) * end.frame : end.frame;
    };
    m_Constraint.SetFrames(getFrame(m_Ends[0]), getFrame(m_Ends[1]));
    EnterScene();
    WakeBodies();
}

void Joint::OnBodyDestroyed(const Body& body) {
    Break();
    for (JointEnd& end : m_Ends)
        if (end.body == &body) end.body = nullptr;
}

void Joint::Break() {
    LeaveScene();
    m_IsBroken = true;
}

void Joint::EnterScene() {
    if (m_Scene || m_IsBroken) return;
    Scene* scene = nullptr;
    for (const JointEnd& end : m_Ends) {
        if (!end.body) continue;
        scene = end.body->GetScene();
        if (!scene) return;
    }
    if (!scene) return;
    m_Scene = scene;
    m_Link = std::make_unique<ConstraintLink>(m_Constraint, m_Ends[0].body, m_Ends[1].body);
    m_Scene->AddJoint(*this, *m_Link);
    WakeBodies();
}

void Joint::LeaveScene() {
    if (!m_Scene) return;
    // A sleeping body would stay in mid-air.
    WakeBodies();
    m_Scene->RemoveJoint(*this, *m_Link);
    m_Link.reset();
    m_Scene = nullptr;
}

void Joint::WakeBodies() {
    if (!m_Scene) return;
    for (const JointEnd& end : m_Ends)
        if (end.body && !end.body->IsKinematic()) end.body->WakeUnlessPinned();
}

void Joint::SetFrames(const Pose& first, const Pose& second) {
    m_Ends[0].frame = first;
    m_Ends[1].frame = second;
    OnBodyChanged();
}

void Joint::SetDescription(JointDescription description) {
    DistanceSpring& spring = description.distance;
    const DistanceSpring& previous = m_Constraint.GetDescription().distance;
    if (!(spring.stiffness >= 0)) spring.stiffness = previous.stiffness;
    if (!(spring.damping >= 0)) spring.damping = previous.damping;
    if (!spring.IsValid()) {
        spring.minimum = previous.minimum;
        spring.maximum = previous.maximum;
    }
    m_Constraint.SetDescription(description);
    WakeBodies();
}

Pose Joint::GetWorldFrame(int end) const {
    const JointEnd& side = m_Ends[end];
    return side.body ? side.body->GetPose() * side.frame : side.frame;
}

float Joint::GetTwist() const {
    return SwingTwist(QuaternionInverse(GetWorldFrame(0).rotation) * GetWorldFrame(1).rotation, 0).twist;
}

float Joint::GetTwistVelocity() const {
    const auto getVelocity = [](const JointEnd& end) {
        return end.body ? end.body->GetAngularVelocity() : Vector3f();
    };
    return Dot(getVelocity(m_Ends[1]) - getVelocity(m_Ends[0]), GetAxis(GetWorldFrame(0).rotation, 0));
}

// Whether a drive asks for a velocity, or a spring still turns the bodies. Either may be slower than what
// falls asleep.
bool Joint::IsDriven() const {
    constexpr float kSlowestTurn = 0.002f;  // in radians per second
    const auto hasSpring = [](const JointAxis& axis) { return axis.spring.stiffness > 0; };
    const JointDescription& description = m_Constraint.GetDescription();
    return m_Constraint.IsDriving() || (std::ranges::any_of(description.angular, hasSpring) &&
                                        std::abs(GetTwistVelocity()) > kSlowestTurn);
}

void Joint::PrepareStep() {
    // Dynamic bodies wake each other through their island, to which kinematic ones don't belong.
    const auto isMoved = [](const JointEnd& end) {
        return end.body && end.body->IsKinematic() && end.body->IsAwake();
    };
    if (std::ranges::any_of(m_Ends, isMoved) || IsDriven()) WakeBodies();
    // Nothing stops a hook or a finger that drags what is pinned.
    for (const int end : {0, 1}) {
        Body *handle = m_Ends[end].body, *load = m_Ends[1 - end].body;
        if (load && load->IsPinned() && handle && handle->IsDragging()) load->WakeUp();
    }
}

bool Joint::IsOverloaded() const {
    const JointDescription& description = m_Constraint.GetDescription();
    return m_Constraint.GetForce() > description.breakForce ||
           m_Constraint.GetTorque() > description.breakTorque;
}

}  // namespace PhysicsKit
