#pragma once

#include <string>

namespace Platform {

// What the phone says of itself.
std::string GetDeviceName();
std::string GetDeviceModel();
std::string GetSystemName();
std::string GetSystemVersion();
// The kind of machine; a computer is none of the phones that a game may know.
std::string GetMachineName();
// 40 hexadecimal digits, the same in every run of this user's, and another one for everybody else.
std::string GetDeviceIdentifier();

// The idle timer darkens the display when nobody touches it. It runs unless it is disabled.
void SetIdleTimerDisabled(bool disabled);
bool IsIdleTimerDisabled();

// A computer does not shake; it says so.
void Vibrate();

// Hands the address to the program that the user chose for its kind. False when it is no address or nobody
// takes it.
bool OpenURL(const std::string& url);

// Whether the internet can be reached through a local network.
bool IsNetworkReachable();

}  // namespace Platform
