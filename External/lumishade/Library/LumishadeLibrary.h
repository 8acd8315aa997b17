#pragma once

#include <cstdint>

#include "External/lumishade/Library/ShaderState.h"
#include "Runtime/Math/Color.h"

class IntShader;
class PropertySheet;

// The state that all shaders share.

// Creates the global property sheet and the default shader state. Later calls do nothing.
void InitializeLumishade();
void CleanupLumishade();

// Parses the base state that every shader starts from, and the error shader that replaces unusable shaders.
void ParseBuiltinShaders();
// Null before ParseBuiltinShaders and after DestroyErrorShader.
IntShader* GetErrorShader();
// The properties that the error shader is always drawn with.
PropertySheet* GetErrorShaderSheet();
// Called at engine shutdown; also calls CleanupLumishade.
void DestroyErrorShader();

// Null resets the state. Channel bindings are not copied.
void SetDefaultShaderState(const Lumishade::ShaderState* state);
const Lumishade::ShaderState& GetDefaultShaderState();

int32_t GetGlobalMaximumLOD();
void SetGlobalMaximumLOD(int32_t lod);

// The lightmap of the object being drawn, for texture properties in lightmap mode: its scale (x, y) and
// offset (z, w), and its GL name (0 for none).
void SetCurrentLightmap(const Vector4f& tilingAndOffset, int32_t texture);
void ResetCurrentLightmap();
const Vector4f& GetCurrentLightmapST();
int32_t GetCurrentLightmapTexture();

// The GL name of a texture in the global sheet, or 0.
int32_t FindGlobalSheetTexture(FastPropertyName name);

// Clears the current render target.
void GLClear(ClearedBuffers buffers, const ColorRGBAf& color, float depth);
