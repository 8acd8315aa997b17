#pragma once

#include <vector>

#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Serialize/TransferUtility.h"

class Object;

// Cloning copies the serialized fields, and redirects references among the copied objects to the copies. A
// game object brings its components and children; assets stay shared. Cloning null returns null. A script may
// have destroyed the returned copy in its Awake.

// The copy gets this world pose, is named "X(Clone)" and is active.
Object* InstantiateObject(Object* source, const Vector3f& position, const Quaternionf& rotation);
// The same, keeping the source's pose.
Object* CloneSingle(Object* source);

// Cloning in two steps, for callers that have work to do before the copies wake. `clones` starts empty, and
// maps each source to its copy.
Object* CloneObject(Object* source, const Vector3f& position, const Quaternionf& rotation,
                    InstanceIDRemap& clones);
void AwakeClonedObjects(const InstanceIDRemap& clones);

// Replaces each object of the list by its copy.
void CloneObjects(std::vector<Object*>& objects, InstanceIDRemap& clones);
