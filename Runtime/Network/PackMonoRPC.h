#pragma once

#include <string>

#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/Mono/ScriptTypes.h"

class BitStream;
class MonoBehaviour;
class NetworkView;
class RemoteMethod;
struct RemoteCall;
// Packs and invokes remote calls of script methods, by name, with the argument types that the method
// declares. Only methods with the RPC attribute can be called. On an error these functions report it, with
// the view as context, and return false.
namespace PackMonoRPC {

// The arguments are an object[], which may be null. Every script of the game object that has the method must
// be able to take them.
bool PackRPCForAllScripts(GameObject& gameObject, const std::string& name, BitStream& stream,
                          MonoArray* arguments, const NetworkView& view);

// Calls every script of the view's game object that has the method. The stream must be at the first argument.
bool UnpackAndInvokeForAllScripts(RemoteCall& call, const NetworkView& view);

// Calls one method. The view is null for a call that addresses none.
bool InvokeArrivingRPC(MonoBehaviour& script, const RemoteMethod& method, RemoteCall& call,
                       const NetworkView* view);

}  // namespace PackMonoRPC
