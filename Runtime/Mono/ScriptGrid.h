#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "Runtime/Mono/ScriptTypes.h"

// Managed arrays of several dimensions, such as float[,]. Their numbers lie behind each other, the last index
// running fastest.

MonoArray* CreateScriptGrid(std::span<const int32_t> numbers, const std::vector<size_t>& lengths);
MonoArray* CreateScriptGrid(std::span<const float> numbers, const std::vector<size_t>& lengths);

// Where the numbers are, as long as the stack names the array. Raises a managed exception for null and for
// another count than the caller was told of.
std::span<const int32_t> GetScriptGridIntegers(MonoArray* array, size_t count);
std::span<const float> GetScriptGridFloats(MonoArray* array, size_t count);
