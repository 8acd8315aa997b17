#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/TransformType.h"

class Shader;
class Transform;
struct Matrix4x4f;

// Per-object device state, shared by the render queue and by scripts that draw immediately.

// Multiplies the loaded view by an object's matrix, which has this type.
void SetupObjectMatrix(const Matrix4x4f& localToWorld, TransformType transformType);
// Sets only the normal rescaling and the winding that a scaled object needs.
void SetupObjectScale(TransformType transformType);
void SetupObjectMatrixFromTransform(const Transform& transform);
// Draws with the object's matrix under the loaded view. The result has the same depth as what the render
// queue draws, so that it covers the renderer that it marks.
void DrawObjectNow(const Matrix4x4f& localToWorld, TransformType transformType,
                   const std::function<void()>& draw);

// Returns the shader and sub-shader that draw a material, or null if it is not drawn. A replacement uses its
// sub-shader whose tag has the same value as the material's shader; with an empty tag it replaces every
// shader.
Shader* ResolveReplacementShader(Shader& materialShader, Shader* replacementShader,
                                 const std::string& replacementTag, int32_t& subShader);

// An object's first pass contributes ambient light, fog and depth; later passes only add light.
void SetupPassAmbient(bool isFirstPass, const ColorRGBAf& materialColor);
void SetupPassAmbientForMaterial(int32_t pass, Material& material);
