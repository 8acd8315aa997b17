#include "Runtime/Dynamics/Kit/Solver/JointConstraint.h"

#include <algorithm>

namespace PhysicsKit {

// The rows of a narrower ellipse turn too quickly near its tips; its axes are limited separately instead.
constexpr float kLargestAspectRatio = 4;

// The friction of a limb, as a fraction of the torque of its limits, and as the lever in metres on which the
// load of the joint rubs: small enough for limbs to swing, and large enough for figures to come to rest.
constexpr float kLimitFriction = 0.2f;
constexpr float kSocketRadius = 0.002f;

// A joint that moves more slowly than this, in metres or radians per second, cannot get from the middle of
// its range past either limit within a small step.
constexpr float kFastestMotion = 50;

static bool IsHard(const AxisLimit& limit) {
    return !(limit.spring > 0);
}

// Hard limits that leave no room lock the axis too.
static bool IsLocked(const JointAxis& axis) {
    if (axis.freedom != kLimited) return axis.freedom == kLocked;
    return axis.low.position == axis.high.position && IsHard(axis.low) && IsHard(axis.high);
}

static bool IsLimited(const JointAxis& axis) {
    return axis.freedom == kLimited && !IsLocked(axis);
}

void JointConstraint::SetDescription(const JointDescription& description) {
    m_Description = description;
    m_HingeAxis.reset();
    const auto& axes = m_Description.angular;
    if (std::ranges::count_if(axes, IsLocked) == 2)
        m_HingeAxis = static_cast<int>(std::ranges::find_if_not(axes, IsLocked) - axes);
}

JointConstraint::Measurement JointConstraint::Measure(const BodyPair& bodies) const {
    const Pose first = bodies.first->pose * m_Frames[0], second = bodies.second->pose * m_Frames[1];
    const int twistAxis = GetTwistAxis();
    Coordinates angles = MeasureRotation(first.rotation, second.rotation, twistAxis);
    if (const JointAxis& twist = m_Description.angular[twistAxis]; twist.freedom == kLimited) {
        const float reference = std::max(twist.low.position, std::min(m_Twist, twist.high.position));
        if (std::isfinite(reference))
            angles[twistAxis].position = UnwrapAngle(angles[twistAxis].position, reference);
    }
    // Near one of the bodies, all numbers are small and hardly rounded.
    const Vector3f origin = (bodies.second->rigid ? bodies.second : bodies.first)->pose.position;
    const auto getAnchor = [&](const SolverBody& body, const Pose& frame) {
        return body.pose.position - origin + QuaternionRotateVector(body.pose.rotation, frame.position) +
               body.remainder;
    };
    const Vector3f offset = getAnchor(*bodies.second, m_Frames[1]) - getAnchor(*bodies.first, m_Frames[0]);
    return {bodies, first, second, offset, {MeasureTranslation(bodies, first, second, offset), angles}};
}

// Calls visit(settings, gap) for each limit. The gap is negative beyond the limit.
template <class Visit>
void JointConstraint::VisitLimits(const Measurement& now, float deltaTime, Visit visit) const {
    for (const Kind kind : {kLinear, kAngular}) {
        const Coordinates& coordinates = now.coordinates[kind];
        Vector3f radii;
        float smallestRadius = kUnlimited;
        int roundAxisCount = 0;
        for (int axis = kind == kLinear ? 0 : 1; axis < 3; ++axis) {
            const JointAxis& settings = GetSettings(kind, axis);
            if (!IsLimited(settings) || !(settings.high.position > 0)) continue;
            radii[axis] = settings.high.position;
            smallestRadius = std::min(smallestRadius, radii[axis]);
            ++roundAxisCount;
        }
        const float largestRadius = std::max({radii.x, radii.y, radii.z});
        if (roundAxisCount < 2 || largestRadius > smallestRadius * kLargestAspectRatio) radii = {};

        // The axis that is nearest to its own limit gives the ellipsoid its bounce and spring.
        int nearest = -1;
        const auto getShare = [&](int axis) { return std::abs(coordinates[axis].position) / radii[axis]; };
        for (int axis = 0; axis < 3; ++axis) {
            const JointAxis& settings = GetSettings(kind, axis);
            const auto& [position, jacobian] = coordinates[axis];
            if (radii[axis] > 0) {
                if (nearest < 0 || getShare(axis) > getShare(nearest)) nearest = axis;
            } else if (IsLimited(settings)) {
                const float low = position - settings.low.position, high = settings.high.position - position;
                const bool isWide =
                    settings.high.position - settings.low.position > 2 * kFastestMotion * deltaTime;
                if (!isWide || low <= high) visit(settings.low, Coordinate{low, jacobian});
                if (!isWide || low > high) visit(settings.high, Coordinate{high, jacobian * -1});
            }
        }
        if (nearest >= 0) {
            visit(GetSettings(kind, nearest).high, MeasureEllipsoidGap(now.bodies, coordinates, radii));
        }
    }
}

static void AddSpringRow(const BodyPair& bodies, const Jacobian& jacobian, const AxisSpring& spring,
                         float stretch, float targetVelocity, float deltaTime, std::vector<Row>& rows) {
    if (!spring.IsActive()) return;
    Row row = MakeSpringRow(bodies, jacobian, {spring.stiffness, spring.damping, stretch, targetVelocity},
                            deltaTime);
    row.maximumImpulse = spring.maximumForce * deltaTime;
    row.minimumImpulse = -row.maximumImpulse;
    rows.push_back(row);
}

static void AddMotorRow(const Jacobian& jacobian, const AxisMotor& motor, float deltaTime,
                        std::vector<Row>& rows) {
    if (!(motor.maximumForce > 0)) return;
    const float impulse = motor.maximumForce * deltaTime;
    rows.push_back({.jacobian = jacobian,
                    .target = motor.targetVelocity,
                    .minimumImpulse = motor.spinsFreely && motor.targetVelocity >= 0 ? 0 : -impulse,
                    .maximumImpulse = motor.spinsFreely && motor.targetVelocity <= 0 ? 0 : impulse,
                    .compliance = kMotorCompliance});
}

void JointConstraint::AddRows(const BodyPair& bodies, float deltaTime, std::vector<Row>& rows) {
    const Measurement now = Measure(bodies);
    m_Twist = now.coordinates[kAngular][GetTwistAxis()].position;
    AddLockRows(now, kLinear, deltaTime, rows);
    AddLockRows(now, kAngular, deltaTime, rows);
    AddLimitRows(now, deltaTime, rows);
    for (int axis = 0; axis < 3; ++axis) {
        const JointAxis& settings = m_Description.linear[axis];
        if (IsLocked(settings)) continue;
        const Coordinate& coordinate = now.coordinates[kLinear][axis];
        AddSpringRow(bodies, coordinate.jacobian, settings.spring,
                     coordinate.position - settings.spring.targetPosition, settings.spring.targetVelocity,
                     deltaTime, rows);
        AddMotorRow(coordinate.jacobian, settings.motor, deltaTime, rows);
    }
    AddAngularDriveRows(now, deltaTime, rows);
    AddDistanceRows(now, deltaTime, rows);
}

void JointConstraint::AddLockRows(const Measurement& now, Kind kind, float deltaTime,
                                  std::vector<Row>& rows) const {
    const Coordinates& coordinates = now.coordinates[kind];
    Vector3f error;
    for (int axis = 0; axis < 3; ++axis) {
        const JointAxis& settings = GetSettings(kind, axis);
        const float place = settings.freedom == kLimited ? settings.low.position : 0;
        if (IsLocked(settings)) error[axis] = coordinates[axis].position - place;
    }
    // A pull removes the error, as far as the projection leaves one. In a wall of joined bricks, joints would
    // pull against each other with great force if each removed what is only rounding, in metres or radians.
    constexpr float kRounding = 1e-5f;
    const float size = Magnitude(error);
    const float projection =
        std::max(kind == kLinear ? m_Description.projectionDistance : m_Description.projectionAngle, 0.0f);
    const float pull = kFastestPull + Magnitude(now.bodies.second->GetPlacingVelocityAt(now.second.position) -
                                                now.bodies.first->GetPlacingVelocityAt(now.first.position));
    const float kept = std::max(std::min(size, projection) - pull * deltaTime, std::min(size, kRounding));
    if (kept > 0) error *= 1 - kept / size;
    if (kind == kLinear) {
        // Within the small step, an anchor of a turning body leaves its straight way. Joints that hold the
        // same bodies would else pull against each other. What turns more quickly is corrected afterwards.
        constexpr float kLargestTurn = 0.03f;  // in radians
        const auto getBend = [&](const SolverBody& body, const Vector3f& anchor) {
            const Vector3f turn = body.GetAngularVelocity() * deltaTime;
            if (Magnitude(turn) > kLargestTurn) return Vector3f();
            return Vector3f::Cross(turn, Vector3f::Cross(turn, anchor - body.pose.position)) / 2.0f;
        };
        const Vector3f bend =
            getBend(*now.bodies.second, now.second.position) - getBend(*now.bodies.first, now.first.position);
        error += QuaternionRotateVector(QuaternionInverse(now.first.rotation), bend);
    }

    // The joint breaks after the step, and must not stop a lorry until then.
    constexpr float kOverload = 2;
    const float strength = kind == kLinear ? m_Description.breakForce : m_Description.breakTorque;
    const float most = std::max(strength, 0.0f) * kOverload * deltaTime;
    for (int axis = 0; axis < 3; ++axis)
        if (IsLocked(GetSettings(kind, axis)))
            rows.push_back({.jacobian = coordinates[axis].jacobian,
                            .gap = error[axis],
                            .minimumImpulse = -most,
                            .maximumImpulse = most,
                            .isLock = true});
}

void JointConstraint::AddLimitRows(const Measurement& now, float deltaTime, std::vector<Row>& rows) const {
    VisitLimits(now, deltaTime, [&](const AxisLimit& limit, const Coordinate& gap) {
        if (!IsHard(limit)) {
            // A spring that is reached within this step acts already, but its damper must not brake early.
            const Spring spring{limit.spring, gap.position <= 0 ? limit.damper : 0, gap.position};
            rows.emplace_back(MakeSpringRow(now.bodies, gap.jacobian, spring, deltaTime)).minimumImpulse = 0;
            return;
        }
        rows.push_back({.jacobian = gap.jacobian,
                        .gap = std::max(gap.position, -kFastestPull * deltaTime),
                        .minimumImpulse = 0,
                        .compliance = kLimitCompliance,
                        .bounce = std::clamp(limit.bounce, 0.0f, 1.0f)});
    });
}

void JointConstraint::AddAngularDriveRows(const Measurement& now, float deltaTime,
                                          std::vector<Row>& rows) const {
    const auto& axes = m_Description.angular;
    const auto isDriven = [](const JointAxis& axis) {
        return axis.motor.maximumForce > 0 || axis.spring.IsActive();
    };
    if (std::ranges::none_of(axes, isDriven)) return;
    for (int axis = 0; axis < 3; ++axis)
        if (!IsLocked(axes[axis]))
            AddMotorRow(GetAngularJacobian(GetAxis(now.first.rotation, axis)), axes[axis].motor, deltaTime,
                        rows);

    if (m_HingeAxis) {
        const AxisSpring& spring = axes[*m_HingeAxis].spring;
        const Coordinate& angle = now.coordinates[kAngular][*m_HingeAxis];
        const float stretch = angle.position - spring.targetPosition -
                              SwingTwist(m_Description.targetRotation, *m_HingeAxis).twist;
        // The shorter way round may lead through a limit.
        AddSpringRow(now.bodies, angle.jacobian, spring,
                     IsLimited(axes[*m_HingeAxis]) ? stretch : UnwrapAngle(stretch, 0), spring.targetVelocity,
                     deltaTime, rows);
        return;
    }

    // The springs act about the axes of a frame in which the error has the components `stretch`.
    Quaternionf frame = now.first.rotation * m_Description.targetRotation;
    const Quaternionf error = QuaternionInverse(frame) * now.second.rotation;
    Vector3f stretch;
    if (m_Description.drivesAlongShortestArc) {
        // With x along the error, the maximum force bounds the whole torque of the spring.
        const Vector3f arc = ToRotationVector(error);
        frame = frame * QuaternionFromToRotationSafe(Vector3f::xAxis, arc);
        stretch.x = Magnitude(arc);
    } else {
        const SwingTwist parts(error, 0);
        frame = frame * parts.swing;
        stretch = ToRotationVector(parts.swing);
        stretch.x = parts.twist;
    }
    const Vector3f targetVelocity = QuaternionRotateVector(
        now.first.rotation,
        {axes[0].spring.targetVelocity, axes[1].spring.targetVelocity, axes[2].spring.targetVelocity});
    for (int axis = 0; axis < 3; ++axis) {
        const Vector3f direction = GetAxis(frame, axis);
        AddSpringRow(now.bodies, GetAngularJacobian(direction), axes[axis].spring, stretch[axis],
                     Dot(targetVelocity, direction), deltaTime, rows);
    }
}

void JointConstraint::AddDistanceRows(const Measurement& now, float deltaTime, std::vector<Row>& rows) const {
    const DistanceSpring& settings = m_Description.distance;
    if (!(settings.stiffness > 0 || settings.damping > 0)) return;
    const float distance = Magnitude(now.offset);
    const float stretch = distance - std::clamp(distance, settings.minimum, settings.maximum);
    if (stretch == 0 && settings.minimum < settings.maximum) return;

    const auto addRow = [&](const Vector3f& direction, const Spring& spring) {
        // Each end is pulled at its own anchor.
        const Jacobian jacobian =
            now.bodies.GetLinearJacobian(now.first.position, now.second.position, direction);
        rows.push_back(MakeSpringRow(now.bodies, jacobian, spring, deltaTime));
    };
    const bool hasDirection = distance > Vector3f::epsilon;
    const Vector3f along = hasDirection ? now.offset / distance : Vector3f::yAxis;
    addRow(along, {settings.stiffness, settings.damping, stretch});
    if (stretch < 0) return;

    // A taut spring also resists sideways motion, which has to be integrated as stably as the stretch.
    const Spring sideways{settings.stiffness * (hasDirection ? stretch / distance : 1)};
    const Vector3f across = OrthoNormalVector(along);
    addRow(across, sideways);
    addRow(Vector3f::Cross(along, across), sideways);
}

// Limbs rub in their sockets and where they lean on their limits. They would else swing to and fro for
// minutes. The limits of an elbow or knee may leave it one axis, but none is locked as in a hinge.
void JointConstraint::ApplyForces(const BodyPair& bodies, float deltaTime) {
    const auto& axes = m_Description.angular;
    const bool isHinge = std::ranges::count(axes, kLocked, &JointAxis::freedom) == 2;
    if (isHinge || std::ranges::none_of(axes, IsLimited)) return;
    const float impulse = (kLimitFriction * m_LimitTorque + kSocketRadius * GetForce()) * deltaTime;
    const Vector3f slip = bodies.second->GetAngularVelocity() - bodies.first->GetAngularVelocity();
    const float speed = Magnitude(slip);
    if (!(impulse > 0 && speed > 0)) return;
    const ImpulseLine line(GetAngularJacobian(slip / speed), bodies);
    line.Apply(bodies, -std::min(impulse, speed / line.GetInverseMass(bodies)));
}

bool JointConstraint::IsDriving() const {
    const auto isDriven = [](const JointAxis& axis) {
        return (axis.motor.maximumForce > 0 && axis.motor.targetVelocity != 0) ||
               (axis.spring.damping > 0 && axis.spring.targetVelocity != 0);
    };
    return std::ranges::any_of(m_Description.linear, isDriven) ||
           std::ranges::any_of(m_Description.angular, isDriven);
}

bool JointConstraint::IsSprung() const {
    const auto isSprung = [](const JointAxis& axis) { return axis.spring.stiffness > 0; };
    return std::ranges::any_of(m_Description.linear, isSprung) ||
           std::ranges::any_of(m_Description.angular, isSprung);
}

void JointConstraint::OnSolved(const BodyPair& bodies, std::span<const Row> rows, float deltaTime) {
    Jacobian load;
    m_LimitTorque = 0;
    for (const Row& row : rows) {
        if (row.impulse == 0) continue;
        load = load + row.jacobian * (row.impulse / deltaTime);
        const bool isHardLimit = row.minimumImpulse == 0 && !row.IsSpring();
        if (isHardLimit && row.jacobian.linear == Vector3f::zero) m_LimitTorque += row.impulse / deltaTime;
    }
    const Vector3f lever = QuaternionRotateVector(bodies.second->pose.rotation, m_Frames[1].position);
    m_Pull = load.linear;
    m_Torque = Magnitude(load.secondAngular - Vector3f::Cross(lever, load.linear));
}

}  // namespace PhysicsKit
