#include "Runtime/Animation/AnimationEvent.h"

#include "Runtime/Animation/Animation.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Mono/ScriptMessages.h"
#include "Runtime/Mono/ScriptValues.h"

void InvokeAnimationEvent(AnimationEvent event, AnimationState& state, Animation& animation) {
    GameObject* gameObject = animation.GetGameObject();
    MonoObject* scriptEvent = CreateScriptObjectOfClass("AnimationEvent", "OrvelEngine");
    if (!gameObject || !scriptEvent) return;
    event.stateSender = &state;
    GetFirstScriptField<AnimationEvent*>(scriptEvent) = &event;
    SendScriptMessageToGameObject(*gameObject, event.functionName, scriptEvent);
    // A script may keep the managed object after the call.
    GetFirstScriptField<AnimationEvent*>(scriptEvent) = nullptr;
}
