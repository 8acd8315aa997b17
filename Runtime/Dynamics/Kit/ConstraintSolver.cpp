#include "Runtime/Dynamics/Kit/ConstraintSolver.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "Runtime/Dynamics/Kit/ConstraintLink.h"

namespace PhysicsKit {

// Each group is ordered by a reversed breadth-first search, which keeps its matrix narrow.
void ConstraintSolver::AddGroups(std::span<btTypedConstraint*> links) {
    std::unordered_map<const btRigidBody*, std::vector<ConstraintLink*>> linksOfBodies;
    for (btTypedConstraint* constraint : links) {
        auto* link = static_cast<ConstraintLink*>(constraint);
        for (const int end : {0, 1})
            if (!link->GetRigid(end).isStaticOrKinematicObject())
                linksOfBodies[&link->GetRigid(end)].push_back(link);
    }
    std::unordered_set<const btTypedConstraint*> visited;
    for (btTypedConstraint* start : links) {
        if (!visited.insert(start).second) continue;
        std::vector<ConstraintLink*> group{static_cast<ConstraintLink*>(start)};
        for (size_t next = 0; next < group.size(); ++next) {
            for (const int end : {0, 1}) {
                const auto neighbours = linksOfBodies.extract(&group[next]->GetRigid(end));
                if (!neighbours) continue;
                for (ConstraintLink* link : neighbours.mapped())
                    if (visited.insert(link).second) group.push_back(link);
            }
        }
        std::ranges::reverse(group);
        m_Groups.emplace_back(group);
    }
}

std::span<btSolverBody> ConstraintSolver::GetSolverBodies() {
    return {&m_tmpSolverBodyPool[0], static_cast<size_t>(m_tmpSolverBodyPool.size())};
}

ContactsByBody ConstraintSolver::FindImmovableContacts() {
    const auto isImmovable = [&](int body) { return m_tmpSolverBodyPool[body].m_invMass.isZero(); };
    ContactsByBody contacts;
    for (int i = 0; i < m_tmpSolverContactConstraintPool.size(); ++i) {
        btSolverConstraint& row = m_tmpSolverContactConstraintPool[i];
        if (isImmovable(row.m_solverBodyIdA)) contacts[row.m_solverBodyIdB].push_back(&row);
        if (isImmovable(row.m_solverBodyIdB)) contacts[row.m_solverBodyIdA].push_back(&row);
    }
    return contacts;
}

std::unordered_set<int> ConstraintSolver::FindTouchingBodies() {
    std::unordered_set<int> bodies;
    for (int i = 0; i < m_tmpSolverContactConstraintPool.size(); ++i) {
        const btSolverConstraint& row = m_tmpSolverContactConstraintPool[i];
        // A group has taken over the others.
        if (row.m_jacDiagABInv > 0) bodies.insert({row.m_solverBodyIdA, row.m_solverBodyIdB});
    }
    return bodies;
}

btScalar ConstraintSolver::solveGroupCacheFriendlySetup(btCollisionObject** bodies, int bodyCount,
                                                        btPersistentManifold** manifolds, int manifoldCount,
                                                        btTypedConstraint** links, int linkCount,
                                                        const btContactSolverInfo& info,
                                                        btIDebugDraw* drawer) {
    m_BatchBegin = m_Groups.size();
    AddGroups({links, static_cast<size_t>(linkCount)});
    for (size_t i = m_BatchBegin; i < m_Groups.size(); ++i)
        m_Groups[i].StabilizeInertia(m_LastInertias, m_Inertias, info.m_timeStep);
    const btScalar result = ReboundSolver::solveGroupCacheFriendlySetup(
        bodies, bodyCount, manifolds, manifoldCount, nullptr, 0, info, drawer);
    if (linkCount == 0) return result;
    m_maxOverrideNumSolverIterations = roundsWithJoints;
    const ContactsByBody contacts = FindImmovableContacts();
    for (size_t i = m_BatchBegin; i < m_Groups.size(); ++i)
        m_Groups[i].AdoptContacts(contacts, GetSolverBodies(), info.m_linearSlop);
    const std::unordered_set<int> touchingBodies = FindTouchingBodies();
    for (size_t i = m_BatchBegin; i < m_Groups.size(); ++i) {
        m_Groups[i].FindTouches(touchingBodies);
        m_Groups[i].Prepare(GetSolverBodies(), info.m_timeStep);
    }
    return result;
}

btScalar ConstraintSolver::solveSingleIteration(int iteration, btCollisionObject** bodies, int bodyCount,
                                                btPersistentManifold** manifolds, int manifoldCount,
                                                btTypedConstraint**, int, const btContactSolverInfo& info,
                                                btIDebugDraw* drawer) {
    // Bullet would leave out the contacts in the rounds that only joints need.
    const btScalar residual =
        ReboundSolver::solveSingleIteration(std::min(iteration, info.m_numIterations - 1), bodies, bodyCount,
                                            manifolds, manifoldCount, nullptr, 0, info, drawer);
    bool hasChanged = false;
    for (size_t i = m_BatchBegin; i < m_Groups.size(); ++i)
        hasChanged |= m_Groups[i].Solve(GetSolverBodies());
    // Bullet stops iterating at a residual of 0.
    return hasChanged ? BT_LARGE_FLOAT : residual;
}

btScalar ConstraintSolver::solveGroupCacheFriendlyFinish(btCollisionObject** bodies, int bodyCount,
                                                         const btContactSolverInfo& info) {
    for (size_t i = m_BatchBegin; i < m_Groups.size(); ++i) m_Groups[i].Finish(info.m_timeStep);
    return ReboundSolver::solveGroupCacheFriendlyFinish(bodies, bodyCount, info);
}

void ConstraintSolver::CorrectPositions() {
    for (ConstraintGroup& group : m_Groups) {
        group.CorrectPositions();
        group.RestoreInertia();
    }
    m_Groups.clear();
    m_LastInertias = std::exchange(m_Inertias, {});
}

}  // namespace PhysicsKit
