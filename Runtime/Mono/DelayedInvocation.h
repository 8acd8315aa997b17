#pragma once

#include <string>

class MonoBehaviour;

// Calls of a script's methods by name at a later time, as scripts ask for them. Seconds of game time; a
// repeat rate of 0 calls once.
void InvokeDelayed(MonoBehaviour& behaviour, const std::string& methodName, float delay, float repeatRate);
bool IsInvoking(MonoBehaviour& behaviour);
bool IsInvoking(MonoBehaviour& behaviour, const std::string& methodName);
void CancelInvoke(MonoBehaviour& behaviour);
void CancelInvoke(MonoBehaviour& behaviour, const std::string& methodName);
