#include "Platform/Device.h"

#include <SDL.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/utsname.h>

#include <cctype>
#include <cstdio>
#include <fstream>
#include <random>

#include "Platform/Folders.h"
#include "Runtime/Utilities/Report.h"

namespace Platform {

std::string GetDeviceName() {
    return "Computer";
}

std::string GetDeviceModel() {
    return "Computer";
}

std::string GetSystemName() {
    return "Linux";
}

// The version of the phone system that this layer emulates. Games and the audio session depend on it.
std::string GetSystemVersion() {
    return "3.0";
}

std::string GetMachineName() {
    utsname system;
    return uname(&system) == 0 ? system.machine : "";
}

static std::string MakeIdentifier() {
    std::random_device random;
    std::string identifier;
    for (int i = 0; i < 5; ++i) {
        char digits[9];
        std::snprintf(digits, sizeof digits, "%08x", random());
        identifier += digits;
    }
    return identifier;
}

std::string GetDeviceIdentifier() {
    // Stored apart from the preferences, which a game may clear.
    const std::string path = GetHomePath() + "/DeviceIdentifier";
    std::string identifier;
    if (std::ifstream(path) >> identifier) return identifier;
    identifier = MakeIdentifier();
    if (!(std::ofstream(path) << identifier << std::endl)) ReportError("Cannot write " + path);
    return identifier;
}

static bool s_IdleTimerDisabled = false;

void SetIdleTimerDisabled(bool disabled) {
    s_IdleTimerDisabled = disabled;
    if (disabled) {
        SDL_DisableScreenSaver();
    } else {
        SDL_EnableScreenSaver();
    }
}

bool IsIdleTimerDisabled() {
    return s_IdleTimerDisabled;
}

void Vibrate() {
    PrintConsole("-> vibrate()\n");
}

// Requires a scheme, a colon and only printable ASCII, so the URL cannot be mistaken for a command-line
// option.
static bool IsAddress(const std::string& url) {
    const size_t colon = url.find(':');
    if (colon == std::string::npos || colon == 0 || !std::isalpha(static_cast<unsigned char>(url[0])))
        return false;
    for (size_t i = 0; i < url.size(); ++i) {
        const unsigned char c = url[i];
        if (c <= ' ' || c >= 0x7F) return false;
        if (i < colon && !std::isalnum(c) && c != '+' && c != '-' && c != '.') return false;
    }
    return true;
}

bool OpenURL(const std::string& url) {
    return IsAddress(url) && SDL_OpenURL(url.c_str()) == 0;
}

bool IsNetworkReachable() {
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return false;
    bool reachable = false;
    for (const ifaddrs* one = interfaces; one != nullptr; one = one->ifa_next) {
        const bool isInternet =
            one->ifa_addr && (one->ifa_addr->sa_family == AF_INET || one->ifa_addr->sa_family == AF_INET6);
        const bool isRunning = (one->ifa_flags & IFF_UP) != 0 && (one->ifa_flags & IFF_RUNNING) != 0;
        reachable |= isInternet && isRunning && (one->ifa_flags & IFF_LOOPBACK) == 0;
    }
    freeifaddrs(interfaces);
    return reachable;
}

}  // namespace Platform
