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
    int32_t messageOptions = 0;  // scripts may ask for them; here they change nothing
    // Set while scripts hear of the event.
    AnimationState* stateSender = nullptr;
};

// Takes a copy, since a script that hears of the event may change or destroy the clip, the animation and all
// else.
void InvokeAnimationEvent(AnimationEvent event, AnimationState& state, Animation& animation);
