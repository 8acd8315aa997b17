#include "Runtime/Dynamics/Kit/Contacts/TouchReports.h"

#include <BulletCollision/BroadphaseCollision/btDispatcher.h>
#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>

#include <algorithm>
#include <utility>

#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Contacts/SurfaceContact.h"

namespace PhysicsKit {

// The contacts that Bullet keeps for two objects.
struct TouchReports::Touch {
    ActorPair pair;
    const btPersistentManifold* manifold;
    // The first object of the manifold belongs to the second actor.
    bool isSwapped;
};

static uint64_t MakeKey(uint32_t first, uint32_t second) {
    return static_cast<uint64_t>(first) << 32 | second;
}

static Actor& GetActor(const btCollisionObject& object) {
    return *static_cast<Actor*>(object.getUserPointer());
}

// Bodies that bounce off each other may never overlap, so an impulse counts too.
static bool IsTouching(const btManifoldPoint& point) {
    return point.getDistance() <= 0 || point.getAppliedImpulse() > 0;
}

static bool IsTouching(const btPersistentManifold& manifold) {
    for (int i = 0; i < manifold.getNumContacts(); ++i)
        if (IsTouching(manifold.getContactPoint(i))) return true;
    return false;
}

template <class PairType, class Report>
static void CompareTouching(const std::vector<PairType>& before, const std::vector<PairType>& now,
                            Report report) {
    auto old = before.begin();
    auto current = now.begin();
    while (old != before.end() || current != now.end()) {
        if (current == now.end() || (old != before.end() && old->key < current->key)) {
            report(*old++, kContactEnded);
        } else if (old == before.end() || current->key < old->key) {
            report(*current++, kContactStarted);
        } else {
            report(*current++, kContactPersists);
            ++old;
        }
    }
}

// Reads only the keys: the pairs' pointers may dangle.
template <class PairType>
static void DropForgotten(std::vector<PairType>& pairs, const std::unordered_set<uint32_t>& forgotten) {
    std::erase_if(pairs, [&](const PairType& pair) {
        return forgotten.contains(static_cast<uint32_t>(pair.key >> 32)) ||
               forgotten.contains(static_cast<uint32_t>(pair.key));
    });
}

void TouchReports::Clear() {
    m_TriggerReports.clear();
    m_ContactReports.clear();
}

void TouchReports::Collect(btDispatcher& dispatcher) {
    DropForgotten(m_TriggerPairs, std::exchange(m_ForgottenShapes, {}));
    DropForgotten(m_ActorPairs, std::exchange(m_ForgottenActors, {}));
    std::vector<TriggerPair> triggers;
    std::vector<Touch> touches;
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
        if (manifold.getNumContacts() == 0) continue;
        const btCollisionObject &a = *manifold.getBody0(), &b = *manifold.getBody1();
        if (a.hasContactResponse() && b.hasContactResponse()) {
            Actor *first = &GetActor(a), *second = &GetActor(b);
            if ((first->GetContactEvents() | second->GetContactEvents()) == kNoContactEvents) continue;
            const bool isSwapped = first->GetNumber() > second->GetNumber();
            if (isSwapped) std::swap(first, second);
            const uint64_t key = MakeKey(first->GetNumber(), second->GetNumber());
            touches.push_back({{key, first, second}, &manifold, isSwapped});
            continue;
        }
        for (int point = 0; point < manifold.getNumContacts(); ++point) {
            if (manifold.getContactPoint(point).getDistance() > 0) continue;
            auto [trigger, other] = GetContactShapes(manifold, manifold.getContactPoint(point));
            const bool isSwapped =
                !trigger->IsTrigger() || (other->IsTrigger() && trigger->GetNumber() > other->GetNumber());
            if (isSwapped) std::swap(trigger, other);
            triggers.push_back({MakeKey(trigger->GetNumber(), other->GetNumber()), trigger, other});
        }
    }
    ReportTriggers(triggers);
    ReportContacts(touches);
}

void TouchReports::ReportTriggers(std::vector<TriggerPair>& touching) {
    std::ranges::sort(touching, {}, &TriggerPair::key);
    const auto repeated = std::ranges::unique(touching, {}, &TriggerPair::key);
    touching.erase(repeated.begin(), repeated.end());
    CompareTouching(m_TriggerPairs, touching, [&](const TriggerPair& pair, ContactEvent event) {
        using enum TriggerEvent;
        const TriggerEvent reported = event == kContactStarted ? kEntered
                                      : event == kContactEnded ? kLeft
                                                               : kStays;
        if (reported != kStays || pair.first->GetActor().IsAwake() || pair.second->GetActor().IsAwake())
            m_TriggerReports.push_back({reported, pair.first, pair.second});
    });
    m_TriggerPairs = std::move(touching);
}

static void AddPoints(const btPersistentManifold& manifold, bool isSwapped, ContactReport& report) {
    const float side = isSwapped ? -1 : 1;
    // The upper end of a capsule that lands upright has yet to fall over.
    const bool leavesOutOthers = IsTouching(manifold);
    for (int i = 0; i < manifold.getNumContacts(); ++i) {
        const btManifoldPoint& point = manifold.getContactPoint(i);
        if (leavesOutOthers && !IsTouching(point)) continue;
        auto [first, second] = GetContactShapes(manifold, point);
        if (isSwapped) std::swap(first, second);
        const Vector3f normal = FromBullet(point.m_normalWorldOnB) * side;
        report.points.push_back({{first, second}, FromBullet(point.getPositionWorldOnB()), normal});
    }
}

void TouchReports::ReportContacts(std::vector<Touch>& touches) {
    const auto getKey = [](const Touch& touch) { return touch.pair.key; };
    std::ranges::stable_sort(touches, {}, getKey);
    std::vector<ActorPair> touching;
    for (const Touch& touch : touches) {
        const bool isKnown = !touching.empty() && touching.back().key == touch.pair.key;
        if (!isKnown && (std::ranges::binary_search(m_ActorPairs, touch.pair.key, {}, &ActorPair::key) ||
                         IsTouching(*touch.manifold)))
            touching.push_back(touch.pair);
    }

    CompareTouching(m_ActorPairs, touching, [&](const ActorPair& pair, ContactEvent event) {
        const ContactEvent wanted = pair.first->GetContactEvents() | pair.second->GetContactEvents();
        const bool isAwake = pair.first->IsAwake() || pair.second->IsAwake();
        if (!(wanted & event) || (event == kContactPersists && !isAwake)) return;
        ContactReport& report =
            m_ContactReports.emplace_back(ContactReport{event, {pair.first, pair.second}, {}});
        for (const Touch& touch : std::ranges::equal_range(touches, pair.key, {}, getKey))
            AddPoints(*touch.manifold, touch.isSwapped, report);
    });
    m_ActorPairs = std::move(touching);
}

void TouchReports::ForgetActor(const Actor& actor) {
    if (!m_ActorPairs.empty()) m_ForgottenActors.insert(actor.GetNumber());
}

void TouchReports::ForgetShape(const Shape& shape) {
    if (!m_TriggerPairs.empty()) m_ForgottenShapes.insert(shape.GetNumber());
}

}  // namespace PhysicsKit
