#include "Runtime/Mono/ScriptMessages.h"

#include <string_view>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/Mono/ManagedWrapper.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

static ScriptCollisionConverter s_ConvertCollision = nullptr;

void SetScriptCollisionConverter(ScriptCollisionConverter converter) {
    s_ConvertCollision = converter;
}

static MonoClass* GetFirstParameterClass(MonoMethod* method) {
    void* iterator = nullptr;
    MonoType* type = mono_signature_get_params(mono_method_signature(method), &iterator);
    return type ? mono_class_from_mono_type(type) : nullptr;
}

static MonoObject* GetMessageObject(const MessageData& data) {
    const std::string_view type = data.type ? data.type : "";
    if (type == kManagedObjectTag) return data.Get<MonoObject*>();
    if (type == GetMessageTypeTag<Collision*>())
        return s_ConvertCollision ? s_ConvertCollision(*data.Get<const Collision*>()) : nullptr;
    return GetOrCreateManagedWrapper(data.Get<Object*>());
}

void CallMessageMethod(MonoBehaviour& behaviour, MonoMethod* method, const MessageData& data) {
    MonoClass* parameterClass = GetFirstParameterClass(method);
    if (!parameterClass) {
        behaviour.CallScriptMethod(method, nullptr);
        return;
    }
    if (mono_class_is_valuetype(parameterClass)) {
        uint64_t value = data.value;
        void* arguments[] = {&value};
        behaviour.CallScriptMethod(method, arguments);
        return;
    }
    MonoObject* object = GetMessageObject(data);
    if (object && !mono_object_isinst(object, parameterClass)) {
        ReportError(
            FormatString("%s couldn't be called because the expected parameter %s doesn't match %s.",
                         mono_method_get_name(method), mono_class_get_name(mono_object_get_class(object)),
                         mono_class_get_name(parameterClass)),
            &behaviour);
        return;
    }
    void* arguments[] = {object};
    behaviour.CallScriptMethod(method, arguments);
}

bool SendScriptMessageToGameObject(GameObject& gameObject, const std::string& methodName,
                                   MonoObject* argument) {
    bool wasReceived = false;
    gameObject.WalkComponents([&](Component& component, ClassID classID) {
        if (!IsDerivedFrom(classID, MonoBehaviour::kClassID)) return true;
        MonoBehaviour& behaviour = static_cast<MonoBehaviour&>(component);
        if (MonoMethod* method = behaviour.FindScriptMethod(methodName, argument)) {
            wasReceived = true;
            behaviour.CallScriptMethodWithArgument(method, argument);
        }
        return true;
    });
    return wasReceived;
}
