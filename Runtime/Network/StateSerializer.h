#pragma once

class BitstreamPacker;
struct NetworkMessageInfo;
namespace Orvel {
class Component;
}

// True for transforms, bodies, animations, and scripts, which tell their state in OnSerializeNetworkView.
bool HasNetworkState(const Orvel::Component& component);
// Packs what others have to know of such a component, or takes on what they say. Returns false when
// a truncated state was discarded; a script has taken its values by the time that shows.
bool SerializeNetworkState(Orvel::Component& component, BitstreamPacker& packer,
                           const NetworkMessageInfo& info);
