#pragma once

#include <span>

#include "Runtime/GfxDevice/opengles/DynamicVBO.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"

struct Matrix4x4f;

// A line is drawn as one strip with two vertices for each point.
constexpr int32_t kMaxLinePoints = DynamicVBO::kMaxChunkVertices / 2;

// A line's width and colours from its first point to its last. The colours are spaced evenly.
struct LineStyle {
    float startWidth = 1;
    float endWidth = 1;
    std::span<const ColorRGBA32> colors;  // at least two
};

struct LineVertex {
    Vector3f position;  // in camera space
    ColorRGBA32 color;
    float u, v;
};

// The offset of the given length from the centre of a camera-facing ribbon to its edge. Point and direction
// are in camera space. Zero where the ribbon is seen end-on.
Vector3f GetEdgeOffset(const Vector3f& point, const Vector3f& direction, float length);

// Builds a strip with two vertices per point. Needs at least two points.
void BuildLineStrip(std::span<const Vector3f> points, const Matrix4x4f& worldToCamera, const LineStyle& style,
                    LineVertex* vertices);

// Draws the line for the current camera with the current pass.
void DrawLineStrip(std::span<const Vector3f> points, const LineStyle& style);
