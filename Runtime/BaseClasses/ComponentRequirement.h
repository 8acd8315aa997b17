#pragma once

#include <vector>

#include "Runtime/BaseClasses/ClassID.h"

// What a class of components needs beside itself on its game object, in ascending order. The classes of
// scripts declare their own needs.
const std::vector<ClassID>& GetRequiredComponents(ClassID classID);

// Whether a game object may have several components of this very class.
bool DoesComponentAllowMultiple(ClassID classID);
