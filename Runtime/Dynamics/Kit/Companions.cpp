// Who goes along with whom?
//
// | who                                | with                                     |
// |------------------------------------|------------------------------------------|
// | what is below a body               | that body, and all that joints tie to it |
// | a character, and what is below him | what he stands on, and what is below him |
//
// Nothing moves these within a step. So they would stop what takes them along like rocks, and tear at the
// rope on which they hang.

#include "Runtime/Dynamics/Kit/Companions.h"

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/CapsuleController.h"

namespace PhysicsKit {

bool IsPartOf(const Actor& part, const Actor& whole) {
    const Actor* actor = &part;
    while (actor && actor != &whole) actor = actor->GetParent();
    return actor != nullptr;
}

bool GoesAlong(const Actor& passenger, const Actor& carrier) {
    if (!passenger.FollowsParent() || !carrier.IsDynamic()) return false;
    for (const Actor* actor = &passenger; actor; actor = actor->GetParent()) {
        if (const CapsuleController* character = actor->AsCharacter()) {
            if (character->StandsOn(carrier) || IsPartOf(carrier, *actor)) return true;
        } else if (actor != &passenger) {
            if (static_cast<const Body*>(actor)->IsConnectedTo(carrier)) return true;
        }
    }
    return false;
}

bool AreCompanions(const Actor& a, const Actor& b) {
    return GoesAlong(a, b) || GoesAlong(b, a);
}

}  // namespace PhysicsKit
