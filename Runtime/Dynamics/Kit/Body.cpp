#include "Runtime/Dynamics/Kit/Body.h"

#include <BulletDynamics/Dynamics/btRigidBody.h>

#include <algorithm>
#include <utility>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Contacts/Tunnelling.h"
#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Utilities/Report.h"

namespace PhysicsKit {

// In kilograms. Bullet would treat a body of mass 0 as immovable.
constexpr float kMinMass = 0.00001f;
// The smallest principal moment of inertia, relative to the largest.
constexpr float kMinInertiaRatio = 0.001f;
// A kinematic body stays awake for this many steps after its last move, so that its velocity returns to zero.
constexpr int32_t kStepsUntilRest = 2;

// A single infinity or NaN would spread to everything that the body touches.
template <class T>
static bool IsAccepted(const T& value) {
    if (IsFinite(value)) return true;
    ReportError(kNotFiniteError);
    return false;
}

Body::Body(Rigidbody* rigidbody, const SceneSettings& defaults)
    : Actor(std::make_unique<btRigidBody>(1, nullptr, nullptr, btVector3(1, 1, 1)), Pose()),
      m_Rigidbody(rigidbody),
      m_MaxAngularVelocity(defaults.maxAngularVelocity),
      m_SolverIterations(defaults.solverIterations) {
    SetSleepVelocities(defaults.sleepVelocity, defaults.sleepAngularVelocity);
}

Body::~Body() {
    for (Joint* joint : std::exchange(m_Joints, {})) joint->OnBodyDestroyed(*this);
    Body::LeaveScene();
}

btRigidBody& Body::GetRigid() const {
    return static_cast<btRigidBody&>(GetObject());
}

void Body::EnterScene(Scene& scene) {
    Actor::EnterScene(scene);
    UpdateJoints();
}

void Body::EnterWorld() {
    ApplyMassRequest();
    Actor::EnterWorld();
}

void Body::LeaveScene() {
    for (Joint* joint : m_Joints) joint->OnBodyLeaves();
    Actor::LeaveScene();
    ClearForces();
    m_HasTarget = false;
    m_Pin = {};
}

void Body::SetPose(const Pose& pose) {
    Actor::SetPose(pose);
    GetRigid().updateInertiaTensor();
    m_HasTarget = false;
    m_PositionRemainder = {};
    WakeUp();
}

void Body::MoveTo(const Pose& pose) {
    if (!m_IsKinematic || !GetScene()) {
        SetPose(pose);
        return;
    }
    if (!IsAccepted(pose.position) || !IsFinite(pose)) return;
    // What sleeps on a trapdoor has lost touch with it after a single fast step.
    if (IsSleeping()) GetScene()->WakeAround(GetRigid());
    m_Target = pose;
    m_HasTarget = true;
    WakeUp();
}

void Body::Carry(const Vector3f& displacement) {
    BeginDisplacement();
    WakeUp();
    GetRigid().translate(ToBullet(displacement));
    m_CarriedDisplacement += displacement;
}

Vector3f Body::GetMoveInStep(const Vector3f& point) const {
    return GetPose().TransformPoint(m_PoseBeforeStep.InverseTransformPoint(point)) - point;
}

bool Body::IsJoinedTo(const Actor& other) const {
    return std::ranges::any_of(
        m_Joints, [&](const Joint* joint) { return !joint->IsBroken() && joint->GetOther(*this) == &other; });
}

bool Body::IsConnectedTo(const Actor& other) const {
    std::vector<const Body*> connected{this};
    for (size_t next = 0; next < connected.size(); ++next) {
        if (connected[next] == &other) return true;
        for (const Joint* joint : connected[next]->m_Joints) {
            const Body* body = joint->GetOther(*connected[next]);
            const bool isNew = std::ranges::find(connected, body) == connected.end();
            // Scripts cut ropes by switching a link off.
            if (isNew && body && body->GetScene() && body->IsDynamic() && !joint->IsBroken())
                connected.push_back(body);
        }
    }
    return false;
}

void Body::SetKinematic(bool isKinematic) {
    if (isKinematic == m_IsKinematic) return;
    ChangeOutsideOfWorld([&] {
        m_IsKinematic = isKinematic;
        m_HasTarget = false;
        UpdateMassProperties();
    });
    m_Pin = {};
    GetRigid().setLinearVelocity({0, 0, 0});
    GetRigid().setAngularVelocity({0, 0, 0});
    WakeUp();
}

void Body::SetUsesGravity(bool usesGravity) {
    m_UsesGravity = usesGravity;
    btRigidBody& body = GetRigid();
    constexpr int kWithoutGravity = BT_DISABLE_WORLD_GRAVITY;
    body.setFlags(usesGravity ? body.getFlags() & ~kWithoutGravity : body.getFlags() | kWithoutGravity);
    body.setGravity(usesGravity && GetScene() ? ToBullet(GetScene()->GetGravity()) : btVector3(0, 0, 0));
}

void Body::SetRotationFrozen(bool isFrozen) {
    m_IsRotationFrozen = isFrozen;
    btRigidBody& body = GetRigid();
    body.setAngularFactor(isFrozen ? 0 : 1);
    if (isFrozen) body.setAngularVelocity({0, 0, 0});
}

Vector3f Body::GetVelocity() const {
    return FromBullet(GetRigid().getLinearVelocity());
}

void Body::SetVelocity(const Vector3f& velocity) {
    if (m_IsKinematic || !IsAccepted(velocity)) return;
    GetRigid().setLinearVelocity(ToBullet(velocity));
    WakeUp();
}

Vector3f Body::GetAngularVelocity() const {
    return FromBullet(GetRigid().getAngularVelocity());
}

void Body::SetAngularVelocity(const Vector3f& velocity) {
    if (m_IsKinematic || m_IsRotationFrozen || !IsAccepted(velocity)) return;
    GetRigid().setAngularVelocity(ToBullet(velocity));
    LimitAngularVelocity();
    WakeUp();
}

void Body::LimitAngularVelocity() {
    const Vector3f velocity = GetAngularVelocity();
    const float speed = Magnitude(velocity);
    if (speed > m_MaxAngularVelocity)
        GetRigid().setAngularVelocity(ToBullet(velocity * (m_MaxAngularVelocity / speed)));
}

Vector3f Body::GetVelocityAt(const Vector3f& worldPoint) const {
    const btRigidBody& body = GetRigid();
    return FromBullet(body.getVelocityInLocalPoint(ToBullet(worldPoint) - body.getCenterOfMassPosition()));
}

static bool IsPerMass(ForceMode mode) {
    return mode == kVelocityChange || mode == kAcceleration;
}

void Body::AddForce(const Vector3f& force, ForceMode mode) {
    if (m_IsKinematic || !IsAccepted(force)) return;
    const btVector3 push = ToBullet(IsPerMass(mode) ? force * m_Mass : force);
    IsImpulse(mode) ? GetRigid().applyCentralImpulse(push) : GetRigid().applyCentralForce(push);
    if (mode == kSteadyForce) m_SteadyForce += force;
    WakeUp();
}

void Body::AddTorque(const Vector3f& torque, ForceMode mode) {
    if (m_IsKinematic || !IsAccepted(torque)) return;
    btRigidBody& body = GetRigid();
    btVector3 push = ToBullet(torque);
    if (IsPerMass(mode)) push = body.getInvInertiaTensorWorld().inverse() * push;
    IsImpulse(mode) ? body.applyTorqueImpulse(push) : body.applyTorque(push);
    WakeUp();
}

void Body::AddForceAt(const Vector3f& force, const Vector3f& worldPoint, ForceMode mode) {
    if (m_IsKinematic || !IsAccepted(force) || !IsAccepted(worldPoint)) return;
    const Vector3f center = FromBullet(GetRigid().getCenterOfMassPosition());
    const Vector3f push = IsPerMass(mode) ? force * m_Mass : force;
    const ForceMode pushMode = IsImpulse(mode) ? kImpulse : kForce;
    AddForce(push, pushMode);
    AddTorque(Vector3f::Cross(worldPoint - center, push), pushMode);
}

void Body::ClearForces() {
    GetRigid().clearForces();
    m_SteadyForce = {};
}

void Body::SetMass(float mass) {
    m_Mass = std::isfinite(mass) ? std::max(mass, kMinMass) : 1;
    UpdateMassProperties();
}

Body::MassPart::MassPart(const Shape& shape)
    : pose(shape.GetPose()), moments(shape.IsTrigger() ? VolumeMoments() : shape.GetMoments()) {}

bool Body::UpdateMassFromShapes(float density, float mass) {
    ApplyMassRequest();
    std::vector<MassPart> parts;
    for (const std::unique_ptr<Shape>& shape : GetShapes()) parts.emplace_back(*shape);
    return DistributeMass(parts, density, mass);
}

void Body::RequestMassFromShapes() {
    ChangeOutsideOfWorld([&] {
        m_HasMassRequest = true;
        m_PartsAtRequest.clear();
    });
}

void Body::OnShapeChanging(const Shape& shape) {
    if (m_HasMassRequest) m_PartsAtRequest.try_emplace(shape.GetNumber(), shape);
}

void Body::ApplyMassRequest() {
    if (!std::exchange(m_HasMassRequest, false)) return;
    for (const std::unique_ptr<Shape>& shape : GetShapes())
        m_PartsAtRequest.try_emplace(shape->GetNumber(), *shape);
    std::vector<MassPart> parts;
    for (const auto& [number, part] : std::exchange(m_PartsAtRequest, {})) parts.push_back(part);
    DistributeMass(parts, 0, m_Mass);
}

bool Body::DistributeMass(const std::vector<MassPart>& parts, float density, float mass) {
    const auto first =
        std::ranges::find_if(parts, [](const MassPart& part) { return part.moments.volume > 0; });
    if (first == parts.end()) return false;
    // Relative to the first shape, so that a single shape is its own frame without any rounding.
    const Pose origin = first->pose;
    const Pose toOrigin = Inverse(origin);
    VolumeMoments moments = first->moments;
    for (auto part = first + 1; part != parts.end(); ++part)
        if (part->moments.volume > 0) moments.Add(part->moments.TransformedBy(toOrigin * part->pose));

    Pose axes{moments.center};
    Vector3f inertiaPerMass;
    GetPrincipalInertia(moments, axes.rotation, inertiaPerMass);
    SetMass(mass > 0 ? mass : moments.volume * density);
    SetInertia(inertiaPerMass * m_Mass);
    SetMassFrame(origin * axes);
    return true;
}

void Body::SetCenterOfMass(const Vector3f& center) {
    if (IsAccepted(center)) SetMassFrame({center, GetFrame().rotation});
}

void Body::SetInertiaRotation(const Quaternionf& rotation) {
    if (IsAccepted(rotation)) SetMassFrame({GetFrame().position, QuaternionNormalize(rotation)});
}

void Body::SetInertia(const Vector3f& inertia) {
    if (!IsAccepted(inertia)) return;
    // A body as thin as a line or a plane still needs some inertia about every axis.
    const float least = std::max({inertia.x, inertia.y, inertia.z, kMinMass}) * kMinInertiaRatio;
    m_Inertia = Vector3f::Max(inertia, Vector3f::one * least);
    UpdateMassProperties();
}

void Body::SetMassFrame(const Pose& frame) {
    // In metres. From further away, positions of the body would be lost in rounding.
    constexpr float kLongestLever = 1e6f;
    if (!(Magnitude(frame.position) < kLongestLever)) return;
    SetFrame(frame);
    UpdateJoints();
}

void Body::UpdateJoints() {
    for (Joint* joint : m_Joints) joint->OnBodyChanged();
}

void Body::UpdateMassProperties() {
    btRigidBody& body = GetRigid();
    body.setMassProps(m_IsKinematic ? 0 : m_Mass, m_IsKinematic ? btVector3(0, 0, 0) : ToBullet(m_Inertia));
    constexpr int kMotionFlags = btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_KINEMATIC_OBJECT;
    const int flags = body.getCollisionFlags() & ~kMotionFlags;
    body.setCollisionFlags(m_IsKinematic ? flags | btCollisionObject::CF_KINEMATIC_OBJECT : flags);
    body.updateInertiaTensor();
}

bool Body::IsSleeping() const {
    return !GetRigid().isActive();
}

void Body::WakeUp() {
    m_Pin.Release();
    Activate();
}

void Body::Activate() {
    m_StepsAtRest = 0;
    GetRigid().forceActivationState(ACTIVE_TAG);
    GetRigid().setDeactivationTime(0);
}

void Body::PutToSleep() {
    btRigidBody& body = GetRigid();
    body.setLinearVelocity({0, 0, 0});
    body.setAngularVelocity({0, 0, 0});
    ClearForces();
    body.forceActivationState(ISLAND_SLEEPING);
    // A step in which it is struck begins here.
    m_PoseBeforeStep = GetPose();
}

void Body::Pin() {
    if (IsPinned()) return;
    // On level ground a car would pass the trial, and then roll at a touch although its owner has braked.
    const auto isWheel = [](const std::unique_ptr<Shape>& shape) { return shape->GetWheel() != nullptr; };
    m_Pin.Set(GetPose(), m_IsKinematic || std::ranges::any_of(GetShapes(), isWheel));
    const bool isAwake = !IsSleeping() && (m_Pin.IsOnTrial() || IsNew() || IsDisplaced());
    PutToSleep();
    if (isAwake) Activate();
}

bool Body::HasJustLeft(const Pose& place) const {
    constexpr float kReach = 0.1f;  // in metres
    return m_Pin.WasLooseAt(place) && Magnitude(GetPose().position - place.position) < kReach &&
           Magnitude(GetVelocity()) > GetSleepVelocity();
}

bool Body::IsDragging() const {
    if (!m_IsKinematic || IsPinned()) return false;
    return IsDisplaced() || !IsClose(GetTargetPose(), GetPose());
}

float Body::GetSleepVelocity() const {
    return GetRigid().getLinearSleepingThreshold();
}

float Body::GetSleepAngularVelocity() const {
    return GetRigid().getAngularSleepingThreshold();
}

void Body::SetSleepVelocities(float linear, float angular) {
    GetRigid().setSleepingThresholds(linear, angular);
}

void Body::PrepareStep(float deltaTime) {
    btRigidBody& body = GetRigid();
    m_WasAsleep = IsSleeping();
    m_Pin.PrepareStep(m_WasAsleep, deltaTime);
    if (m_WasAsleep) {
        m_VelocityBeforeStep = {};
        return;
    }
    m_VelocityBeforeStep = FromBullet(body.getLinearVelocity());
    m_PoseBeforeStep = GetPose();
    // A lift may go through the floor, but its load stays above.
    m_PoseBeforeStep.position -= m_CarriedDisplacement;
    if (m_IsKinematic) {
        Vector3f way, turn;
        if (m_HasTarget) {
            BeginDisplacement();
            const Pose from = GetPose() * GetFrame(), to = m_Target * GetFrame();
            body.setInterpolationWorldTransform(ToBullet(to));
            if (Magnitude(to.position - from.position) > GetJumpInStep(deltaTime)) {
                body.setWorldTransform(ToBullet(to));
            } else {
                way = to.position - from.position;
                turn = ToRotationVector(to.rotation * QuaternionInverse(from.rotation));
            }
        }
        body.setLinearVelocity(ToBullet(way / deltaTime));
        body.setAngularVelocity(ToBullet(turn / deltaTime));
        // Triggers report a pinned one until its owner puts it elsewhere, which takes a few steps.
        const float stepsUntilRest = IsPinned() ? gDeactivationTime / deltaTime : kStepsUntilRest;
        if (!m_HasTarget && m_StepsAtRest++ >= stepsUntilRest) body.forceActivationState(ISLAND_SLEEPING);
        m_HasTarget = false;
        return;
    }
    // Contacts foresee the whole turn of the step, and a torque may have asked for more.
    LimitAngularVelocity();
    body.setLinearVelocity(body.getLinearVelocity() * std::max(0.0f, 1 - m_LinearDamping * deltaTime));
    body.setAngularVelocity(body.getAngularVelocity() * std::max(0.0f, 1 - m_AngularDamping * deltaTime));
}

void Body::FinishStep(float deltaTime) {
    m_SteadyForce = m_CarriedDisplacement = {};
    m_VelocityAfterStep = GetVelocity();
    const btTransform& transform = GetRigid().getWorldTransform();
    const btMatrix3x3& basis = transform.getBasis();
    // A sum is finite only if all its terms are, and is much cheaper than converting the pose. What is larger
    // than 1,000 km counts as asleep for Bullet, but moves with what it touches.
    if (!IsFinite(FromBullet(transform.getOrigin() + basis[0] + basis[1] + basis[2])))
        RestorePoseBeforeStep();
    if (IsSleeping()) return;
    if (!m_IsKinematic) PreventTunnelling(*this, m_PoseBeforeStep, deltaTime);
    if (!m_IsKinematic && IsSettling(deltaTime)) GetRigid().setDeactivationTime(0);
    // Bullet's bounds are those of the motion that it predicted; queries must also find a body that was hit.
    GetScene()->UpdateBounds(GetObject());
    PlaceTriggers();
}

// Whether a slow body must not fall asleep yet.
bool Body::IsSettling(float deltaTime) {
    // Joints and contacts also push without a velocity.
    const Vector3f from = m_PoseBeforeStep.TransformPoint(GetFrame().position),
                   to = GetPose().TransformPoint(GetFrame().position);
    if (Magnitude(to - from) > GetSleepVelocity() * deltaTime) return true;
    const Vector3f velocity = GetVelocity();
    // Things that were made in each other part slowly, and without a velocity. What keeps its velocity drifts
    // in free space, where nothing stops it.
    if (m_Joints.empty())
        return Magnitude(to - from - velocity * deltaTime) > GetSleepVelocity() / 10 * deltaTime ||
               (velocity == m_VelocityBeforeStep && Magnitude(velocity) > GetSleepVelocity() / 4);
    // In metres per second. What swings is slow at its turning points, but its velocity goes on changing.
    constexpr float kRestSpeed = 0.035f;
    if (Magnitude(velocity) < kRestSpeed && Magnitude(velocity - m_RestVelocity) < kRestSpeed) return false;
    m_RestVelocity = velocity;
    return true;
}

// A joint or wheel with infinite or NaN settings would corrupt its body's pose, and then every body that it
// touches.
void Body::RestorePoseBeforeStep() {
    ReportError(
        "The pose of a rigid body became infinite or NaN during a step; its previous pose is restored.");
    GetRigid().setLinearVelocity({0, 0, 0});
    GetRigid().setAngularVelocity({0, 0, 0});
    SetPose(m_PoseBeforeStep);
    // They keep the impulses of the step, which would corrupt the next one.
    DropContacts();
}

void Body::SetSolverIterations(int32_t count) {
    m_SolverIterations = ClampSolverIterations(count);
}

}  // namespace PhysicsKit
