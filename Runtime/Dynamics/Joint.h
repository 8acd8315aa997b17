#pragma once

#include <limits>
#include <memory>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Serialize/TransferMetaFlags.h"

class Transform;

namespace Orvel {

// Ties the rigid body of its game object to another one, or to its place in the world. Anchor and axis are in
// the space of the joint's own transform, where everything is when the joint is made.
class Joint : public Component {
    ENGINE_ABSTRACT_CLASS(Joint, Component, 57)

    using Component::Component;
    ~Joint() override;
    void Withdraw() override;

    void OnDataReady(DataReadyMode mode) override;
    void ApplyDefaults() override;
    void OnGameObjectActivated() override { CreateKitJoint(); }
    void OnGameObjectDeactivated(int32_t) override { ReleaseKitJoint(); }

    Rigidbody* GetConnectedBody() const;
    void SetConnectedBody(Rigidbody* body);
    const Vector3f& GetAnchor() const { return m_Anchor; }
    void SetAnchor(const Vector3f& anchor);
    const Vector3f& GetAxis() const { return m_Axis; }
    void SetAxis(const Vector3f& axis);
    // Newtons and newton metres that tear the joint apart; infinite for one that holds everything.
    float GetBreakForce() const { return m_BreakForce; }
    void SetBreakForce(float force);
    float GetBreakTorque() const { return m_BreakTorque; }
    void SetBreakTorque(float torque);

 protected:
    struct WorldFrame {
        Vector3f anchor;
        Vector3f axis;
        Vector3f normal;
    };
    enum FrameParts { kAxes = 1, kAnchors = 2 };

    virtual PhysicsKit::JointDescription Describe() const = 0;
    virtual WorldFrame CalculateWorldFrame() const;
    // Which of the two ends sees the other one move; see PhysicsKit::Joint.
    virtual bool IsOwnEndFirst() const { return true; }

    virtual void CreateKitJoint();
    void ReleaseKitJoint() { m_KitJoint.reset(); }
    // After changes: nothing without a kit joint.
    void UpdateSettings();
    void UpdateFrames(int32_t parts);
    PhysicsKit::Joint* GetKitJoint() const { return m_KitJoint.get(); }
    Transform& GetTransform() const;
    Vector3f GetUsableAxis() const;

    // The fields that all joints store before their own, and after them.
    template <class Context>
    void TransferConnection(Context& transfer) {
        Component::Transfer(transfer);
        transfer.Transfer(m_ConnectedBody, "m_ConnectedBody", kMetaSetting);
    }
    template <class Context>
    void TransferAnchorAndAxis(Context& transfer) {
        transfer.Transfer(m_Anchor, "m_Anchor", kMetaSetting);
        transfer.Transfer(m_Axis, "m_Axis", kMetaSetting);
    }
    template <class Context>
    void TransferBreakLimits(Context& transfer) {
        transfer.Transfer(m_BreakForce, "m_BreakForce");
        transfer.Transfer(m_BreakTorque, "m_BreakTorque");
    }

    PPtr<Rigidbody> m_ConnectedBody;
    Vector3f m_Anchor;
    Vector3f m_Axis = Vector3f::xAxis;

 private:
    PhysicsKit::JointDescription DescribeWithBreakLimits() const;
    // Of the own body, and of the connected one or the world.
    void GetLocalFrames(const Transform* connected, PhysicsKit::Pose& own, PhysicsKit::Pose& other) const;

    float m_BreakForce = std::numeric_limits<float>::infinity();
    float m_BreakTorque = std::numeric_limits<float>::infinity();
    std::unique_ptr<PhysicsKit::Joint> m_KitJoint;
};

}  // namespace Orvel
