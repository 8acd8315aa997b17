#pragma once

#include <span>

#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"

struct Matrix4x4f;

// How a line looks from its first point to its last. Colours are spread evenly.
struct LineStyle {
    float startWidth = 1;
    float endWidth = 1;
    std::span<const ColorRGBA32> colors;  // two at least
};

struct LineVertex {
    Vector3f position;  // in camera space
    ColorRGBA32 color;
    float u, v;
};

// From the middle of a band to its edge, as long as `length`, where the band runs through the point in the
// given direction, both in camera space, and turns its face to the camera. Zero where it is seen end-on.
Vector3f GetEdgeOffset(const Vector3f& point, const Vector3f& direction, float length);

// Makes a strip of two vertices a point, for two points at least.
void BuildLineStrip(std::span<const Vector3f> points, const Matrix4x4f& worldToCamera, const LineStyle& style,
                    LineVertex* vertices);

// Draws the line as the current camera sees it, with the pass that was set last.
void DrawLineStrip(std::span<const Vector3f> points, const LineStyle& style);
