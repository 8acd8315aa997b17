#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/BaseClasses/GameObject.h"

// Returns the active game object that has had the tag the longest, or null. Tag 0 finds nothing.
GameObject* FindGameObjectWithTag(uint16_t tag);
// Returns all of them, in the same order.
std::vector<GameObject*> FindGameObjectsWithTag(uint16_t tag);
