#include "Runtime/Dynamics/Kit/ConstraintGroup.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/ConstraintLink.h"

namespace PhysicsKit {

// Position errors below this, in metres or radians, are left alone.
constexpr float kPositionTolerance = 0.0002f;
// The same for a group that touches something: taking the bodies back to their joints would press them into
// what they touch, and they would tremble for ever.
constexpr float kPositionToleranceInTouch = 0.01f;
constexpr int kPositionIterations = 8;
// The rows are linear, and don't hold for a larger rotation than this, in radians.
constexpr float kLargestCorrectionAngle = 0.5f;
// Where not all position rows can be met, limits and contacts yield: a joint that parts is easier to see. The
// weight is that of their squared errors.
constexpr float kYieldingCompliance = 0.1f;
constexpr float kYieldingWeight = 0.1f;
// Raised inertia that grows by no more than this factor in a step takes back later what energy it adds.
constexpr float kSmoothInertiaGrowth = 1.25f;
// Bullet's iterations are enough for the contacts of a body with this fraction of the greatest mass.
constexpr float kLightMassFraction = 0.15f;

static Vector6 ToVector6(const btVector3& linear, const btVector3& angular) {
    return {linear.x(), linear.y(), linear.z(), angular.x(), angular.y(), angular.z()};
}

static Pose Displaced(const Pose& pose, const Vector3f& translation, const Vector3f& rotation) {
    const float angle = Magnitude(rotation);
    const Quaternionf turn =
        angle > 0 ? QuaternionFromAxisAngle(rotation / angle, angle) : Quaternionf::identity;
    return {pose.position + translation, QuaternionNormalize(turn * pose.rotation)};
}

static void LoadState(SolverBody& body, const btRigidBody& rigid) {
    body.pose = FromBullet(rigid.getWorldTransform());
    body.velocity = FromBullet(rigid.getLinearVelocity());
    body.angularVelocity = FromBullet(rigid.getAngularVelocity());
    body.inverseMass = rigid.getInvMass();
    // Computed in double precision, so that the tensor of a thin body stays symmetric and positive.
    const btMatrix3x3& axes = rigid.getWorldTransform().getBasis();
    const btVector3 principal = rigid.getInvInertiaDiagLocal() * rigid.getAngularFactor();
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) {
            body.inverseInertia[i][j] = 0;
            for (int k = 0; k < 3; ++k)
                body.inverseInertia[i][j] += double{axes[i][k]} * axes[j][k] * principal[k];
        }
    }
}

static Vector6 GetMotion(const btSolverBody& body) {
    return ToVector6(body.m_linearVelocity + body.m_externalForceImpulse + body.m_deltaLinearVelocity,
                     body.m_angularVelocity + body.m_externalTorqueImpulse + body.m_deltaAngularVelocity);
}

static void SetMotion(btSolverBody& body, const Vector6& motion) {
    body.m_deltaLinearVelocity =
        ToBullet(GetLinear(motion)) - (body.m_linearVelocity + body.m_externalForceImpulse);
    body.m_deltaAngularVelocity =
        ToBullet(GetAngular(motion)) - (body.m_angularVelocity + body.m_externalTorqueImpulse);
}

ConstraintGroup::ConstraintGroup(std::span<ConstraintLink* const> links) {
    std::unordered_map<const btRigidBody*, Member*> members;
    for (const ConstraintLink* link : links) {
        Entry& entry = m_Entries.emplace_back(Entry{&link->GetConstraint(), {}});
        for (const int end : {0, 1}) {
            btRigidBody& rigid = link->GetRigid(end);
            Member*& member = members[&rigid];
            if (!member) {
                member = &(rigid.isStaticOrKinematicObject() ? m_Immovable : m_Dynamic).emplace_back();
                member->rigid = &rigid;
                member->ownInverseInertia = rigid.getInvInertiaDiagLocal();
            }
            entry.members[end] = member;
        }
    }
}

// A force on a lever turns a body like a torsion spring of force times lever. For a light link that carries a
// heavy load, that spring is too stiff for the step, and the chain would shake itself apart. Such a body gets
// the inertia that the step can resolve, until the step ends; all others keep their own.
void ConstraintGroup::StabilizeInertia(const RaisedInertias& lastStep, RaisedInertias& thisStep,
                                       float deltaTime) {
    for (const Entry& entry : m_Entries) {
        for (const int end : {0, 1}) {
            const Vector3f lever = entry.constraint->GetLoadedLever(end);
            const Vector3f stiffness{std::hypot(lever.y, lever.z), std::hypot(lever.z, lever.x),
                                     std::hypot(lever.x, lever.y)};
            entry.members[end]->neededInertia += stiffness * (deltaTime * deltaTime);
        }
    }
    for (Member& member : m_Dynamic) {
        btVector3 inverseInertia = member.ownInverseInertia;
        for (int axis = 0; axis < 3; ++axis)
            if (member.neededInertia[axis] * inverseInertia[axis] > 1)
                inverseInertia[axis] = 1 / member.neededInertia[axis];
        if (inverseInertia == member.ownInverseInertia) continue;

        // Inertia that is added suddenly starts at rest, or it would bring energy with it.
        btRigidBody& rigid = *member.rigid;
        const auto last = lastStep.find(&rigid);
        btVector3 kept = inverseInertia / (last != lastStep.end() ? last->second : member.ownInverseInertia);
        kept *= kSmoothInertiaGrowth;
        kept.setMin({1, 1, 1});
        const btMatrix3x3& axes = rigid.getWorldTransform().getBasis();
        rigid.setAngularVelocity(axes * (rigid.getAngularVelocity() * axes * kept));
        rigid.setInvInertiaDiagLocal(inverseInertia);
        rigid.updateInertiaTensor();
        thisStep[&rigid] = inverseInertia;
    }
}

void ConstraintGroup::RestoreInertia() {
    for (Member& member : m_Dynamic) {
        member.rigid->setInvInertiaDiagLocal(member.ownInverseInertia);
        member.rigid->updateInertiaTensor();
    }
}

void ConstraintGroup::AdoptContacts(const ContactsByBody& contacts, std::span<btSolverBody> solverBodies,
                                    float allowedPenetration) {
    float greatestMass = 0;
    for (const Member& member : m_Dynamic) greatestMass = std::max(greatestMass, member.rigid->getMass());
    std::unordered_set<const Member*> light;
    for (const Member& member : m_Dynamic)
        if (member.rigid->getMass() < greatestMass * kLightMassFraction) light.insert(&member);

    // Each body's contacts go just before its first constraint, to keep the matrix narrow.
    for (const Entry& entry : std::exchange(m_Entries, {})) {
        for (Member* member : entry.members) {
            const int index = member->rigid->getCompanionId();
            if (!light.erase(member) || !contacts.contains(index)) continue;
            for (btSolverConstraint* row : contacts.at(index)) {
                SupportContact& contact = m_Contacts.emplace_back(
                    *row, solverBodies[index], row->m_solverBodyIdA == index, allowedPenetration);
                m_Entries.push_back({&contact, {&m_World, member}, &contact});
            }
        }
        m_Entries.push_back(entry);
    }
}

void ConstraintGroup::FindTouches(const std::unordered_set<int>& touchingBodies) {
    m_IsInTouch = std::ranges::any_of(m_Dynamic, [&](const Member& member) {
        return touchingBodies.contains(member.rigid->getCompanionId());
    });
}

void ConstraintGroup::Prepare(std::span<btSolverBody> solverBodies, float deltaTime) {
    for (Member& member : m_Dynamic) {
        LoadState(member, *member.rigid);
        member.motion = GetMotion(solverBodies[member.rigid->getCompanionId()]);
    }
    for (Member& member : m_Immovable) {
        LoadState(member, *member.rigid);
        member.motion = ToVector6(member.rigid->getLinearVelocity(), member.rigid->getAngularVelocity());
        // A kinematic body is already where the step takes it.
        member.pose =
            Displaced(member.pose, member.velocity * -deltaTime, member.angularVelocity * -deltaTime);
    }
    for (Entry& entry : m_Entries) {
        entry.constraint->AddVelocityRows(entry.GetBodies(), deltaTime, m_Rows);
        entry.rowsEnd = m_Rows.size();
    }
    LoadRows();
    m_Solver.ApplyGuesses();
    m_Solver.Solve();
    for (size_t row = 0; row < m_Rows.size(); ++row) m_Rows[row].impulse = m_Solver.GetImpulse(row);
    m_Solver.AddCurvatures();
    m_Solver.Solve();
    for (size_t row = 0; row < m_Rows.size(); ++row)
        m_Rows[row].curvatureImpulse = m_Solver.GetImpulse(row) - m_Rows[row].impulse;
    // The contacts start from the last step's impulses, and would drop them if the joints' load were missing.
    StoreSolution(solverBodies);
}

void ConstraintGroup::StoreSolution(std::span<btSolverBody> solverBodies) {
    for (const Entry& entry : m_Entries)
        if (entry.contact) entry.contact->SetImpulse(m_Solver.GetImpulse(entry.rowsEnd - 1));
    for (const Member& member : m_Dynamic)
        SetMotion(solverBodies[member.rigid->getCompanionId()], member.motion);
}

void ConstraintGroup::LoadRows() {
    double totalMass = 0;
    for (const Member& member : m_Dynamic) totalMass += 1 / member.inverseMass;
    m_Solver.Reset(totalMass, m_Rows.size());
    size_t row = 0;
    for (const Entry& entry : m_Entries)
        for (; row < entry.rowsEnd; ++row) m_Solver.Add(entry.GetBodies(), m_Rows[row]);
}

bool ConstraintGroup::Solve(std::span<btSolverBody> solverBodies) {
    for (Member& member : m_Dynamic) member.motion = GetMotion(solverBodies[member.rigid->getCompanionId()]);
    if (!m_Solver.Solve()) return false;
    StoreSolution(solverBodies);
    return true;
}

void ConstraintGroup::Finish(float deltaTime) {
    for (size_t row = 0; row < m_Rows.size(); ++row) m_Rows[row].impulse = m_Solver.GetImpulse(row);
    size_t begin = 0;
    for (const Entry& entry : m_Entries) {
        entry.constraint->OnSolved(entry.GetBodies(), std::span(m_Rows).subspan(begin, entry.rowsEnd - begin),
                                   deltaTime);
        begin = entry.rowsEnd;
    }
}

// Collects the position rows for the present poses, and returns the length of their errors.
float ConstraintGroup::MeasurePositionError() {
    m_Rows.clear();
    for (Entry& entry : m_Entries) {
        entry.constraint->AddPositionRows(entry.GetBodies(), m_Rows);
        entry.rowsEnd = m_Rows.size();
    }
    float sum = 0;
    for (Row& row : m_Rows) {
        const bool isLock = row.minimumImpulse < 0;
        if (!isLock) row.compliance = kYieldingCompliance;
        if (isLock || row.target > 0) sum += row.target * row.target * (isLock ? 1 : kYieldingWeight);
    }
    return std::sqrt(sum);
}

// Moves the bodies by a fraction of the solved correction.
void ConstraintGroup::Displace(float fraction) {
    float angle = 0;
    for (const Member& member : m_Dynamic) angle = std::max(angle, Magnitude(GetAngular(member.motion)));
    if (angle > kLargestCorrectionAngle) fraction *= kLargestCorrectionAngle / angle;
    for (Member& member : m_Dynamic) {
        const Pose pose =
            Displaced(member.pose, GetLinear(member.motion) * fraction, GetAngular(member.motion) * fraction);
        member.rigid->setCenterOfMassTransform(ToBullet(pose));
        LoadState(member, *member.rigid);
        member.motion = {};
    }
}

// Newton's method on the poses. It leaves the velocities alone, so it adds no kinetic energy.
void ConstraintGroup::CorrectPositions() {
    for (std::deque<Member>* members : {&m_Dynamic, &m_Immovable}) {
        for (Member& member : *members) {
            LoadState(member, *member.rigid);
            member.motion = {};
        }
    }
    float smallestError = MeasurePositionError();
    const float tolerance = m_IsInTouch ? kPositionToleranceInTouch : kPositionTolerance;
    if (!(smallestError > tolerance)) return;

    // Constraints that contradict each other, like those of a rope that is too short, have no solution to
    // converge to. The best attempt stays.
    const auto rememberPoses = [&] {
        for (Member& member : m_Dynamic) member.bestTransform = member.rigid->getWorldTransform();
    };
    rememberPoses();
    float lastError = smallestError, fraction = 1;
    for (int iteration = 0; iteration < kPositionIterations && smallestError > tolerance; ++iteration) {
        LoadRows();
        m_Solver.Solve();
        Displace(fraction);
        const float error = MeasurePositionError();
        fraction = error < lastError ? std::min(fraction * 2, 1.0f) : fraction / 2;
        lastError = error;
        if (error < smallestError) {
            smallestError = error;
            rememberPoses();
        }
    }
    for (Member& member : m_Dynamic) member.rigid->setCenterOfMassTransform(member.bestTransform);
}

}  // namespace PhysicsKit
