#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "Runtime/Dynamics/Kit/Pose.h"
#include "Runtime/Dynamics/Kit/Shape.h"
#include "Runtime/Utilities/IntrusiveList.h"

class Rigidbody;
class btCollisionObject;
class btCompoundShape;

namespace PhysicsKit {

class Scene;

// What the engine wants to hear of an actor's contacts. A pair reports what either side asks for.
enum ContactEvent : uint32_t {
    kNoContactEvents = 0,
    kContactStarted = 2,
    kContactEnded = 4,
    kContactPersists = 8,
};

// Shapes that move as one. An actor by itself is fixed: only the engine puts it elsewhere.
class Actor {
 public:
    explicit Actor(const Pose& pose);
    virtual ~Actor();
    Actor(const Actor&) = delete;
    Actor& operator=(const Actor&) = delete;

    // An actor outside of a scene keeps all that it is, and takes part in nothing.
    virtual void EnterScene(Scene& scene);
    virtual void LeaveScene();
    Scene* GetScene() const { return m_Scene; }

    // Null, after a report, when the description is none of a real shape.
    Shape* AddShape(const ShapeDescription& description);
    void RemoveShape(Shape& shape);
    const std::vector<std::unique_ptr<Shape>>& GetShapes() const { return m_Shapes; }

    virtual Pose GetPose() const;
    virtual void SetPose(const Pose& pose);

    void SetContactEvents(uint32_t events) { m_ContactEvents = events; }
    uint32_t GetContactEvents() const { return m_ContactEvents; }
    bool GetDetectsCollisions() const { return m_DetectsCollisions; }
    void SetDetectsCollisions(bool detectsCollisions);

    // Null for all but bodies.
    virtual Rigidbody* GetRigidbody() const { return nullptr; }
    // In the middle of the actor's mass, at the beginning of the last step.
    virtual Vector3f GetVelocityBeforeStep() const { return {}; }
    virtual bool IsAwake() const { return false; }
    bool IsDynamic() const { return GetMotion() == kDynamic; }

    uint32_t GetNumber() const { return m_Number; }

 protected:
    friend class Scene;
    friend class Shape;

    Actor(std::unique_ptr<btCollisionObject> object, const Pose& frame);

    enum Motion { kFixed, kKinematic, kDynamic };
    virtual Motion GetMotion() const { return kFixed; }
    // Bullet must not see the shapes, the frame or the motion type of an actor change, so the actor leaves
    // Bullet's world first. One that can move stays out until the next step or query: any number of changes
    // cost one rebuild.
    void ChangeOutsideOfWorld(const std::function<void()>& change);
    virtual void EnterWorld();
    // Called before a shape is changed or removed.
    virtual void OnShapeChanging(const Shape&) {}
    // Those that last would go on pushing.
    void DropContacts();
    // Triggers follow the rest of the actor.
    void PlaceTriggers();

    btCollisionObject& GetObject() const { return *m_Object; }
    // The place of Bullet's object within the actor: its centre of mass and principal axes.
    const Pose& GetFrame() const { return m_Frame; }
    void SetFrame(const Pose& frame);

 private:
    bool IsInWorld() const;
    void RequestEnterWorld();
    void LeaveWorld();
    void ChangeShape(const Shape& shape, const std::function<void()>& change);
    void UpdateCollisionShape();

    Scene* m_Scene = nullptr;
    IntrusiveListNode<Actor> m_SceneNode{this};
    // Linked while the actor waits to enter Bullet's world.
    IntrusiveListNode<Actor> m_PendingNode{this};
    const uint32_t m_Number;
    uint32_t m_ContactEvents = kNoContactEvents;
    bool m_DetectsCollisions = true;
    Pose m_Frame;
    // Holds all solid shapes.
    std::unique_ptr<btCollisionObject> m_Object;
    std::unique_ptr<btCompoundShape> m_Compound;
    std::vector<std::unique_ptr<Shape>> m_Shapes;
};

}  // namespace PhysicsKit
