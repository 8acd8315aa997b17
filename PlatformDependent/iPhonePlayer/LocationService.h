#pragma once

#include <cstdint>

enum LocationServiceStatus : int32_t {
    kLocationStopped,
    kLocationInitializing,
    kLocationRunning,
    kLocationFailed
};

// Matches the packed layout of the script struct. Units are degrees, metres and seconds since 1970.
struct [[gnu::packed, gnu::aligned(4)]] LocationInfo {
    float latitude = 0;
    float longitude = 0;
    float altitude = 0;
    float horizontalAccuracy = 0;
    float verticalAccuracy = 0;
    double timestamp = 0;
};

bool IsLocationServiceEnabledByUser();
// Both in metres.
void StartLocationServiceUpdates(float desiredAccuracy, float distanceFilter);
// Only a running service can be stopped.
void StopLocationServiceUpdates();
LocationServiceStatus GetLocationServiceStatus();
// All zeros before the first update.
const LocationInfo& GetLastLocation();
