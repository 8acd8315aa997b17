#pragma once

#include <cstdint>
#include <limits>
#include <memory>

#include "Runtime/Dynamics/Kit/Pose.h"

class btGeneric6DofSpring2Constraint;
struct btJointFeedback;
namespace Orvel {
class Joint;
}

namespace PhysicsKit {

class Body;

enum Freedom : int32_t { kLocked = 0, kLimited = 1, kFree = 2 };

// One of the six ways to move against each other: along an axis, in metres and newtons, or about it, in
// radians and newton metres.
struct JointAxis {
    int32_t freedom = kFree;
    float low = 0;
    float high = 0;
    float lowBounce = 0;
    float highBounce = 0;
    // 0 for limits that don't give way.
    float limitSpring = 0;
    float limitDamper = 0;

    // A spring pulls to the target position, a motor keeps the target velocity.
    bool hasSpring = false;
    float spring = 0;
    float damper = 0;
    float targetPosition = 0;
    bool hasMotor = false;
    float targetVelocity = 0;
    // A free motor does not hold back what is faster.
    bool isMotorFree = false;
    // Of the spring and of the motor.
    float maximumForce = std::numeric_limits<float>::infinity();
    float maximumMotorForce = std::numeric_limits<float>::infinity();
};

struct JointSettings {
    JointAxis linear[3];
    JointAxis angular[3];
    // Nearer and further than this a spring pulls the ends back; it has to have a strength.
    float minimumDistance = 0;
    float maximumDistance = 0;
    float distanceSpring = 0;
    float distanceDamper = 0;
    // Ends that have come further apart than this are put together by force.
    float projectionDistance = std::numeric_limits<float>::infinity();
    float projectionAngle = std::numeric_limits<float>::infinity();
    // More than this ends the joint.
    float breakForce = std::numeric_limits<float>::infinity();
    float breakTorque = std::numeric_limits<float>::infinity();
};

// One end of a joint: a body and a frame on it, or a frame in the world.
struct JointEnd {
    Body* body = nullptr;
    Pose frame;
};

// Ties two bodies together, or one to the world. Positions, angles and velocities are those of the second end
// as the first one sees it. While one of its bodies is out of the scene, the joint waits; when one is gone
// for good, it does nothing any more.
class Joint {
 public:
    Joint(Orvel::Joint* component, const JointEnd& first, const JointEnd& second,
          const JointSettings& settings);
    ~Joint();
    Joint(const Joint&) = delete;
    Joint& operator=(const Joint&) = delete;

    Orvel::Joint* GetComponent() const { return m_Component; }
    const JointEnd& GetEnd(int index) const { return m_Ends[index]; }
    void SetFrames(const Pose& first, const Pose& second);
    const JointSettings& GetSettings() const { return m_Settings; }
    void SetSettings(const JointSettings& settings);

    // About the x axis of the first end, from -pi to pi.
    float GetTwist() const;
    float GetTwistVelocity() const;

    // Around each step. Whether the joint has broken, and by which impulse.
    void PrepareStep(float deltaTime);
    bool FinishStep(float deltaTime, float& breakingImpulse);

    void Break();

    // For the bodies.
    void OnBodyChanged();
    void OnBodyLeaves() { RemoveConstraint(); }
    void OnBodyDestroyed(const Body& body);

 private:
    void CreateConstraint();
    void RemoveConstraint();
    void ApplyAxis(int index, const JointAxis& axis);
    void UpdateAxis(int index, const JointAxis& axis);
    void PullTogether(float deltaTime);
    void Project();
    Pose GetWorldFrame(int end) const;

    Orvel::Joint* m_Component;
    JointEnd m_Ends[2];
    JointSettings m_Settings;
    bool m_IsDead = false;
    // While both bodies are in the scene.
    std::unique_ptr<btGeneric6DofSpring2Constraint> m_Constraint;
    std::unique_ptr<btJointFeedback> m_Feedback;
    float m_DistanceImpulse = 0;
};

}  // namespace PhysicsKit
