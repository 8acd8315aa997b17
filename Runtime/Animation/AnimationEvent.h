#pragma once

#include <cstdint>
#include <string>

class Animation;
class AnimationState;

// Calls a function of the animated object's scripts at a time of the clip.
struct AnimationEvent {
    static constexpr const char* kTypeName = "AnimationEvent";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(time, "time");
        transfer.Transfer(functionName, "functionName");
        transfer.Transfer(data, "data");
        transfer.Transfer(messageOptions, "messageOptions");
    }

    float time = 0;  // in seconds from the clip's start
    std::string functionName;
    std::string data;
    int32_t messageOptions = 0;  // stored for scripts, without effect
    // Set only while the event is being sent.
    AnimationState* stateSender = nullptr;
};

// Takes the event by value, because its receiver may change or destroy the clip.
void InvokeAnimationEvent(AnimationEvent event, AnimationState& state, Animation& animation);
