#pragma once

#include <cstdint>
#include <memory>

#include "External/lumishade/Library/ShaderState.h"
#include "Runtime/Math/Color.h"

class IntShader;
class PropertySheet;

// What all shaders share, from the engine's start to its end.

// Makes the global property sheet and the state from which every text starts. Once; later calls do nothing.
void InitializeLumishade();
void CleanupLumishade();

// Parses the built-in texts: the state from which every other text starts, and the shader that stands in for
// those that cannot be used.
void ParseBuiltinShaders();
// Null before ParseBuiltinShaders and after DestroyErrorShader.
IntShader* GetErrorShader();
// The properties that the error shader is always drawn with.
PropertySheet* GetErrorShaderSheet();
// At engine shutdown: everything here goes with it.
void DestroyErrorShader();

// Without a state, a default one. Its channel bindings don't count.
void SetDefaultShaderState(const Lumishade::ShaderState* state);
const Lumishade::ShaderState& GetDefaultShaderState();

int32_t GetGlobalMaximumLOD();
void SetGlobalMaximumLOD(int32_t lod);

// The lightmap of the object being drawn, for texture properties in lightmap mode: its GL name, 0 for none,
// and the part of it that is the object's, as scale x, scale y, offset x and offset y.
void SetCurrentLightmap(const Vector4f& tilingAndOffset, int32_t texture);
void ResetCurrentLightmap();
const Vector4f& GetCurrentLightmapST();
int32_t GetCurrentLightmapTexture();

// The GL name of a texture of the engine's own sheet, 0 when it has none of that name.
int32_t FindGlobalSheetTexture(FastPropertyName name);

// Clears the current render target.
void GLClear(bool clearColor, bool clearDepth, const ColorRGBAf& color, float depth);
