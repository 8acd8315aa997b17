#include "Runtime/Network/StateSerializer.h"

#include <algorithm>

#include "Runtime/Animation/Animation.h"
#include "Runtime/Animation/AnimationState.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Math/FiniteValues.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/RemoteMethod.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Network/BitstreamPacker.h"
#include "Runtime/Network/NetworkMessageInfo.h"

static constexpr float kVectorDelta = 1e-5f;
static constexpr float kRotationDelta = 1e-4f;

static bool MayApply(const BitstreamPacker& packer) {
    return packer.IsReading() && packer.IsOk();
}

// Lets a body do what another player's does.
static void FollowOwner(Rigidbody& rigidbody, const PhysicsKit::Pose& pose, const Vector3f& velocity,
                        const Vector3f& angularVelocity) {
    const float speed = std::max(Magnitude(velocity), Magnitude(angularVelocity));
    constexpr float kRestSpeed = 1e-3f, kTremblingSpeed = 5e-3f;  // in metres and radians per second
    const bool isAtRest = speed < kRestSpeed;
    constexpr float kSameDistance = 1e-3f;      // in metres
    constexpr float kSameRotation = 1 - 1e-6f;  // the dot product of two that differ by 0.16 degrees
    const bool isInPlace = Magnitude(pose.position - rigidbody.GetPosition()) < kSameDistance &&
                           std::abs(Dot(pose.rotation, rigidbody.GetRotation())) > kSameRotation;
    PhysicsKit::Body& body = rigidbody.GetBody();
    // A body that is placed wakes what is near. Crates of several players that lie on each other would make
    // each other tremble for ever.
    if (isInPlace && isAtRest && (body.IsPinned() || body.IsSleeping())) return body.Pin();
    if (isInPlace && !isAtRest && speed < kTremblingSpeed) return;
    // The owner has sent this before he learned what happened here.
    if (isAtRest && body.HasJustLeft(pose)) return;
    rigidbody.SetPosition(pose.position);
    rigidbody.SetRotation(pose.rotation);
    body.SetVelocity(velocity);
    body.SetAngularVelocity(angularVelocity);
    if (!isAtRest) body.GetPin().OnOwnerMoved();
    // No step moves the transform while the body sleeps, or while this player has paused the game.
    if (!isAtRest && GetTimeManager().GetTimeScale() > 0) return;
    rigidbody.WriteBackPose();
    // What another player has at rest is not reported again before it moves, and would fall here meanwhile.
    if (isAtRest) body.Pin();
}

static void SerializeState(Rigidbody& rigidbody, BitstreamPacker& packer) {
    PhysicsKit::Pose pose{rigidbody.GetPosition(), rigidbody.GetRotation()};
    Vector3f velocity = rigidbody.GetBody().GetVelocity();
    Vector3f angularVelocity = rigidbody.GetBody().GetAngularVelocity();
    packer.Serialize(pose.position, kVectorDelta);
    packer.Serialize(pose.rotation, kRotationDelta);
    packer.Serialize(velocity, kVectorDelta);
    packer.Serialize(angularVelocity, kVectorDelta);
    if (!MayApply(packer) || !IsFinite(pose) || !IsFinite(velocity) || !IsFinite(angularVelocity)) return;
    // Elements that have changed too little are not sent, so the quaternion's length may differ from 1.
    pose.rotation = QuaternionNormalize(pose.rotation);
    FollowOwner(rigidbody, pose, velocity, angularVelocity);
}

static void SerializeState(Transform& transform, BitstreamPacker& packer) {
    Vector3f position = transform.GetLocalPosition();
    Quaternionf rotation = transform.GetLocalRotation();
    Vector3f scale = transform.GetLocalScale();
    packer.Serialize(position, kVectorDelta);
    packer.Serialize(rotation, kRotationDelta);
    packer.Serialize(scale, kVectorDelta);
    if (MayApply(packer) && IsFinite(position) && IsFinite(rotation) && IsFinite(scale))
        transform.SetLocalTRS(position, rotation, scale);
}

// Queued animations play on copies of their states, which the other peers do not have. What a copy plays is
// sent as its original's.
static const AnimationState& FindPlaying(const Animation& animation, const AnimationState& state) {
    const AnimationState* playing = &state;
    for (const AnimationState* copy : animation.GetStates()) {
        if (!copy->IsQueuedCopy() || !copy->IsEnabled() || copy->GetClip() != state.GetClip()) continue;
        if (!playing->IsEnabled() || playing->GetWeight() < copy->GetWeight()) playing = copy;
    }
    return *playing;
}

static void SerializeState(Animation& animation, BitstreamPacker& packer) {
    animation.CreateStatesFromClips();
    std::vector<PlaybackReport> reports;
    for (AnimationState* state : animation.GetStates()) {
        if (state->IsQueuedCopy()) continue;
        const AnimationState& playing = FindPlaying(animation, *state);
        PlaybackReport report = {state, playing.IsEnabled(), playing.GetWeight(),
                                 static_cast<float>(playing.GetReportedTime())};
        packer.Serialize(report.isEnabled);
        packer.Serialize(report.weight, kReportPrecision);
        packer.Serialize(report.time, kReportPrecision);
        if (IsFinite(report.weight) && IsFinite(report.time)) reports.push_back(report);
    }
    if (MayApply(packer)) animation.Follow(reports);
}

// The managed BitStream is valid only during the call.
static void SerializeState(MonoBehaviour& script, BitstreamPacker& packer, NetworkMessageInfo info) {
    MonoMethod* serialize = script.GetCallback(kScriptOnSerializeNetworkView);
    if (!script.IsGameObjectActive() || !script.GetInstance() || !serialize) return;
    MonoObject* stream = CreateScriptObjectOfClass("BitStream", "OrvelEngine");
    GetFirstScriptField<BitstreamPacker*>(stream) = &packer;
    void* arguments[] = {stream, &info};
    if (!RemoteMethod(serialize).Invoke(script, arguments)) packer.KeepRest();
    GetFirstScriptField<BitstreamPacker*>(stream) = nullptr;
}

bool HasNetworkState(const Component& component) {
    for (const ClassID classID :
         {Rigidbody::kClassID, Transform::kClassID, Animation::kClassID, MonoBehaviour::kClassID})
        if (IsObjectOfClassOrSubclass(component, classID)) return true;
    return false;
}

bool SerializeNetworkState(Component& component, BitstreamPacker& packer, const NetworkMessageInfo& info) {
    if (Rigidbody* body = ObjectCast<Rigidbody>(&component)) {
        SerializeState(*body, packer);
    } else if (Transform* transform = ObjectCast<Transform>(&component)) {
        SerializeState(*transform, packer);
    } else if (Animation* animation = ObjectCast<Animation>(&component)) {
        SerializeState(*animation, packer);
    } else if (MonoBehaviour* script = ObjectCast<MonoBehaviour>(&component)) {
        SerializeState(*script, packer, info);
        return true;
    }
    return packer.IsOk();
}
