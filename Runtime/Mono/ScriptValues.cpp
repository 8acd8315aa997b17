#include "Runtime/Mono/ScriptValues.h"

#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Utilities/UTF.h"

static void AppendUTF8(std::string& text, uint32_t character) {
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    const int following = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    const uint32_t lead[] = {0, 0xC0, 0xE0, 0xF0};
    text += static_cast<char>(lead[following] | (character >> (6 * following)));
    for (int shift = 6 * (following - 1); shift >= 0; shift -= 6)
        text += static_cast<char>(0x80 | ((character >> shift) & 0x3F));
}

std::string ManagedStringToStdString(MonoString* text) {
    if (!text) return {};
    const mono_unichar2* units = mono_string_chars(text);
    const int length = mono_string_length(text);
    std::string result;
    result.reserve(static_cast<size_t>(length));
    for (int i = 0; i < length; ++i) {
        uint32_t character = units[i];
        const bool isHigh = (character & 0xFC00) == 0xD800;
        const bool isLow = (character & 0xFC00) == 0xDC00;
        if (isHigh && i + 1 < length && (units[i + 1] & 0xFC00) == 0xDC00) {
            character = 0x10000 + ((character - 0xD800) << 10) + (units[++i] - 0xDC00u);
        } else if (isHigh || isLow) {
            character = 0xFFFD;  // a lone surrogate has no UTF-8 form
        }
        AppendUTF8(result, character);
    }
    return result;
}

std::u16string_view GetScriptStringUnits(MonoString* text) {
    if (!text) return {};
    return {reinterpret_cast<const char16_t*>(mono_string_chars(text)),
            static_cast<size_t>(mono_string_length(text))};
}

MonoString* CreateScriptString(const char* text) {
    return CreateScriptStringFromStd(text ? text : "");
}

MonoString* CreateScriptStringFromStd(std::string_view text) {
    const std::u16string units = UTF8ToUTF16(text);
    return mono_string_new_utf16(mono_domain_get(), reinterpret_cast<const mono_unichar2*>(units.data()),
                                 static_cast<int32_t>(units.size()));
}

MonoArray* CreateScriptArray(size_t count, MonoClass* elementClass) {
    return mono_array_new(mono_domain_get(), elementClass, count);
}

size_t GetScriptArrayLength(MonoArray* array) {
    return mono_array_length(array);
}

void* GetScriptArrayData(MonoArray* array) {
    return mono_array_addr_with_size(array, 1, 0);
}

void SetScriptArrayElement(MonoArray* array, size_t index, MonoObject* element) {
    mono_gc_wbarrier_set_arrayref(array, mono_array_addr(array, void*, index), element);
}

void SetScriptReference(MonoObject*& place, MonoObject* object) {
    mono_gc_wbarrier_generic_store(&place, object);
}

MonoArray* CreateScriptArrayFromData(const void* data, size_t count, MonoClass* elementClass) {
    MonoArray* array = CreateScriptArray(count, elementClass);
    if (count == 0) return array;
    // Both forms apply the collector's write barrier.
    if (mono_class_is_valuetype(elementClass)) {
        mono_value_copy_array(array, 0, const_cast<void*>(data), static_cast<int>(count));
    } else {
        mono_gc_wbarrier_arrayref_copy(GetScriptArrayData(array), const_cast<void*>(data),
                                       static_cast<int>(count));
    }
    return array;
}

MonoObject* CreateScriptObjectOfClass(const char* className, const char* nameSpace) {
    MonoClass* scriptClass = FindScriptClass(nameSpace, className);
    return scriptClass ? mono_object_new(mono_domain_get(), scriptClass) : nullptr;
}

MonoClass* ScriptTypeObjectToClass(MonoReflectionType* type) {
    return type ? mono_class_from_mono_type(mono_reflection_type_get_type(type)) : nullptr;
}

MonoReflectionType* ScriptClassToTypeObject(MonoClass* scriptClass) {
    return mono_type_get_object(mono_domain_get(), mono_class_get_type(scriptClass));
}

bool ScriptObjectIsTrue(MonoObject* boxed) {
    return boxed && mono_object_get_class(boxed) == mono_get_boolean_class() &&
           *static_cast<const uint8_t*>(mono_object_unbox(boxed)) != 0;
}
