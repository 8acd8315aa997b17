#pragma once

#include <string>

namespace Platform {

std::string GetDeviceName();
std::string GetDeviceModel();
std::string GetSystemName();
std::string GetSystemVersion();
// The hardware identifier. A computer's matches none of the phone models.
std::string GetMachineName();
// Returns 40 random hexadecimal digits, generated once and kept in the home folder.
std::string GetDeviceIdentifier();

// The idle timer dims the display after a period without input. It is enabled by default.
void SetIdleTimerDisabled(bool disabled);
bool IsIdleTimerDisabled();

// Only prints a line, since a computer cannot vibrate.
void Vibrate();

// Opens the URL in the user's default handler. Returns false if it is malformed or cannot be opened.
bool OpenURL(const std::string& url);

// Whether a network interface other than loopback is up.
bool IsNetworkReachable();

}  // namespace Platform
