#include "Runtime/Mono/ScriptGrid.h"

#include <algorithm>

#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptException.h"
#include "Runtime/Mono/ScriptValues.h"

template <class T>
static MonoArray* CreateGrid(MonoClass* elementClass, std::span<const T> numbers,
                             const std::vector<size_t>& lengths) {
    MonoClass* arrayClass = mono_array_class_get(elementClass, static_cast<uint32_t>(lengths.size()));
    std::vector<uintptr_t> managedLengths(lengths.begin(), lengths.end());
    MonoArray* array = mono_array_new_full(mono_domain_get(), arrayClass, managedLengths.data(), nullptr);
    std::copy_n(numbers.data(), std::min(numbers.size(), GetScriptArrayLength(array)),
                static_cast<T*>(GetScriptArrayData(array)));
    return array;
}

MonoArray* CreateScriptGrid(std::span<const int32_t> numbers, const std::vector<size_t>& lengths) {
    return CreateGrid(mono_get_int32_class(), numbers, lengths);
}

MonoArray* CreateScriptGrid(std::span<const float> numbers, const std::vector<size_t>& lengths) {
    return CreateGrid(mono_get_single_class(), numbers, lengths);
}

template <class T>
static std::span<const T> GetNumbers(MonoArray* array, size_t count) {
    if (!array) RaiseNullReferenceException();
    if (GetScriptArrayLength(array) != count)
        RaiseOrvelException("An array of " + std::to_string(count) + " numbers is needed, not of " +
                            std::to_string(GetScriptArrayLength(array)));
    return {static_cast<const T*>(GetScriptArrayData(array)), count};
}

std::span<const int32_t> GetScriptGridIntegers(MonoArray* array, size_t count) {
    return GetNumbers<int32_t>(array, count);
}

std::span<const float> GetScriptGridFloats(MonoArray* array, size_t count) {
    return GetNumbers<float>(array, count);
}
