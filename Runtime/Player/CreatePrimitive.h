#pragma once

#include <cstdint>

#include "Runtime/BaseClasses/Orvel.h"

// The values are those of the script API's PrimitiveType.
enum PrimitiveType : int32_t {
    kPrimitiveSphere = 0,
    kPrimitiveCapsule = 1,
    kPrimitiveCylinder = 2,
    kPrimitiveCube = 3,
    kPrimitivePlane = 4
};

// Creates a game object with the shape's mesh, the default material and a collider. Returns null for an
// unknown type.
GameObject* CreatePrimitive(PrimitiveType type);
