#pragma once

#include <bitset>
#include <cstdint>
#include <string>

// The enabled shader keywords of the whole engine, one bit each.
using ShaderKeywordMask = std::bitset<64>;

// Returns the keyword's bit index, and registers the keyword if it is new. All keywords after the 63rd share
// the last bit.
int32_t GetShaderKeywordIndex(const std::string& keyword);

// Both expect an index from GetShaderKeywordIndex.
void EnableShaderKeyword(int32_t index);
void DisableShaderKeyword(int32_t index);
const ShaderKeywordMask& GetShaderKeywordMask();

// Forgets all keywords; at engine shutdown only.
void CleanupShaderKeywords();
