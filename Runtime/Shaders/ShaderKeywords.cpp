#include "Runtime/Shaders/ShaderKeywords.h"

#include <map>
#include <memory>

namespace {

constexpr int32_t kSharedIndex = 63;

struct KeywordRegistry {
    std::map<std::string, int32_t> indices;
    ShaderKeywordMask enabled;
};

std::unique_ptr<KeywordRegistry>& GetRegistrySlot() {
    static std::unique_ptr<KeywordRegistry> registry;
    return registry;
}

void RegisterBuiltinShaderKeywords() {
    GetRegistrySlot() = std::make_unique<KeywordRegistry>();
    for (const char* keyword :
         {"SPOT", "DIRECTIONAL", "DIRECTIONAL_COOKIE", "POINT", "POINT_COOKIE", "POINT_NOATT", "SHADOWS_OFF",
          "SHADOWS_NATIVE", "SHADOWS_SCREEN", "SHADOWS_CUBE", "SHADOWS_PCF4"})
        GetShaderKeywordIndex(keyword);
}

KeywordRegistry& GetRegistry() {
    if (!GetRegistrySlot()) RegisterBuiltinShaderKeywords();
    return *GetRegistrySlot();
}

}  // namespace

int32_t GetShaderKeywordIndex(const std::string& keyword) {
    std::map<std::string, int32_t>& indices = GetRegistry().indices;
    if (const auto known = indices.find(keyword); known != indices.end()) return known->second;
    const int32_t next = static_cast<int32_t>(indices.size());
    if (next >= kSharedIndex) return kSharedIndex;
    indices.emplace(keyword, next);
    return next;
}

void EnableShaderKeyword(int32_t index) {
    GetRegistry().enabled[index] = true;
}

void DisableShaderKeyword(int32_t index) {
    GetRegistry().enabled[index] = false;
}

const ShaderKeywordMask& GetShaderKeywordMask() {
    return GetRegistry().enabled;
}

void CleanupShaderKeywords() {
    GetRegistrySlot() = nullptr;
}
