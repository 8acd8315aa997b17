#pragma once

#include "Runtime/Curves/AnimationCurve.h"

// How clips build and reshape their curves.

// Writes one component, 0 for x, of a vector or rotation curve. The target gets keys where only the source
// has them; a source without keys changes nothing.
template <class T>
void CombineCurve(const AnimationCurve<float>& source, size_t component, AnimationCurve<T>& target);

// Keeps what lies between the two frames, both included, and moves it to time 0. Frames beyond the curve mean
// its ends; a single frame is no curve.
template <class T>
void CropCurve(AnimationCurve<T>& curve, int32_t firstFrame, int32_t lastFrame, float sampleRate);

// Lets the curve end, after so many frames, as it begins.
template <class T>
void AddLoopFrame(AnimationCurve<T>& curve, int64_t frameCount, float sampleRate);

// After a loop frame: lets the last rotation go the shorter way.
void FixLoopQuaternionSign(AnimationCurve<Quaternionf>& curve);
