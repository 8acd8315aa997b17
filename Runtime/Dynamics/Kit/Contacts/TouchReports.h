#pragma once

#include <cstdint>
#include <unordered_set>
#include <vector>

#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Math/Vector3.h"

class btDispatcher;

namespace PhysicsKit {

enum class TriggerEvent { kEntered, kLeft, kStays };

struct TriggerReport {
    TriggerEvent event;
    Shape* trigger;
    Shape* other;
};

struct ContactPoint {
    Shape* shapes[2];
    Vector3f point;
    // Points away from the second shape.
    Vector3f normal;
};

// All contacts between two actors.
struct ContactReport {
    ContactEvent event = kNoContactEvents;
    Actor* actors[2];
    std::vector<ContactPoint> points;
};

// Determines after each step which pairs started touching, still touch, or stopped. Both lists have the same
// order in every run.
class TouchReports {
 public:
    const std::vector<TriggerReport>& GetTriggerReports() const { return m_TriggerReports; }
    const std::vector<ContactReport>& GetContactReports() const { return m_ContactReports; }

    void Clear();
    void Collect(btDispatcher& dispatcher);

    // The pairs of a removed actor or shape end without a report.
    void ForgetActor(const Actor& actor);
    void ForgetShape(const Shape& shape);

 private:
    template <class T>
    struct Pair {
        // The serial numbers of both, packed.
        uint64_t key;
        T* first;
        T* second;
    };
    using TriggerPair = Pair<Shape>;
    using ActorPair = Pair<Actor>;
    struct Touch;

    void ReportTriggers(std::vector<TriggerPair>& touching);
    void ReportContacts(std::vector<Touch>& touches);

    // The pairs that touched in the last step, sorted by key.
    std::vector<TriggerPair> m_TriggerPairs;
    std::vector<ActorPair> m_ActorPairs;
    // The serial numbers of the shapes and actors removed since. Their pairs are dropped at the next step.
    std::unordered_set<uint32_t> m_ForgottenShapes;
    std::unordered_set<uint32_t> m_ForgottenActors;

    std::vector<TriggerReport> m_TriggerReports;
    std::vector<ContactReport> m_ContactReports;
};

}  // namespace PhysicsKit
