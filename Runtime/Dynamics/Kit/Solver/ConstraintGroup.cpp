#include "Runtime/Dynamics/Kit/Solver/ConstraintGroup.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Runtime/Dynamics/Kit/Solver/ConstraintLink.h"

namespace PhysicsKit {

// Contacts of a body with less than this fraction of the greatest mass feel what the body carries.
constexpr float kLightMassFraction = 0.02f;

// Errors below this, in metres or radians, are left to the next small step.
constexpr float kErrorTolerance = 0.0005f;
// The next small step makes up for a smaller turn, in radians, without any loss of energy.
constexpr float kLargestLinearTurn = 0.1f;
constexpr int kLargestCorrectionCount = 8;

void ConstraintGroup::Clear() {
    m_Members.clear();
    m_Bodies.clear();
    m_TotalMass = m_GreatestMass = 0;
}

void ConstraintGroup::Add(ConstraintLink& link, const BodyPair& bodies) {
    m_Members.push_back({&link, bodies, 0, 0});
    for (SolverBody* body : {bodies.first, bodies.second}) {
        if (!body->IsMovable()) continue;
        const float mass = 1 / body->inverseMass;
        // A ramp does not carry the ship on which a car still has its rear wheels.
        if (link.GetConstraint().IsJoint()) m_GreatestMass = std::max(m_GreatestMass, mass);
        if (body->group == this) continue;
        body->group = this;
        m_Bodies.push_back(body);
        m_TotalMass += mass;
    }
}

bool ConstraintGroup::IsLight(const SolverBody& body) const {
    return 1 / body.inverseMass < m_GreatestMass * kLightMassFraction;
}

void ConstraintGroup::Prepare(float smallStep) {
    m_SmallStep = smallStep;
    std::vector<BodyPair> connections;
    for (const Member& member : m_Members) connections.push_back(member.bodies);
    for (const Member& member : m_Members)
        for (RowState& state : member.link->rowStates) state.totalImpulse = state.rebound = 0;
    m_Solver.SetBodies(m_Bodies, connections);
    UpdateRows(false);
}

void ConstraintGroup::UpdateRows(bool isLastSmallStep) {
    m_Rows.clear();
    for (Member& member : m_Members) {
        member.begin = m_Rows.size();
        member.link->GetConstraint().AddRows(member.bodies, m_SmallStep, m_Rows);
        member.end = m_Rows.size();
        std::vector<RowState>& states = member.link->rowStates;
        const size_t count = member.end - member.begin;
        const bool hasSameRows = states.size() == count;
        states.resize(count);
        for (size_t i = 0; i < count; ++i) {
            Row& row = m_Rows[member.begin + i];
            if (hasSameRows && std::isfinite(states[i].impulse)) row.impulse = states[i].impulse;
            const bool wasHit =
                states[i].rebound > 0 && (row.gap <= 0 || states[i].totalImpulse + states[i].impulse > 0);
            if (!isLastSmallStep || !wasHit) continue;
            row.target = states[i].rebound;
            row.gap = 0;
        }
    }
    m_Solver.Reset(m_TotalMass, m_Rows.size(), m_SmallStep);
    for (const Member& member : m_Members)
        for (size_t i = member.begin; i < member.end; ++i) m_Solver.Add(member.bodies, m_Rows[i]);
}

// The small step that reaches a limit ends exactly there, and the bodies stay until the end of the whole
// step, so that the turning point can be seen.
void ConstraintGroup::FindRebounds() {
    for (const Member& member : m_Members) {
        for (size_t i = member.begin; i < member.end; ++i) {
            const Row& row = m_Rows[i];
            if (!(row.bounce > 0)) continue;
            const float approachSpeed = -member.bodies.GetVelocity(row.jacobian);
            RowState& state = member.link->rowStates[i - member.begin];
            if (approachSpeed > 0 && approachSpeed * m_SmallStep >= row.gap - kErrorTolerance)
                state.rebound = std::max(state.rebound, approachSpeed * row.bounce);
        }
    }
}

void ConstraintGroup::ApplyForces() {
    for (const Member& member : m_Members)
        member.link->GetConstraint().ApplyForces(member.bodies, m_SmallStep);
    m_Solver.ApplyImpulses();
}

void ConstraintGroup::OnMoved(bool isLastSmallStep) {
    StoreImpulses();
    UpdateRows(isLastSmallStep);
    CorrectPoses(isLastSmallStep);
}

float ConstraintGroup::GetLargestError() const {
    float largest = 0;
    for (const Row& row : m_Rows) {
        const bool isLimit = row.minimumImpulse == 0;
        largest = std::max(largest, isLimit ? -row.gap : std::abs(row.gap));
    }
    return largest;
}

// The rows are linear, so bodies that turn quickly miss their targets. Newton's method on the poses leaves
// the velocities alone.
void ConstraintGroup::CorrectPoses(bool isLastSmallStep) {
    const bool turnsQuickly = std::ranges::any_of(m_Bodies, [&](const SolverBody* body) {
        return Magnitude(body->GetAngularVelocity()) * m_SmallStep > kLargestLinearTurn;
    });
    if (!turnsQuickly) return;
    struct Motion {
        Float4 velocity, angularVelocity;
    };
    // With the kinematic ones, which stay where they are.
    std::map<SolverBody*, Motion> motions;
    for (const Member& member : m_Members)
        for (SolverBody* body : {member.bodies.first, member.bodies.second})
            motions.try_emplace(body, Motion{body->velocity, body->angularVelocity});
    for (int i = 0; i < kLargestCorrectionCount && GetLargestError() > kErrorTolerance; ++i) {
        for (const auto& [body, motion] : motions) body->velocity = body->angularVelocity = Float4{};
        m_Solver.SolveDisplacements();
        for (SolverBody* body : m_Bodies) body->Displace(m_SmallStep);
        for (const auto& [body, motion] : motions) {
            body->velocity = motion.velocity;
            body->angularVelocity = motion.angularVelocity;
        }
        UpdateRows(isLastSmallStep);
    }
}

void ConstraintGroup::StoreImpulses() {
    for (const Member& member : m_Members)
        for (size_t i = member.begin; i < member.end; ++i)
            member.link->rowStates[i - member.begin].impulse = m_Solver.GetImpulse(i);
}

void ConstraintGroup::FinishSmallStep() {
    StoreImpulses();
    for (const Member& member : m_Members)
        for (RowState& state : member.link->rowStates) state.totalImpulse += state.impulse;
}

void ConstraintGroup::Finish(float deltaTime) {
    for (const Member& member : m_Members) {
        for (size_t i = member.begin; i < member.end; ++i)
            m_Rows[i].impulse = member.link->rowStates[i - member.begin].totalImpulse;
        member.link->GetConstraint().OnSolved(
            member.bodies, std::span(m_Rows).subspan(member.begin, member.end - member.begin), deltaTime);
    }
}

}  // namespace PhysicsKit
