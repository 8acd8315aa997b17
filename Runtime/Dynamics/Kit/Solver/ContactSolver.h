#pragma once

// Included by the sources of Kit only.

#include <array>
#include <vector>

#include "Runtime/Dynamics/Kit/Solver/RowSolver.h"

class btManifoldPoint;
class btPersistentManifold;

namespace PhysicsKit {

// Solves the contacts of a step one after the other, the few points between two bodies together. An overlap
// is a stiff, heavily damped spring, so that stacks settle instead of shaking.
class ContactSolver {
 public:
    struct Settings {
        // In seconds.
        float timeStep, smallStep;
        // In metres, of bodies that are not thin.
        float allowedPenetration;
        // Whether there are joints that an impact can break.
        bool canBreak;
        // Slower impacts, in metres per second, don't bounce.
        float bounceThreshold;
        // The greatest impulse with which a small step begins.
        float mostCarriedImpulse;
        // In metres per second. Bodies whose velocities change by less count as solved.
        float relaxedChange;
    };

    void Reset(const Settings& settings);
    // The manifold's second body is the first of the pair.
    void Add(btPersistentManifold& manifold, const BodyPair& bodies);
    // Call this once the groups of the bodies can tell which mass a contact feels.
    void FindHeldMasses();

    // In each small step, in this order. Rebounds depend on the velocities without the forces of this step,
    // or a ball would gain height with each bounce.
    void FindRebounds();
    void ApplyImpulses();
    // The largest changes of a velocity between two bodies, in metres per second, or 0 if all count as
    // solved.
    struct Changes {
        float any = 0;
        // Where joints or wheels connect one of the bodies with others.
        float ofConnected = 0;
    };
    // May leave out contacts whose bodies have not changed since.
    Changes Solve(SolverPass pass, bool onlyChanged = false);
    // Call this once the bodies have moved, before their velocities change again.
    void OnMoved();
    void FinishSmallStep();

    // Stores the impulses for reports and for the next step.
    void Finish();

 private:
    static constexpr int kMaxPoints = 4;

    struct Point {
        // The two directions of friction, and the first two elements for them.
        std::array<ImpulseLine, 2> tangents;
        Float4 tangentMasses = {}, tangentImpulses = {};
        // In the direction that yields most easily.
        float slidingMass;
        float friction;
        btManifoldPoint* source;
    };
    // A spring in the form that doesn't depend on the masses.
    struct Spring {
        // The speed for each metre of overlap.
        float pushRate;
        // As a fraction of the inverse mass.
        float softness;
        // The share of the impulse that is left by the softness.
        float rigidity;
    };
    // The points between two bodies.
    struct Patch {
        BodyPair bodies;
        size_t count;
        Spring spring;
        // In metres per second; see GetEntrySpeed.
        float entrySpeed = 0;
        // The body that takes the other one round with it, so fast that the contact has to turn too.
        const SolverBody* drum = nullptr;
        // Set if one of the bodies is light and carries others; see ConstraintGroup::IsLight.
        ConstraintGroup* group = nullptr;
        // The count of changes when the contacts were last solved.
        int lastVisit = 0;
        // These have an element for each point. Missing points have no mass, and change nothing.
        // In metres, negative where the bodies overlap by more than is allowed.
        Float4 gaps = {};
        Float4 bounciness = {};
        // The speed after an impact in this small step, or 0.
        Float4 reboundSpeeds = {};
        // By how much the way to the surface and back makes the point slower in that small step.
        Float4 turningSpeeds = {};
        // What an impact elsewhere drives against a bouncy point, faster than this, bounces in the next small
        // step.
        Float4 slowestLaterImpacts = {};
        // Along the normals, with the bodies that the joints hold.
        Float4 inverseMasses = {}, masses = {};
        Float4 impulses = {}, totalImpulses = {};
        // How the normal impulse of one point changes the normal velocities of the others.
        std::array<Float4, kMaxPoints> couplings = {};
        std::array<ImpulseLine, kMaxPoints> normals = {};
        std::array<Point, kMaxPoints> points = {};
    };

    void UpdateAllowedDepth(btManifoldPoint& point, const BodyPair& bodies) const;
    Spring MakeSpring(const BodyPair& bodies, float allowedDepth) const;
    static void UpdateMasses(Patch& patch);
    static void UpdateResponses(Patch& patch);
    bool MayMeetTurned(const Patch& patch) const;
    void TurnWithDrum(Patch& patch, float time) const;
    // The wanted normal velocities.
    Float4 GetTargets(const Patch& patch, SolverPass pass, Float4 velocities) const;
    Float4 GetSoftnesses(const Patch& patch, SolverPass pass) const;
    static Float4 GetNormalVelocities(const Patch& patch, const PairMotion& motion);
    // These return the largest change of a velocity.
    float SolvePatch(Patch& patch, SolverPass pass) const;
    float SolveNormals(Patch& patch, PairMotion& motion, SolverPass pass) const;
    float SolveHeld(Patch& patch, SolverPass pass) const;
    static void SolveFriction(Point& point, float normalImpulse, PairMotion& motion);

    Settings m_Settings{};
    std::vector<Patch> m_Patches;
    // Counts the noticeable changes of velocities.
    int m_Changes = 0;
};

}  // namespace PhysicsKit
