#pragma once

#include "Runtime/BaseClasses/Orvel.h"

class BitstreamPacker;
struct NetworkMessageInfo;
// True for transforms, rigid bodies, animations and scripts (through OnSerializeNetworkView).
bool HasNetworkState(const Component& component);
// Writes the component's state, or reads and applies it. Returns false when a truncated state was discarded;
// a script has already taken its values by the time that shows.
bool SerializeNetworkState(Component& component, BitstreamPacker& packer, const NetworkMessageInfo& info);
