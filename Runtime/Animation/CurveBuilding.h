#pragma once

#include "Runtime/Curves/AnimationCurve.h"

// Operations with which clips build and reshape their curves.

// Writes one component (0 for x) of a vector or rotation curve, adding keys wherever only the source has one.
// Each component follows its own curve, and stands still before that begins and after it has ended. An empty
// source changes nothing.
template <class T>
void CombineCurve(const AnimationCurve<float>& source, size_t component, AnimationCurve<T>& target);

// Keeps the frames from first to last inclusive. Frames are clamped to the curve; a range of one frame
// empties it. `start` becomes time 0: it is the same for all curves of a clip, whose limbs would else get out
// of step.
template <class T>
void CropCurve(AnimationCurve<T>& curve, int32_t firstFrame, int32_t lastFrame, float sampleRate,
               float start);

// Appends a copy of the first key at frame `frameCount`.
template <class T>
void AddLoopFrame(AnimationCurve<T>& curve, int64_t frameCount, float sampleRate);

// After AddLoopFrame: makes the last segment rotate along the shorter arc.
void FixLoopQuaternionSign(AnimationCurve<Quaternionf>& curve);
