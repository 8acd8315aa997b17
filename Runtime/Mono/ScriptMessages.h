#pragma once

#include <string>

#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/Mono/ScriptTypes.h"

class MonoBehaviour;
class Object;
struct Collision;
struct MessageData;
// Calls the script's method for a message, converting the message's argument to the parameter's type.
void CallMessageMethod(MonoBehaviour& behaviour, MonoMethod* method, const MessageData& data);

// Calls the method of this name on every script of the game object that has it. Returns false if none has.
bool SendScriptMessageToGameObject(GameObject& gameObject, const std::string& methodName,
                                   MonoObject* argument);

// Creates the managed record of a collision; the physics bindings install it.
using ScriptCollisionConverter = MonoObject* (*)(const Collision& collision);
void SetScriptCollisionConverter(ScriptCollisionConverter converter);
