#pragma once

#include <gtest/gtest.h>

#include <array>
#include <span>

#include "Runtime/Math/Matrix3x3.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Vector3.h"

inline testing::AssertionResult IsNear(std::span<const float> actual, std::span<const float> expected,
                                       float tolerance) {
    for (size_t i = 0; i < expected.size(); ++i) {
        if (std::abs(actual[i] - expected[i]) <= tolerance) continue;
        auto failure = testing::AssertionFailure() << "element " << i << " differs:";
        for (size_t j = 0; j < expected.size(); ++j) failure << ' ' << actual[j] << '/' << expected[j];
        return failure;
    }
    return testing::AssertionSuccess();
}

inline testing::AssertionResult IsNear(const Vector3f& a, const Vector3f& b, float tolerance = 1e-5f) {
    return IsNear(std::array{a.x, a.y, a.z}, std::array{b.x, b.y, b.z}, tolerance);
}
inline testing::AssertionResult IsNear(const Quaternionf& a, const Quaternionf& b, float tolerance = 1e-5f) {
    return IsNear(std::array{a.x, a.y, a.z, a.w}, std::array{b.x, b.y, b.z, b.w}, tolerance);
}
inline testing::AssertionResult IsNear(const Matrix3x3f& a, const Matrix3x3f& b, float tolerance = 1e-5f) {
    return IsNear(std::span(a.m_Data), std::span(b.m_Data), tolerance);
}
inline testing::AssertionResult IsNear(const Matrix4x4f& a, const Matrix4x4f& b, float tolerance = 1e-5f) {
    return IsNear(std::span(a.m_Data), std::span(b.m_Data), tolerance);
}
