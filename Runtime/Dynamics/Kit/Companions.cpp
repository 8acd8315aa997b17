// Who goes along with whom?
//
// | who                                | with                                     | asked by  |
// |------------------------------------|------------------------------------------|-----------|
// | what is below a body               | that body, and all that joints tie to it | GoesAlong |
// | a character, and what is below him | what he stands on, and what is below him | GoesAlong |
// | a rope                             | the character to whom it is tied         | IsTiedTo  |
// | a shield without a body of its own | the character who wears it               | IsWorn    |
//
// Nothing moves the first two within a step. So they would stop what takes them along like rocks, and tear at
// the rope on which they hang. The last two reach into the character, and would stop him when he walks.

#include "Runtime/Dynamics/Kit/Companions.h"

#include <algorithm>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/CapsuleController.h"
#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Dynamics/Kit/Scene.h"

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

bool IsTiedTo(const Actor& load, const Actor& character) {
    if (!load.IsDynamic()) return false;
    const Body& body = static_cast<const Body&>(load);
    return std::ranges::any_of(body.GetJoints(), [&](const Joint* joint) {
        const Body* other = joint->GetOther(body);
        return other && !joint->IsBroken() && IsPartOf(*other, character);
    });
}

bool IsWorn(const Shape& shape, const Actor& character) {
    const Actor* owner = character.GetScene()->findOwner(shape);
    return owner && IsPartOf(*owner, character);
}

}  // namespace PhysicsKit
