#include "Runtime/Dynamics/Kit/Wheel.h"

#include <algorithm>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/Kit/Solver/ConstraintLink.h"
#include "Runtime/Dynamics/Kit/Solver/JointCoordinates.h"
#include "Runtime/Math/AABB.h"

namespace PhysicsKit {

// A tire whose tread turns more slowly than this, in metres per second, sticks up to its peak force. The
// curve has no force without slip, so a parked car would creep downhill.
constexpr float kRollingSpeed = 0.25f;
// The slope of a tire's curve is taken at no less than this fraction of the extremum slip.
constexpr float kSmallestSlipFraction = 0.001f;
// In metres. The tread of a parked tire gives way sideways by this much under the tire's load, and relaxes
// within about the same way of rolling. If it were rigid, a vehicle could not start with its front wheels
// turned: their axles and the rear ones have no common centre.
constexpr float kTreadGive = 0.001f;
// In metres. It holds a vehicle across slopes of up to 70 degrees.
constexpr float kLargestTreadStretch = 3 * kTreadGive;
// A tire slips sideways freely if its drive is at least this fraction of its load, so that vehicles can turn
// on the spot. A weaker drive, like the rest of a fading throttle, must not let a parked car creep.
constexpr float kFreeingDrive = 0.1f;
// The cosine of the steepest slope, as seen from the vehicle, that a wheel stands on.
constexpr float kSteepestGroundCosine = 0.5f;

float TireCurve::GetForce(float slip) const {
    const auto blend = [](float from, float to, float t) { return from + (to - from) * t * t * (3 - 2 * t); };
    const float speed = std::abs(slip);
    if (speed < extremumSlip) {
        // Steep at first, level at the peak.
        const float t = speed / extremumSlip;
        return extremumValue * t * (2 - t) * stiffnessFactor;
    }
    if (speed >= asymptoteSlip) return asymptoteValue * stiffnessFactor;
    const float t = (speed - extremumSlip) / (asymptoteSlip - extremumSlip);
    return blend(extremumValue, asymptoteValue, t) * stiffnessFactor;
}

Wheel::Wheel(const Shape& shape) : m_Shape(shape) {}

Wheel::~Wheel() = default;

Actor& Wheel::GetActor() const {
    return m_Shape.GetActor();
}

// Null unless the wheel is on a body that it can move, which is neither kinematic nor pinned.
Body* Wheel::GetVehicle() const {
    Body* body = dynamic_cast<Body*>(&m_Shape.GetActor());
    return body && !body->IsKinematic() && !body->IsPinned() ? body : nullptr;
}

float Wheel::GetDriveTorque() const {
    return std::max(0.0f, std::abs(motorTorque) - std::max(brakeTorque, 0.0f));
}

void Wheel::ForgetGround(const Shape& ground) {
    if (m_Contact.shape != &ground) return;
    m_Contact = {};
    if (Body* vehicle = GetVehicle()) vehicle->WakeUp();
}

// The ground is usually outside the vehicle's bounds, so nothing else wakes the vehicle for it, nor keeps one
// awake that is about to fall asleep.
void Wheel::WakeVehicleNear(const AABB& bounds) {
    Body* vehicle = GetVehicle();
    if (!vehicle) return;
    const float reach = GetReach();
    if (AABB::SqrDistance(m_Shape.GetWorldPose().position, bounds) <= reach * reach) vehicle->WakeUp();
}

// Whether the ground no longer bears the wheel, or a body moves below it.
bool Wheel::HasGroundChanged() const {
    const Pose pose = m_Shape.GetWorldPose();
    const Vector3f toGround = QuaternionRotateVector(pose.rotation, {0, -GetReach() / 2, 0});
    const auto isMovingBody = [&](const Actor* actor) {
        return actor != &GetActor() && actor->IsAwake() && dynamic_cast<const Body*>(actor);
    };
    return (m_Contact.shape && !Shape::MayCollide(m_Shape, *m_Contact.shape)) ||
           std::ranges::any_of(GetActor().GetScene()->FindMoving({pose.position + toGround, Abs(toGround)}),
                               isMovingBody);
}

void Wheel::PrepareStep(float deltaTime) {
    Body* vehicle = GetVehicle();
    if (!vehicle) {
        m_Axle.speed = 0;
        const auto* body = dynamic_cast<const Body*>(&GetActor());
        // Parked cars of other players need no rays.
        if (body && body->IsPinned() && body->IsSleeping()) return;
        m_Contact = {};
        if (body) FindGround(*body, deltaTime);
        return;
    }
    // Scripts that put a car back can't stop its wheels, which may have spun up in the air. One that goes
    // along with a lift, or is kept in its lane, moves by less. One that is righted where it lies may turn
    // about a wheel, which then hardly moves either.
    constexpr float kLargestSteadyTurn = 1;  // in radians
    const Pose pose = m_Shape.GetWorldPose();
    if (Magnitude(vehicle->GetDisplacement(pose.position)) > settings.radius ||
        Magnitude(ToRotationVector(vehicle->GetTurn())) > kLargestSteadyTurn) {
        const Vector3f forward = QuaternionRotateVector(pose.rotation, Vector3f::zAxis);
        m_Axle.speed = Dot(vehicle->GetVelocityAt(pose.position), forward) / settings.radius;
    }
    // A weak motor may need longer to get the vehicle going than the vehicle needs to fall asleep.
    if (GetDriveTorque() > 0 || (vehicle->IsSleeping() && HasGroundChanged())) vehicle->WakeUp();
    if (vehicle->IsSleeping()) return;

    const Shape* ground = FindGround(*vehicle, deltaTime);
    if (!m_Contact.shape) SpinInAir(deltaTime);
    if (!ground) return;
    Constraint& constraint = *this;
    m_Link = std::make_unique<ConstraintLink>(constraint, dynamic_cast<Body*>(&ground->GetActor()), vehicle);
    vehicle->GetScene()->AddLink(*m_Link);
}

void Wheel::FinishStep() {
    if (!m_Link) return;
    m_Shape.GetActor().GetScene()->RemoveLink(*m_Link);
    m_Link.reset();
}

// Returns the shape that the wheel touches, or may land on within the step.
const Shape* Wheel::FindGround(const Body& vehicle, float deltaTime) {
    // The force and slips stay until they are solved, which doesn't happen if the vehicle now falls asleep.
    m_Contact.shape = nullptr;
    const Pose pose = m_Shape.GetWorldPose();
    const Vector3f down = QuaternionRotateVector(pose.rotation, -Vector3f::yAxis);
    const Vector3f velocity =
        vehicle.GetVelocityAt(pose.position) + vehicle.GetScene()->GetGravity() * deltaTime;
    const float reach = GetReach();
    RayQuery query{{pose.position, down}, reach + std::max(Dot(velocity, down), 0.0f) * deltaTime};
    query.caster = &m_Shape;
    RayHit hit;
    if (!vehicle.GetScene()->Raycast(query, hit)) return nullptr;
    if (const float rise = Dot(hit.normal, -down); rise < kSteepestGroundCosine) {
        // The ray enters the upright face of a wall or kerb. The ground is in front of it.
        constexpr float kGap = 0.01f;  // in metres
        query.ray.origin += hit.normal * (rise * (query.distance - hit.distance) + kGap);
        if (!vehicle.GetScene()->Raycast(query, hit)) return nullptr;
        if (Dot(hit.normal, -down) < kSteepestGroundCosine) hit.normal = -down;
    }

    m_BumpStop = {pose.position + down * settings.radius, hit.point, hit.normal};
    const auto getMassFrame = [](const Body& body) { return body.GetPose() * body.GetMassFrame(); };
    const Pose vehicleFrame = getMassFrame(vehicle);
    const auto* groundBody = dynamic_cast<const Body*>(&hit.shape->GetActor());
    const Pose groundFrame = groundBody ? getMassFrame(*groundBody) : Pose();
    m_LocalBumpStop = {vehicleFrame.InverseTransformPoint(m_BumpStop.tirePoint),
                       groundFrame.InverseTransformPoint(m_BumpStop.groundPoint),
                       QuaternionRotateVector(QuaternionInverse(groundFrame.rotation), m_BumpStop.normal)};
    m_Compression = reach - hit.distance;
    if (m_Compression < 0) return hit.shape;

    m_Contact.shape = hit.shape;
    m_Contact.point = hit.point;
    m_Contact.normal = hit.normal;
    const Quaternionf steered = pose.rotation * QuaternionFromAxisAngle(Vector3f::yAxis, steerAngle);
    const Vector3f axle = QuaternionRotateVector(steered, Vector3f::xAxis);
    m_Contact.forward = NormalizeVector3fSafe(Vector3f::Cross(axle, hit.normal));
    m_Contact.sideways = Vector3f::Cross(hit.normal, m_Contact.forward);
    return hit.shape;
}

// A torque that is infinite or NaN would stay in the axle's speed for good.
static float GetSpeedChange(float torque, float inertia, float deltaTime) {
    const float change = torque * deltaTime / inertia;
    return std::isfinite(change) ? change : 0;
}

void Wheel::SpinInAir(float deltaTime) {
    m_TreadStretch = 0;
    m_Axle.speed += GetSpeedChange(motorTorque, GetInertia(), deltaTime);
    const float braking = brakeTorque * deltaTime / GetInertia();
    if (braking > 0) m_Axle.speed -= std::clamp(m_Axle.speed, -braking, braking);
}

void Wheel::ApplyForces(const BodyPair&, float deltaTime) {
    if (m_Contact.shape) m_Axle.speed += GetSpeedChange(motorTorque, GetInertia(), deltaTime);
}

Wheel::BumpStop Wheel::LocateBumpStop(const BodyPair& bodies) const {
    const Pose& ground = bodies.first->pose;
    return {bodies.second->pose.TransformPoint(m_LocalBumpStop.tirePoint),
            ground.TransformPoint(m_LocalBumpStop.groundPoint),
            RotationAxes(ground.rotation).Combine(m_LocalBumpStop.normal)};
}

void Wheel::AddRows(const BodyPair& bodies, float deltaTime, std::vector<Row>& rows) {
    const BumpStop now = LocateBumpStop(bodies);
    const Jacobian up = bodies.GetLinearJacobian(now.groundPoint, now.normal);
    // A wheel in the ground is lifted out gradually.
    rows.push_back(
        {.jacobian = up, .gap = std::max(now.GetGap(), -kFastestPull * deltaTime), .minimumImpulse = 0});
    if (!m_Contact.shape) return;

    const float compression = m_Compression + m_BumpStop.GetGap() - now.GetGap();
    const float stretch =
        settings.restPosition * settings.suspensionTravel - std::min(compression, settings.suspensionTravel);
    rows.emplace_back(MakeSpringRow(bodies, up, {settings.spring, settings.damper, stretch}, deltaTime))
        .minimumImpulse = 0;
    AddTireRows(bodies, now, deltaTime, rows);
}

// Below its peak, a tire is a damper with the slope from the origin to its present point on the curve.
static float GetDamping(const TireCurve& curve, float slip) {
    const float at = std::max(std::abs(slip), curve.extremumSlip * kSmallestSlipFraction);
    return curve.GetForce(at) / at;
}

static Row LimitTireRow(Row row, const TireCurve& curve, float slip, float deltaTime) {
    row.maximumImpulse = curve.GetForce(std::max(std::abs(slip), curve.extremumSlip)) * deltaTime;
    row.minimumImpulse = -row.maximumImpulse;
    return row;
}

float Wheel::GetTreadStretch(const BumpStop& now) const {
    const Vector3f way = now.tirePoint - now.groundPoint - (m_BumpStop.tirePoint - m_BumpStop.groundPoint);
    return m_TreadStretch + Dot(way, m_Contact.sideways);
}

void Wheel::AddTireRows(const BodyPair& bodies, const BumpStop& now, float deltaTime,
                        std::vector<Row>& rows) {
    m_Axle.inverseInertia = 1 / GetInertia();
    const float treadSpeed = m_Axle.speed * settings.radius;
    const bool isRolling = std::abs(treadSpeed) > kRollingSpeed;

    const Jacobian sideways = bodies.GetLinearJacobian(m_Contact.point, m_Contact.sideways);
    const float sidewaysSlip = bodies.GetVelocity(sideways);
    Row sliding{.jacobian = sideways};
    if (std::abs(sidewaysSlip) < settings.sidewaysTire.extremumSlip) {
        const float freed = GetDriveTorque() / settings.radius / kFreeingDrive;
        const float stiffness = isRolling ? 0 : std::max(m_Contact.force - freed, 0.0f) / kTreadGive;
        const float damping = GetDamping(settings.sidewaysTire, sidewaysSlip);
        sliding = MakeSpringRow(bodies, sideways, {stiffness, damping, GetTreadStretch(now)}, deltaTime);
    }
    rows.push_back(LimitTireRow(sliding, settings.sidewaysTire, sidewaysSlip, deltaTime));

    const Jacobian forward = bodies.GetLinearJacobian(m_Contact.point, m_Contact.forward);
    const float forwardSlip = treadSpeed - bodies.GetVelocity(forward);
    Row rolling{.jacobian = forward};
    if (isRolling && std::abs(forwardSlip) < settings.forwardTire.extremumSlip)
        rolling.softness = 1 / (GetDamping(settings.forwardTire, forwardSlip) * deltaTime);
    rolling = LimitTireRow(rolling, settings.forwardTire, forwardSlip, deltaTime);
    rolling.axle = &m_Axle;
    rolling.axleLever = -settings.radius;
    rows.push_back(rolling);

    if (!(brakeTorque > 0)) return;
    const float braking = brakeTorque * deltaTime;
    rows.push_back({.jacobian = {},
                    .minimumImpulse = -braking,
                    .maximumImpulse = braking,
                    .axle = &m_Axle,
                    .axleLever = 1});
}

void Wheel::OnSolved(const BodyPair& bodies, std::span<const Row> rows, float deltaTime) {
    if (!m_Contact.shape) return;
    // A brake that holds does so exactly, whatever its row's compliance.
    if (brakeTorque > 0 && std::abs(rows[kBrakeRow].impulse) < brakeTorque * deltaTime) m_Axle.speed = 0;
    m_Contact.force = (rows[kBumpStopRow].impulse + rows[kSpringRow].impulse) / deltaTime;
    m_Contact.forwardSlip = m_Axle.speed * settings.radius - bodies.GetVelocity(rows[kForwardRow].jacobian);
    m_Contact.sidewaysSlip = bodies.GetVelocity(rows[kSidewaysRow].jacobian);
    const float rolledWay = std::abs(bodies.GetVelocity(rows[kForwardRow].jacobian)) * deltaTime;
    const float stretch =
        std::clamp(GetTreadStretch(LocateBumpStop(bodies)), -kLargestTreadStretch, kLargestTreadStretch) *
        kTreadGive / (kTreadGive + rolledWay);
    // A pose that is infinite or NaN is restored after the step, and must not stay in here.
    m_TreadStretch = std::isfinite(stretch) ? stretch : 0;
}

}  // namespace PhysicsKit
