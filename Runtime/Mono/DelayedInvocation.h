#pragma once

#include <string>

class MonoBehaviour;

// Calls a script's methods by name at a later time. Times are seconds of game time; a repeat rate of 0 calls
// once.
void InvokeDelayed(MonoBehaviour& behaviour, const std::string& methodName, float delay, float repeatRate);
bool IsInvoking(MonoBehaviour& behaviour);
bool IsInvoking(MonoBehaviour& behaviour, const std::string& methodName);
void CancelInvoke(MonoBehaviour& behaviour);
void CancelInvoke(MonoBehaviour& behaviour, const std::string& methodName);
