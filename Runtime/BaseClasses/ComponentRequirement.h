#pragma once

#include <vector>

#include "Runtime/BaseClasses/ClassID.h"

// The classes of the components that this class requires on its game object, in ascending order. Scripts
// declare their requirements by attribute.
const std::vector<ClassID>& GetRequiredComponents(ClassID classID);

// Whether a game object may have several components of exactly this class.
bool DoesComponentAllowMultiple(ClassID classID);
