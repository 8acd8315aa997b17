#include "PlatformDependent/iPhonePlayer/LocationService.h"

#include "Platform/Location.h"

static LocationServiceStatus s_Status = kLocationStopped;
static LocationInfo s_LastLocation;

static void HandleUpdate(const Platform::Location& location) {
    s_Status = kLocationRunning;
    s_LastLocation.latitude = static_cast<float>(location.latitude);
    s_LastLocation.longitude = static_cast<float>(location.longitude);
    s_LastLocation.altitude = static_cast<float>(location.altitude);
    s_LastLocation.horizontalAccuracy = static_cast<float>(location.horizontalAccuracy);
    s_LastLocation.verticalAccuracy = static_cast<float>(location.verticalAccuracy);
    s_LastLocation.timestamp = location.timestamp;
}

bool IsLocationServiceEnabledByUser() {
    return Platform::MainLocationService().IsEnabled();
}

void StartLocationServiceUpdates(float, float distanceFilter) {
    if (s_Status == kLocationRunning) return;
    Platform::LocationService& service = Platform::MainLocationService();
    service.onUpdate = HandleUpdate;
    service.onFailure = [] { s_Status = kLocationFailed; };
    s_Status = kLocationInitializing;
    service.Start(static_cast<double>(distanceFilter));
}

void StopLocationServiceUpdates() {
    if (s_Status != kLocationRunning) return;
    Platform::MainLocationService().Stop();
    s_Status = kLocationStopped;
}

LocationServiceStatus GetLocationServiceStatus() {
    return s_Status;
}

const LocationInfo& GetLastLocation() {
    return s_LastLocation;
}
