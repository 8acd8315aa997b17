#pragma once

#include <functional>

namespace Platform {

struct Location {
    double latitude = 0;   // degrees
    double longitude = 0;  // degrees
    double altitude = 0;   // metres, like the accuracies
    double horizontalAccuracy = 0;
    double verticalAccuracy = 0;
    double timestamp = 0;  // seconds since 1970
};

// Reports the phone's position. Without a source, as on a computer, the service is disabled and every start
// fails.
class LocationService {
 public:
    // Both are called before a frame, never from within Start.
    std::function<void(const Location&)> onUpdate;
    std::function<void()> onFailure;

    bool IsEnabled() const { return m_Source != nullptr; }
    // After each start, the first location is reported regardless of the distance.
    void Start(double metresBetweenUpdates);
    void Stop() { m_Running = false; }

    // Simulates the phone's receiver; null removes it.
    void SetSource(std::function<Location()> source) { m_Source = std::move(source); }

    // Call once per frame.
    void Update();

 private:
    std::function<Location()> m_Source;
    double m_MetresBetweenUpdates = 0;
    Location m_Last;
    bool m_Running = false;
    bool m_HasLast = false;
};

LocationService& MainLocationService();

}  // namespace Platform
