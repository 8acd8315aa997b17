#pragma once

#include <limits>
#include <memory>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Serialize/TransferMetaFlags.h"

class Transform;

namespace Orvel {

// Connects the rigid body of its game object to another one, or to the world. The anchor and the axis are in
// the local space of the joint's transform; the poses of the bodies when the joint is created are its rest
// pose.
class Joint : public Component {
    ENGINE_ABSTRACT_CLASS(Joint, Component, 57)

    using Component::Component;
    ~Joint() override;
    void Withdraw() override;

    void OnDataReady(DataReadyMode mode) override;
    void ApplyDefaults() override;
    void OnGameObjectActivated() override;
    void OnGameObjectDeactivated(DeactivationMode mode) override;
    // Joints whose connected body was inactive are attached to the world until it is active.
    static void ConnectWaitingJoints(const Rigidbody& activated);

    const PPtr<Rigidbody>& GetConnectedBody() const { return m_ConnectedBody; }
    void SetConnectedBody(Rigidbody* body);
    const Vector3f& GetAnchor() const { return m_Anchor; }
    void SetAnchor(const Vector3f& anchor) { Set(m_Anchor, anchor, kAnchors); }
    const Vector3f& GetAxis() const { return m_Axis; }
    void SetAxis(const Vector3f& axis) { Set(m_Axis, axis, kAxes); }
    // In newtons and newton metres; infinite for an unbreakable joint.
    float GetBreakForce() const { return m_BreakForce; }
    void SetBreakForce(float force) { Set(m_BreakForce, force); }
    float GetBreakTorque() const { return m_BreakTorque; }
    void SetBreakTorque(float torque) { Set(m_BreakTorque, torque); }

 protected:
    struct WorldFrame {
        Vector3f anchor;
        // These two need not be unit vectors, nor at right angles.
        Vector3f axis;
        Vector3f normal;
    };
    enum FramePart { kAxes, kAnchors };

    virtual PhysicsKit::JointDescription Describe() const = 0;
    virtual WorldFrame CalculateWorldFrame() const;
    // Positions, angles and targets are those of the second end in the frame of the first.
    virtual bool IsOwnEndFirst() const { return true; }

    virtual void CreateKitJoint();
    void ReleaseKitJoint();
    // Both do nothing without a kit joint.
    void UpdateSettings();
    void UpdateFrames(FramePart part);
    template <class T>
    void Set(T& setting, const T& value) {
        setting = value;
        UpdateSettings();
        MarkChanged();
    }
    void Set(Vector3f& setting, const Vector3f& value, FramePart part) {
        setting = value;
        UpdateFrames(part);
        MarkChanged();
    }
    PhysicsKit::Joint* GetKitJoint() const { return m_KitJoint.get(); }
    Transform& GetTransform() const;
    Vector3f GetUsableAxis() const;

    // The fields that joints store before and after their own.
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
    // The frame of the joint relative to its own body, and to the connected body or the world.
    void GetLocalFrames(const Transform* connected, PhysicsKit::Pose& own, PhysicsKit::Pose& other) const;

    float m_BreakForce = std::numeric_limits<float>::infinity();
    float m_BreakTorque = std::numeric_limits<float>::infinity();
    std::unique_ptr<PhysicsKit::Joint> m_KitJoint;
    IntrusiveListNode<Joint> m_WaitingNode{this};
};

}  // namespace Orvel
