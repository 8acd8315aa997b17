#pragma once

class BitstreamPacker;
struct NetworkMessageInfo;
namespace Orvel {
class Component;
}

// True for transforms, bodies, animations, and scripts, which tell their state in OnSerializeNetworkView.
bool HasNetworkState(const Orvel::Component& component);
// Packs what others have to know of such a component, or takes on what they say.
void SerializeNetworkState(Orvel::Component& component, BitstreamPacker& packer,
                           const NetworkMessageInfo& info);
