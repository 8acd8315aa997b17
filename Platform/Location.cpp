#include "Platform/Location.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Platform {

static double MetresBetween(const Location& a, const Location& b) {
    constexpr double kEarthRadius = 6371000;
    constexpr double kRadians = std::numbers::pi / 180;
    const double sinLatitude = std::sin((b.latitude - a.latitude) * kRadians / 2);
    const double sinLongitude = std::sin((b.longitude - a.longitude) * kRadians / 2);
    const double haversine = sinLatitude * sinLatitude + std::cos(a.latitude * kRadians) *
                                                             std::cos(b.latitude * kRadians) * sinLongitude *
                                                             sinLongitude;
    return 2 * kEarthRadius * std::asin(std::sqrt(std::min(1.0, haversine)));
}

void LocationService::Start(double metresBetweenUpdates) {
    m_MetresBetweenUpdates = metresBetweenUpdates;
    m_Running = true;
    m_HasLast = false;
}

void LocationService::Update() {
    if (!m_Running) return;
    if (!m_Source) {
        m_Running = false;
        if (onFailure) onFailure();
        return;
    }
    const Location now = m_Source();
    if (m_HasLast && MetresBetween(m_Last, now) < m_MetresBetweenUpdates) return;
    m_Last = now;
    m_HasLast = true;
    if (onUpdate) onUpdate(now);
}

LocationService& MainLocationService() {
    static LocationService service;
    return service;
}

}  // namespace Platform
