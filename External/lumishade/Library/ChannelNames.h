#pragma once

#include <string>

#include "Runtime/GfxDevice/VertexChannelBindings.h"

// Accepts "VERTEX", "NORMAL", "COLOR", "TEXCOORD", "TEXCOORD1" and "TANGENT" in any case; returns
// kChannelNone for other names.
VertexChannel VertexChannelFromName(const std::string& name);

// Reports a shader error for a channel that cannot feed the target.
void ReportInvalidChannelBinding(VertexChannel source, int32_t target);
