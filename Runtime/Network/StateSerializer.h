#pragma once

class BitstreamPacker;
struct NetworkMessageInfo;
namespace Orvel {
class Component;
}

// True for transforms, rigid bodies, animations and scripts (through OnSerializeNetworkView).
bool HasNetworkState(const Orvel::Component& component);
// Writes the component's state, or reads and applies it. Returns false when a truncated state was discarded;
// a script has already taken its values by the time that shows.
bool SerializeNetworkState(Orvel::Component& component, BitstreamPacker& packer,
                           const NetworkMessageInfo& info);
