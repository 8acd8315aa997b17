#pragma once

#include <string>

#include "Runtime/Mono/ScriptTypes.h"

class BitStream;
class MonoBehaviour;
class NetworkView;
class RemoteMethod;
struct RemoteCall;
namespace Orvel {
class GameObject;
}

// Scripts call each other's methods across the network: by name, with the arguments packed as the method
// declares them. Only methods marked with the RPC attribute can be called. What goes wrong is reported with
// the view as its context, and gives false.
namespace PackMonoRPC {

// The arguments are an object[], which may be null. Every script of the game object that has the method must
// be able to take them.
bool PackRPCForAllScripts(Orvel::GameObject& gameObject, const std::string& name, BitStream& stream,
                          MonoArray* arguments, const NetworkView& view);

// The stream stands at the first argument. Calls every script of the view's game object that has the method.
bool UnpackAndInvokeForAllScripts(RemoteCall& call, const NetworkView& view);

// Calls one method. The view is that which was called; null where it was none.
bool InvokeArrivingRPC(MonoBehaviour& script, const RemoteMethod& method, RemoteCall& call,
                       const NetworkView* view);

}  // namespace PackMonoRPC
