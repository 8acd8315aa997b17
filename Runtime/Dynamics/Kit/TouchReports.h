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
    // Away from the second shape.
    Vector3f normal;
};

// All contacts between two actors.
struct ContactReport {
    ContactEvent event = kNoContactEvents;
    Actor* actors[2];
    std::vector<ContactPoint> points;
};

// Finds out, after each step, what has begun to touch, still does, or does no more. Both lists have the same
// order in every run.
class TouchReports {
 public:
    const std::vector<TriggerReport>& GetTriggerReports() const { return m_TriggerReports; }
    const std::vector<ContactReport>& GetContactReports() const { return m_ContactReports; }

    void Clear();
    void Collect(btDispatcher& dispatcher);

    // What is taken away has not left: nobody hears of it.
    void ForgetActor(const Actor& actor);
    void ForgetShape(const Shape& shape);

 private:
    template <class T>
    struct Pair {
        // The numbers of both.
        uint64_t key;
        T* first;
        T* second;
    };
    using TriggerPair = Pair<Shape>;
    using ActorPair = Pair<Actor>;
    struct Touch;

    void ReportTriggers(std::vector<TriggerPair>& touching);
    void ReportContacts(std::vector<Touch>& touches);

    // Of the last step, in the order of their keys.
    std::vector<TriggerPair> m_TriggerPairs;
    std::vector<ActorPair> m_ActorPairs;
    // The numbers of those that were taken away since. Their pairs are dropped together, at the next step.
    std::unordered_set<uint32_t> m_ForgottenShapes;
    std::unordered_set<uint32_t> m_ForgottenActors;

    std::vector<TriggerReport> m_TriggerReports;
    std::vector<ContactReport> m_ContactReports;
};

}  // namespace PhysicsKit
