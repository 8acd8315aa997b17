#pragma once

#include "Runtime/Dynamics/Kit/Pose.h"

namespace PhysicsKit {

// Holds a body where another player has it at rest, perhaps by a brake, a spring or a hand that this player
// does not have. So a new pin is on trial for a while, in which the solver finds out how the body would move
// without it.
class BodyPin {
 public:
    // At the place of the last pin, a trial goes on, or its result still counts: late states of the owner pin
    // the body there again and again. With isFirm there is no trial.
    void Set(const Pose& place, bool isFirm);
    void Release() { m_IsSet = false; }

    bool IsSet() const { return m_IsSet; }
    bool IsOnTrial() const { return m_IsSet && m_Grip == Grip::kOnTrial; }
    bool IsLoose() const { return m_IsSet && m_Grip == Grip::kLoose; }
    bool IsFirm() const { return m_IsSet && m_Grip == Grip::kFirm; }

    // Called before each step.
    void PrepareStep(bool isAsleep, float deltaTime);
    // Holds the body against the velocities that a step would give it, in metres and radians per second.
    // Their sum ends a trial, or releases a loose pin. Returns whether the body stays.
    bool Resist(const Vector3f& velocity, const Vector3f& angularVelocity);
    // Takes how fast a push would make the body, and returns the sum of late, in metres per second.
    float AddPush(float change) { return m_Push += change; }

    // Called when the owner reports that he moves the body.
    void OnOwnerMoved() { m_IsOwnerAtRest = false; }
    // Whether the body was loosely pinned there, and its owner has not moved it since.
    bool WasLooseAt(const Pose& place) const;

 private:
    enum class Grip {
        kOnTrial,
        // The body would stay, as a ball on a table does. Whatever moves it sets it free.
        kLoose,
        // It would not, as a car on a slope. It is immovable until others strike it or push it away.
        kFirm,
    };

    bool m_IsSet = false;
    bool m_IsOwnerAtRest = false;
    Grip m_Grip = Grip::kOnTrial;
    Pose m_Place;
    // In seconds.
    float m_TrialTime = 0;
    // The sums of the velocities that the pin has resisted of late.
    Vector3f m_Drift, m_AngularDrift;
    float m_Push = 0;
};

}  // namespace PhysicsKit
