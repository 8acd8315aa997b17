#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "Runtime/Mono/ScriptTypes.h"

// Multidimensional managed arrays, such as float[,]. Their elements are contiguous, with the last index
// running fastest.

MonoArray* CreateScriptGrid(std::span<const int32_t> numbers, const std::vector<size_t>& lengths);
MonoArray* CreateScriptGrid(std::span<const float> numbers, const std::vector<size_t>& lengths);

// The span is valid while the array is referenced from the stack. Raises a managed exception for null, and
// for another length than `count`.
std::span<const int32_t> GetScriptGridIntegers(MonoArray* array, size_t count);
std::span<const float> GetScriptGridFloats(MonoArray* array, size_t count);
