#pragma once

// What scripts are told about the device.
namespace SystemInfo {
constexpr int GetProcessorCount() {
    return 1;
}
constexpr int GetSystemMemorySizeMB() {
    return 90;
}
// What the graphics chip may take of it for its textures.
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
