#include "Runtime/Mono/ScriptBoxing.h"

#include "Runtime/Mono/MonoHeaders.h"

MonoObject* BoxScriptInteger(int32_t value) {
    return mono_value_box(mono_domain_get(), mono_get_int32_class(), &value);
}

MonoObject* BoxScriptFloat(float value) {
    return mono_value_box(mono_domain_get(), mono_get_single_class(), &value);
}

MonoArray* CreateScriptObjectArray(size_t count) {
    return mono_array_new(mono_domain_get(), mono_get_object_class(), count);
}
