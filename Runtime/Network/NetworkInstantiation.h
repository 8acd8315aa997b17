#pragma once

#include "Runtime/Math/Quaternion.h"
#include "Runtime/Network/NetworkViewID.h"

class Object;

void RegisterInstantiationCalls();
// Clones a prefab, or the prefab that a component belongs to, on all peers. Returns this peer's clone, or
// null after an error.
Object* NetworkInstantiate(Object* prefab, const Vector3f& position, const Quaternionf& rotation,
                           uint32_t group);
// Destroys the game object of the view on all peers.
void NetworkDestroy(const NetworkViewID& viewID);
void DestroyPlayerObjects(int32_t playerID);
