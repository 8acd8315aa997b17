#pragma once

// What scripts are told about the device.
namespace SystemInfo {
constexpr int GetProcessorCount() {
    return 1;
}
constexpr int GetSystemMemorySizeMB() {
    return 90;
}
// The share of the memory that is available for textures.
constexpr int GetGraphicsMemorySizeMB() {
    return 24;
}
constexpr const char* GetProcessorType() {
    return "ARMv6";
}
constexpr const char* GetOperatingSystem() {
    return "OS X";
}
}  // namespace SystemInfo
