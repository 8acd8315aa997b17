#pragma once

#include <vector>

#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Serialize/TransferUtility.h"

class Object;

// Copies of objects: what a reader of the same data would give, with references among the copied objects
// pointing at the copies. A game object brings its components and children; assets stay shared. Null gives
// null. A script may have destroyed the copy in its Awake.

// Placed in the world, named "X(Clone)" and active.
Object* InstantiateObject(Object* source, const Vector3f& position, const Quaternionf& rotation);
// The same without a place of its own.
Object* CloneSingle(Object* source);

// In steps, for those who have work to do before the copies come to life. `clones` says which object became
// which; it starts empty.
Object* CloneObject(Object* source, const Vector3f& position, const Quaternionf& rotation,
                    InstanceIDRemap& clones);
void AwakeClonedObjects(const InstanceIDRemap& clones);

// Replaces each object of the list by its copy.
void CloneObjects(std::vector<Object*>& objects, InstanceIDRemap& clones);
