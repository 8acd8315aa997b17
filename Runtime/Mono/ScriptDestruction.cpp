#include "Runtime/Mono/ScriptDestruction.h"

#include <string>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/LoadBatch.h"
#include "Runtime/Mono/AddComponent.h"
#include "Runtime/Utilities/Report.h"

static void DestroyNow(Object* object) {
    Component* component = ObjectCast<Component>(object);
    if (!component) {
        DestroyObjectNow(object);
        return;
    }
    std::string refusal;
    if (!RemoveComponentFromGameObject(*component, refusal))
        ReportWarning("Can't remove component.\n" + refusal, component);
}

void ScriptDestroyObject(Object* object, float delay) {
    if (!object) return;
    DelayedCallMode mode = delay < 0
                               ? kDelayedCallFrameEnd
                               : kDelayedCallFixedStep | kDelayedCallUpdate | kDelayedCallBeforeLevelLoad;
    // An asset that scripts destroy while their level ends must not be missing in the next one.
    if (!ObjectCast<GameObject>(object) && !ObjectCast<Component>(object)) mode = mode | kDelayedCallSceneEnd;
    GetDelayedCallManager().ScheduleCall(*object, mode, delay, [](Object& target) { DestroyNow(&target); });
}

void ScriptDestroyObjectImmediate(Object* object) {
    if (!object) return;
    if (IsImmediateDestructionDisallowed()) {
        ReportError(
            "Destroying object immediately is not permitted during physics trigger and contact callbacks. "
            "You must use Destroy instead.");
        return;
    }
    if (LoadBatch::IsReading()) {
        ReportError("A script's constructor can't destroy " + object->GetName() +
                    " immediately while objects are being loaded. Do it in Awake, or use Destroy.");
        return;
    }
    DestroyNow(object);
}
