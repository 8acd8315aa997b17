#pragma once

#include <memory>

#include "Runtime/Dynamics/Kit/Solver/JointConstraint.h"

namespace Orvel {
class Joint;
}

namespace PhysicsKit {

class Body;
class ConstraintLink;
class Scene;

// One end of a joint: a body and a frame on it, or a frame in the world.
struct JointEnd {
    Body* body = nullptr;
    Pose frame;
};

// Connects two bodies, or one body to the world. The joint is suspended while one of its bodies is out of the
// scene, and broken for good when one is destroyed.
class Joint {
 public:
    // The description's distance spring must be valid.
    Joint(Orvel::Joint* component, const JointEnd& first, const JointEnd& second,
          const JointDescription& description);
    ~Joint();
    Joint(const Joint&) = delete;
    Joint& operator=(const Joint&) = delete;

    Orvel::Joint* GetComponent() const { return m_Component; }
    const JointEnd& GetEnd(int index) const { return m_Ends[index]; }
    // The body at the other end, or null for the world.
    Body* GetOther(const Body& body) const { return m_Ends[m_Ends[0].body == &body ? 1 : 0].body; }
    void SetFrames(const Pose& first, const Pose& second);
    // An invalid stiffness, damping or range of the distance spring is refused, and its previous value stays.
    void SetDescription(JointDescription description);

    // About the x axis of the first end, from -pi to pi.
    float GetTwist() const;
    float GetTwistVelocity() const;

    void Break();
    bool IsBroken() const { return m_IsBroken; }

    // For the scene.
    void PrepareStep();
    bool IsOverloaded() const;
    // In the last step, in newtons.
    float GetForce() const { return m_Constraint.GetForce(); }

    // For the bodies.
    void OnBodyChanged();
    void OnBodyLeaves() { LeaveScene(); }
    void OnBodyDestroyed(const Body& body);

 private:
    void EnterScene();
    void LeaveScene();
    void WakeBodies();
    bool IsDriven() const;
    Pose GetWorldFrame(int end) const;

    Orvel::Joint* m_Component;
    JointEnd m_Ends[2];
    JointConstraint m_Constraint;
    bool m_IsBroken = false;
    // Both are null unless all bodies are in the scene.
    Scene* m_Scene = nullptr;
    std::unique_ptr<ConstraintLink> m_Link;
};

}  // namespace PhysicsKit
