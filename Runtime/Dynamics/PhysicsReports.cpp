#include "Runtime/Dynamics/PhysicsReports.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/Dynamics/Collider.h"
#include "Runtime/Dynamics/Collision.h"
#include "Runtime/Dynamics/Joint.h"
#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Dynamics/Kit/Contacts/TouchReports.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/Rigidbody.h"

using PhysicsKit::TriggerEvent;

static const MessageTypeTag kColliderTag = GetMessageTypeTag<Collider*>();
static const MessageTypeTag kCollisionTag = GetMessageTypeTag<Collision*>();
static const MessageIdentifier kOnTriggerEnter("OnTriggerEnter", kScriptMessage, kColliderTag);
static const MessageIdentifier kOnTriggerExit("OnTriggerExit", kScriptMessage, kColliderTag);
static const MessageIdentifier kOnTriggerStay("OnTriggerStay", kScriptMessage, kColliderTag);
static const MessageIdentifier kOnCollisionEnter("OnCollisionEnter", kScriptMessage, kCollisionTag);
static const MessageIdentifier kOnCollisionExit("OnCollisionExit", kScriptMessage, kCollisionTag);
static const MessageIdentifier kOnCollisionStay("OnCollisionStay", kScriptMessage, kCollisionTag);

static const MessageIdentifier kOnJointBreak("OnJointBreak", kScriptMessage, GetMessageTypeTag<float>());

namespace {

struct BrokenJoint {
    PPtr<Orvel::Joint> joint;
    float impulse;
};

struct TriggerTouch {
    TriggerEvent event;
    PPtr<Collider> trigger;
    PPtr<Collider> other;
};

}  // namespace

// The rigid body's game object receives the messages of all its colliders.
static Component* GetReceiver(const PPtr<Rigidbody>& rigidbody, const PPtr<Collider>& collider) {
    if (Rigidbody* body = rigidbody) return body;
    return collider;
}

// Whether the collider belongs to the rigid body of another game object.
static bool IsPartOfBody(const PPtr<Collider>& collider) {
    const Rigidbody* body = collider ? collider->GetRigidbody() : nullptr;
    return body && body->GetGameObject() != collider->GetGameObject();
}

static void DispatchTrigger(const TriggerTouch& touch) {
    const MessageIdentifier& message = touch.event == TriggerEvent::kEntered ? kOnTriggerEnter
                                       : touch.event == TriggerEvent::kLeft  ? kOnTriggerExit
                                                                             : kOnTriggerStay;
    enum Receiver { kItself, kItsBody };
    const auto notify = [&](const PPtr<Collider>& collider, Receiver receiver, const PPtr<Collider>& met) {
        // Scripts may have destroyed either collider since the last message.
        if (!collider || !met) return;
        Component* component =
            receiver == kItsBody ? GetReceiver(collider->GetRigidbody(), collider) : collider.Resolve();
        component->DispatchMessageToGameObject(message, met.Resolve());
    };
    notify(touch.trigger, kItself, touch.other);
    notify(touch.other, kItsBody, touch.trigger);
    // Which of two triggers is the other one depends on their age, so both are notified in both ways.
    if (!touch.other || !touch.other->GetIsTrigger()) return;
    if (IsPartOfBody(touch.other)) notify(touch.other, kItself, touch.trigger);
    if (IsPartOfBody(touch.trigger)) notify(touch.trigger, kItsBody, touch.other);
}

static void DispatchCollision(Collision& collision) {
    const MessageIdentifier& message = collision.event == PhysicsKit::kContactStarted ? kOnCollisionEnter
                                       : collision.event == PhysicsKit::kContactEnded ? kOnCollisionExit
                                                                                      : kOnCollisionStay;
    for (const int32_t side : {0, 1}) {
        collision.receiver = side;
        Component* receiver = GetReceiver(collision.rigidbodies[side], collision.colliders[side]);
        if (receiver) receiver->DispatchMessageToGameObject(message, &collision);
    }
}

// The joint is destroyed after the message.
static void DispatchJointBreak(const BrokenJoint& broken) {
    Orvel::Joint* joint = broken.joint;
    if (joint && joint->IsGameObjectActive())
        joint->GetGameObject()->DispatchMessage(kOnJointBreak, broken.impulse);
    DestroyObjectNow(joint);
}

static Collision ConvertReport(const PhysicsKit::ContactReport& report) {
    Collision collision;
    collision.event = report.event;
    for (const int side : {0, 1}) {
        collision.rigidbodies[side] = report.actors[side]->GetRigidbody();
        // For a body of many colliders this is only the first; the contacts tell which of them touched.
        // A body also stops touching by losing its last collider.
        const auto& shapes = report.actors[side]->GetShapes();
        if (!shapes.empty()) collision.colliders[side] = shapes.front()->GetCollider();
    }
    collision.relativeVelocity =
        report.actors[0]->GetVelocityBeforeStep() - report.actors[1]->GetVelocityBeforeStep();
    for (const PhysicsKit::ContactPoint& point : report.points) {
        collision.contacts.push_back(
            {{point.shapes[0]->GetCollider(), point.shapes[1]->GetCollider()}, point.point, point.normal});
    }
    return collision;
}

void DispatchPhysicsReports(const PhysicsKit::Scene& scene) {
    // Everything is copied first, because scripts may change the scene.
    std::vector<TriggerTouch> triggers;
    for (const PhysicsKit::TriggerReport& report : scene.GetReports().GetTriggerReports())
        triggers.push_back({report.event, report.trigger->GetCollider(), report.other->GetCollider()});
    std::vector<Collision> collisions;
    for (const PhysicsKit::ContactReport& report : scene.GetReports().GetContactReports())
        collisions.push_back(ConvertReport(report));
    std::vector<BrokenJoint> joints;
    for (const PhysicsKit::JointBreak& broken : scene.GetBrokenJoints())
        joints.push_back({broken.component, broken.impulse});

    for (const TriggerTouch& touch : triggers) DispatchTrigger(touch);
    for (Collision& collision : collisions) DispatchCollision(collision);
    for (const BrokenJoint& joint : joints) DispatchJointBreak(joint);
}
