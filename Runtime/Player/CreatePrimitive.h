#pragma once

#include <cstdint>

namespace Orvel {
class GameObject;
}

// The simple shapes that scripts ask for by number.
enum PrimitiveType : int32_t {
    kPrimitiveSphere = 0,
    kPrimitiveCapsule = 1,
    kPrimitiveCylinder = 2,
    kPrimitiveCube = 3,
    kPrimitivePlane = 4
};

// A new game object that shows the shape in plain grey and can be bumped into; null for no such shape.
Orvel::GameObject* CreatePrimitive(int32_t type);
