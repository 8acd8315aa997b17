#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "Runtime/Dynamics/Kit/Pose.h"
#include "Runtime/Dynamics/Kit/Shape.h"
#include "Runtime/Utilities/EnumFlags.h"
#include "Runtime/Utilities/IntrusiveList.h"

class Rigidbody;
class btCollisionObject;
class btCompoundShape;

namespace PhysicsKit {

class CapsuleController;
class Scene;

// The contact events that an actor subscribes to. A pair reports the events of both sides.
enum ContactEvent : uint32_t {
    kNoContactEvents = 0,
    kContactStarted = 2,
    kContactEnded = 4,
    kContactPersists = 8,
};

// A set of shapes that move together. A plain actor is fixed: it moves only when the engine sets its pose.
class Actor {
 public:
    explicit Actor(const Pose& pose);
    virtual ~Actor();
    Actor(const Actor&) = delete;
    Actor& operator=(const Actor&) = delete;

    // An actor outside a scene keeps its state but does not collide or move.
    virtual void EnterScene(Scene& scene);
    virtual void LeaveScene();
    Scene* GetScene() const { return m_Scene; }

    // Reports an error and returns null for an invalid description.
    Shape* AddShape(const ShapeDescription& description);
    void RemoveShape(Shape& shape);
    const std::vector<std::unique_ptr<Shape>>& GetShapes() const { return m_Shapes; }

    virtual Pose GetPose() const;
    virtual void SetPose(const Pose& pose);

    // How far the engine has moved a point of the actor since the last step, when the point was where it is
    // given.
    Vector3f GetDisplacement(const Vector3f& point) const;
    // How far the engine has turned the actor since then.
    Quaternionf GetTurn() const;
    // Whether the engine has moved the actor since the last step.
    bool IsPlaced() const { return m_PlacedNode.IsLinked(); }

    void SetContactEvents(ContactEvent events) { m_ContactEvents = events; }
    ContactEvent GetContactEvents() const { return m_ContactEvents; }
    bool GetDetectsCollisions() const { return m_DetectsCollisions; }
    void SetDetectsCollisions(bool detectsCollisions);

    // Null unless the actor is a body.
    virtual Rigidbody* GetRigidbody() const { return nullptr; }
    // The velocity of the centre of mass at the start of the last step.
    virtual Vector3f GetVelocityBeforeStep() const { return {}; }
    virtual bool IsAwake() const { return false; }
    // Null unless the actor is a character.
    virtual const CapsuleController* AsCharacter() const { return nullptr; }
    // The next body or character above the actor in the engine's hierarchy, or null.
    const Actor* GetParent() const;
    // Whether the engine takes the actor along with its parent, whatever pushes it.
    bool FollowsParent() const { return m_FollowsParent; }
    void SetFollowsParent(bool followsParent) { m_FollowsParent = followsParent; }
    bool IsDynamic() const { return GetMotion() == kDynamic; }
    // Whether nothing moves the actor, not even a script since the last step.
    bool StandsStill() const { return GetMotion() == kFixed && !IsPlaced(); }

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
    // Discards the cached contacts, which would otherwise keep pushing.
    void DropContacts();
    // Moves the trigger objects to the actor's pose.
    void PlaceTriggers();

    // Whether no step has passed since the actor entered the scene. Scripts make things at the origin and
    // place them thereafter, which is no way that they have gone.
    bool IsNew() const;
    // Call this before each move that no force causes.
    void BeginDisplacement();
    // The same as IsPlaced, but false for what is back where the last step has left it.
    bool IsDisplaced() const { return IsPlaced() && !IsClose(GetPose(), m_PoseInLastStep); }
    // Leaves behind what the actor has touched before SetPose.
    void ForgetDisplacement() { m_PlacedNode.Unlink(); }

    btCollisionObject& GetObject() const { return *m_Object; }
    // The pose of Bullet's object relative to the actor: its centre of mass and principal axes.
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
    // Linked from the first move that no force causes until the end of the next step.
    IntrusiveListNode<Actor> m_PlacedNode{this};
    Pose m_PoseInLastStep;
    const uint32_t m_Number;
    uint32_t m_FirstStep = 0;
    ContactEvent m_ContactEvents = kNoContactEvents;
    bool m_DetectsCollisions = true;
    bool m_FollowsParent = true;
    Pose m_Frame;
    // Holds all solid shapes.
    std::unique_ptr<btCollisionObject> m_Object;
    std::unique_ptr<btCompoundShape> m_Compound;
    std::vector<std::unique_ptr<Shape>> m_Shapes;
};

}  // namespace PhysicsKit

template <>
constexpr bool kIsFlagEnum<PhysicsKit::ContactEvent> = true;
