#pragma once

#include <cstdint>

#include "Runtime/Utilities/EnumFlags.h"

// The kind of scale that a matrix holds; a transform's own and those of its parents are combined.
enum TransformType : uint8_t {
    kNoScale = 0,
    kUniformScale = 2,
    kNonUniformScale = 4,
    kNegativeScale = 8,
};
template <>
constexpr bool kIsFlagEnum<TransformType> = true;
