#include "Runtime/Dynamics/Kit/Joint.h"

#include <BulletDynamics/ConstraintSolver/btGeneric6DofSpring2Constraint.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Math/FloatConversion.h"

namespace PhysicsKit {

// Metres a second at which the ends of a spring part or meet.
constexpr float kWakingSpeed = 0.1f;

Joint::Joint(Orvel::Joint* component, const JointEnd& first, const JointEnd& second,
             const JointSettings& settings)
    : m_Component(component), m_Ends{first, second}, m_Settings(settings) {
    for (const JointEnd& end : m_Ends)
        if (end.body) end.body->AddJoint(*this);
    CreateConstraint();
}

Joint::~Joint() {
    RemoveConstraint();
    for (const JointEnd& end : m_Ends)
        if (end.body) end.body->RemoveJoint(*this);
}

void Joint::OnBodyChanged() {
    RemoveConstraint();
    CreateConstraint();
}

void Joint::OnBodyDestroyed(const Body& body) {
    RemoveConstraint();
    m_IsDead = true;
    for (JointEnd& end : m_Ends)
        if (end.body == &body) end.body = nullptr;
}

void Joint::Break() {
    RemoveConstraint();
    m_IsDead = true;
}

// Euler angles reach all around but in the middle of their order, where a quarter turn is the most. There the
// axis that turns the least has its place.
static RotateOrder ChooseRotateOrder(const JointAxis (&angular)[3]) {
    const auto getRange = [&](int axis) {
        if (angular[axis].freedom == kLocked) return 0.0f;
        return angular[axis].freedom == kFree ? 2 * kPI : angular[axis].high - angular[axis].low;
    };
    constexpr RotateOrder kOrders[] = {RO_YXZ, RO_XYZ, RO_XZY};
    int least = 1;
    for (const int axis : {2, 0})
        if (getRange(axis) < getRange(least)) least = axis;
    return kOrders[least];
}

void Joint::CreateConstraint() {
    Scene* scene = nullptr;
    for (const JointEnd& end : m_Ends) {
        if (!end.body) continue;
        scene = end.body->GetScene();
        if (!scene) return;
    }
    if (m_IsDead || !scene) return;

    const auto getRigid = [](const JointEnd& end) -> btRigidBody& {
        return end.body ? end.body->GetRigid() : btTypedConstraint::getFixedBody();
    };
    const auto getFrame = [](const JointEnd& end) {
        return ToBullet(end.body ? Inverse(end.body->GetMassFrame()) * end.frame : end.frame);
    };
    m_Constraint = std::make_unique<btGeneric6DofSpring2Constraint>(getRigid(m_Ends[0]), getRigid(m_Ends[1]),
                                                                    getFrame(m_Ends[0]), getFrame(m_Ends[1]),
                                                                    ChooseRotateOrder(m_Settings.angular));
    m_Feedback = std::make_unique<btJointFeedback>();
    m_Constraint->setJointFeedback(m_Feedback.get());
    for (int i = 0; i < 3; ++i) {
        ApplyAxis(i, m_Settings.linear[i]);
        ApplyAxis(i + 3, m_Settings.angular[i]);
    }
    for (const JointEnd& end : m_Ends)
        if (end.body) end.body->WakeUp();
    scene->AddJoint(*this, *m_Constraint);
}

void Joint::RemoveConstraint() {
    if (!m_Constraint) return;
    for (const JointEnd& end : m_Ends) {
        if (!end.body || !end.body->GetScene()) continue;
        end.body->GetScene()->RemoveJoint(*this, *m_Constraint);
        break;
    }
    m_Constraint.reset();
}

static bool IsSoft(const JointAxis& axis) {
    return axis.freedom == kLimited && axis.limitSpring > 0;
}

// Bullet counts angles the other way round, and the velocities of all motors.
static float GetSign(int index) {
    return index < 3 ? 1 : -1;
}

void Joint::ApplyAxis(int index, const JointAxis& axis) {
    btGeneric6DofSpring2Constraint& constraint = *m_Constraint;
    if (axis.freedom == kFree || IsSoft(axis)) {
        constraint.setLimit(index, 1, -1);
    } else if (axis.freedom == kLocked) {
        constraint.setLimit(index, 0, 0);
    } else {
        // A whole turn is no limit, and ends that are one would lock the axis.
        const float most = index < 3 ? std::numeric_limits<float>::max() : kPI * 0.999f;
        const float low = std::clamp(axis.low, -most, most), high = std::clamp(axis.high, -most, most);
        constraint.setLimit(index, index < 3 ? low : -high, index < 3 ? high : -low);
    }
    constraint.enableMotor(index, axis.hasMotor);
    constraint.setTargetVelocity(index, -axis.targetVelocity);
    constraint.setMaxMotorForce(index, std::min(axis.maximumMotorForce, std::numeric_limits<float>::max()));
}

void Joint::SetFrames(const Pose& first, const Pose& second) {
    m_Ends[0].frame = first;
    m_Ends[1].frame = second;
    OnBodyChanged();
}

void Joint::SetSettings(const JointSettings& settings) {
    m_Settings = settings;
    OnBodyChanged();
}

Pose Joint::GetWorldFrame(int end) const {
    const JointEnd& side = m_Ends[end];
    return side.body ? side.body->GetPose() * side.frame : side.frame;
}

float Joint::GetTwist() const {
    const Quaternionf turn = QuaternionInverse(GetWorldFrame(0).rotation) * GetWorldFrame(1).rotation;
    return std::remainder(2 * std::atan2(turn.x, turn.w), 2 * kPI);
}

float Joint::GetTwistVelocity() const {
    const auto getVelocity = [](const JointEnd& end) {
        return end.body ? end.body->GetAngularVelocity() : Vector3f();
    };
    const Vector3f axis = QuaternionRotateVector(GetWorldFrame(0).rotation, Vector3f::xAxis);
    return Dot(getVelocity(m_Ends[1]) - getVelocity(m_Ends[0]), axis);
}

void Joint::PrepareStep(float deltaTime) {
    m_DistanceImpulse = 0;
    const auto isAwake = [](const JointEnd& end) { return end.body && end.body->IsAwake(); };
    if (!isAwake(m_Ends[0]) && !isAwake(m_Ends[1])) return;
    m_Constraint->calculateTransforms();
    for (int i = 0; i < 3; ++i) {
        UpdateAxis(i, m_Settings.linear[i]);
        UpdateAxis(i + 3, m_Settings.angular[i]);
    }
    Project();
    if (m_Settings.distanceSpring > 0 || m_Settings.distanceDamper > 0) PullTogether(deltaTime);
}

// What Bullet's limits, springs and motors don't know by themselves.
void Joint::UpdateAxis(int index, const JointAxis& axis) {
    btGeneric6DofSpring2Constraint& constraint = *m_Constraint;
    const float position =
        index < 3 ? constraint.getRelativePivotPosition(index) : -constraint.getAngle(index - 3);
    constraint.setBounce(index, position < (axis.low + axis.high) / 2 ? axis.lowBounce : axis.highBounce);
    if (axis.hasMotor && axis.isMotorFree) {
        const float velocity = GetTwistVelocity();
        const bool isFaster =
            axis.targetVelocity >= 0 ? velocity > axis.targetVelocity : velocity < axis.targetVelocity;
        constraint.enableMotor(index, !isFaster);
    }
    const float beyond = position - std::clamp(position, axis.low, std::max(axis.low, axis.high));
    if (IsSoft(axis) && beyond != 0) {
        constraint.enableSpring(index, true);
        constraint.setStiffness(index, axis.limitSpring);
        constraint.setDamping(index, axis.limitDamper);
        constraint.setEquilibriumPoint(index, (position - beyond) * GetSign(index));
        return;
    }
    constraint.enableSpring(index, axis.hasSpring);
    if (!axis.hasSpring) return;
    const float error = std::max(std::abs(position - axis.targetPosition), 1e-6f);
    constraint.setStiffness(index, std::min(axis.spring, axis.maximumForce / error));
    constraint.setDamping(index, axis.damper);
    constraint.setEquilibriumPoint(index, axis.targetPosition * GetSign(index));
}

// An impulse that is right for the end of the step, so that no spring is too stiff for it.
void Joint::PullTogether(float deltaTime) {
    const Vector3f first = GetWorldFrame(0).position, second = GetWorldFrame(1).position;
    const Vector3f way = second - first;
    const float distance = Magnitude(way);
    const float error =
        distance - std::clamp(distance, m_Settings.minimumDistance, m_Settings.maximumDistance);
    if (error == 0) return;
    const Vector3f direction = distance > Vector3f::epsilon ? way / distance : Vector3f::yAxis;

    float closingVelocity = 0, inverseMass = 0;
    const auto visitEnd = [&](const JointEnd& end, const Vector3f& point, float sign) {
        if (!end.body) return;
        closingVelocity += sign * Dot(end.body->GetVelocityAt(point), direction);
        inverseMass += end.body->IsKinematic() ? 0 : end.body->GetInverseMassAt(point, direction);
    };
    visitEnd(m_Ends[0], first, -1);
    visitEnd(m_Ends[1], second, 1);
    const float stiffness = m_Settings.distanceDamper + deltaTime * m_Settings.distanceSpring;
    const float impulse = -deltaTime * (m_Settings.distanceSpring * error + stiffness * closingVelocity) /
                          (1 + deltaTime * stiffness * inverseMass);
    m_DistanceImpulse = std::abs(impulse);
    for (const int side : {0, 1}) {
        const float sign = side == 0 ? -1 : 1;
        Body* body = m_Ends[side].body;
        if (!body || body->IsKinematic()) continue;
        // A sleeper is not woken by somebody who is about to fall asleep.
        if (!body->IsAwake() && std::abs(closingVelocity) < kWakingSpeed) continue;
        if (!body->IsAwake()) body->WakeUp();
        body->ApplyImpulse(direction * (impulse * sign), side == 0 ? first : second);
    }
}

// The part of an error that goes beyond what is allowed.
static Vector3f GetExcess(const Vector3f& error, float allowed) {
    const float size = Magnitude(error);
    return size > allowed ? error * (1 - allowed / size) : Vector3f();
}

// Moves the first body that can be moved.
void Joint::Project() {
    Vector3f distance, angle;
    for (int axis = 0; axis < 3; ++axis) {
        if (m_Settings.linear[axis].freedom == kLocked)
            distance[axis] = m_Constraint->getRelativePivotPosition(axis);
        if (m_Settings.angular[axis].freedom == kLocked) angle[axis] = -m_Constraint->getAngle(axis);
    }
    distance = GetExcess(distance, m_Settings.projectionDistance);
    angle = GetExcess(angle, m_Settings.projectionAngle);
    if (distance == Vector3f::zero && angle == Vector3f::zero) return;

    // What the second end, as the first one sees it, has to be moved by.
    const Pose correction{-distance, AxisAngleToQuaternionSafe(-angle, Magnitude(angle))};
    const Pose first = GetWorldFrame(0), second = GetWorldFrame(1);
    Pose relative = Inverse(first) * second;
    relative = {relative.position + correction.position, correction.rotation * relative.rotation};
    if (Body* body = m_Ends[1].body; body && !body->IsKinematic()) {
        body->SetPose(first * relative * Inverse(m_Ends[1].frame));
    } else if (Body* other = m_Ends[0].body; other && !other->IsKinematic()) {
        other->SetPose(second * Inverse(relative) * Inverse(m_Ends[0].frame));
    }
}

bool Joint::FinishStep(float deltaTime, float& breakingImpulse) {
    const Vector3f force = FromBullet(m_Feedback->m_appliedForceBodyB);
    // Bullet measures about the centre of mass, where the force has a lever.
    const Body* body = m_Ends[1].body;
    const Vector3f center = body ? body->GetPose().TransformPoint(body->GetCenterOfMass()) : Vector3f();
    const Vector3f lever = GetWorldFrame(1).position - center;
    const Vector3f torque = FromBullet(m_Feedback->m_appliedTorqueBodyB) - Vector3f::Cross(lever, force);
    const float load = std::max(Magnitude(force), m_DistanceImpulse / deltaTime);
    if (load <= m_Settings.breakForce && Magnitude(torque) <= m_Settings.breakTorque) return false;
    breakingImpulse = load * deltaTime;
    return true;
}

}  // namespace PhysicsKit
