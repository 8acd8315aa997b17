#pragma once

#include <functional>

namespace Platform {

struct Location {
    double latitude = 0;   // degrees
    double longitude = 0;  // degrees
    double altitude = 0;   // metres, as the accuracies
    double horizontalAccuracy = 0;
    double verticalAccuracy = 0;
    double timestamp = 0;  // seconds since 1970
};

// Where the phone is. A computer doesn't know: without a source the service is disabled and every start
// fails.
class LocationService {
 public:
    // Both are called before a frame, never from within Start.
    std::function<void(const Location&)> onUpdate;
    std::function<void()> onFailure;

    bool IsEnabled() const { return m_Source != nullptr; }
    // Starting again begins anew: the next location is reported however near it is.
    void Start(double metresBetweenUpdates);
    void Stop() { m_Running = false; }

    // Stands in for the phone's receiver; null takes it away.
    void SetSource(std::function<Location()> source) { m_Source = std::move(source); }

    // Once a frame.
    void Update();

 private:
    std::function<Location()> m_Source;
    double m_MetresBetweenUpdates = 0;
    Location m_Last;
    bool m_Running = false;
    bool m_HasLast = false;
};

// The phone's one service.
LocationService& MainLocationService();

}  // namespace Platform
