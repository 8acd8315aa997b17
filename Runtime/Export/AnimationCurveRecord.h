#pragma once

#include "Runtime/Curves/AnimationCurve.h"
#include "Runtime/Export/ScriptCrossing.h"

// Curves are copied to and from scripts.

template <>
inline constexpr ManagedRecord kManagedRecord<AnimationCurve<float>> = ManagedRecord::kHeldByAddress;

template <>
struct ScriptCrossing::Result<AnimationCurve<float>> {
    using Wire = MonoObject*;
    static constexpr CrossingType kType{CrossingType::kAnyObject};
    static Wire ToScript(const AnimationCurve<float>& curve, MonoClass*) {
        MonoObject* object = CreateScriptObjectOfClass("AnimationCurve", "OrvelEngine");
        GetFirstScriptField<AnimationCurve<float>*>(object) = new AnimationCurve<float>(curve);
        return object;
    }
};
