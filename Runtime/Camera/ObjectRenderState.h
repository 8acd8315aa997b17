#pragma once

#include <cstdint>
#include <string>

#include "Runtime/Math/Color.h"

class Shader;
class Transform;
struct Matrix4x4f;

namespace Orvel {
class Material;
}

// What the render queue and scripts that draw by hand tell the device of one object.

// Brings an object's matrix under the view that is loaded. `transformType` are TransformType bits of the
// scale that is in the matrix.
void SetupObjectMatrix(const Matrix4x4f& localToWorld, int32_t transformType);
// Only what the device does with the normals and the facing of a scaled object.
void SetupObjectScale(int32_t transformType);
void SetupObjectMatrixFromTransform(const Transform& transform);

// The shader that draws a material, and its sub-shader. A replacement draws in place of every shader whose
// tag has the same value as one of the replacement's sub-shaders; with an empty tag it draws in place of all.
// Null when nothing is to be drawn.
Shader* ResolveReplacementShader(Shader& materialShader, Shader* replacementShader,
                                 const std::string& replacementTag, int32_t& subShader);

// Ambient light, fog and depth come with the first pass that an object is drawn with; the others add light to
// it.
void SetupPassAmbient(bool isFirstPass, const ColorRGBAf& materialColor);
void SetupPassAmbientForMaterial(int32_t pass, Orvel::Material& material);
