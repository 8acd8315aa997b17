#pragma once

#include <initializer_list>
#include <string>

#include "Runtime/BaseClasses/GameObject.h"

class MonoScript;

// Adds and removes components, enforcing their classes' requirements. Functions that may refuse give the
// reason in `message`, which may be null where it is a pointer.

// Required components are added first. `script` is for components of class MonoBehaviour.
Component* AddComponent(GameObject& gameObject, ClassID classID, MonoScript* script, std::string* message);
// Takes the name of an engine class or a script, with or without the prefix "OrvelEngine.".
Component* AddComponentByName(GameObject& gameObject, const std::string& className, std::string* message);
// Components that cannot be added are reported and left out.
GameObject* CreateGameObject(const std::string& name, std::initializer_list<const char*> componentNames);

// Destroys the component, unless another one needs it.
bool RemoveComponentFromGameObject(Component& component, std::string& message);
