#pragma once

#include "Runtime/BaseClasses/Orvel.h"

struct AABB;

// The local or world bounds of a game object's renderer, or else of its mesh. Without either they return
// false and an empty box at the origin.
bool GetGameObjectLocalAABB(const GameObject& gameObject, AABB& bounds);
bool GetGameObjectWorldAABB(const GameObject& gameObject, AABB& bounds);
