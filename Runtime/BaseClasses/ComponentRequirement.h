#pragma once

#include <string>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"

// The classes of the components that this class requires on its game object, in ascending order. Scripts
// declare their requirements by attribute.
const std::vector<ClassID>& GetRequiredComponents(ClassID classID);

// Whether a game object may have several components of exactly this class.
bool DoesComponentAllowMultiple(ClassID classID);

// The names of the components that can take the place of an abstract one, for messages.
std::string ListConcreteComponents(ClassID abstractClassID);

// What a class declares about its place among the components, as static objects beside its registration.
struct ComponentRequirement {
    ComponentRequirement(ClassID component, ClassID required);
};
struct MultipleComponents {
    explicit MultipleComponents(ClassID component);
};

// A game object with this component, or one of a derived class, needs the required component too.
#define REQUIRE_COMPONENT(Class, Required) \
    static const ::ComponentRequirement s_##Class##Requirement(Class::kClassID, Required::kClassID);

// Without this line, a game object has at most one component of the class. Derived classes don't inherit it.
#define ALLOW_MULTIPLE_COMPONENTS(Class) static const ::MultipleComponents s_Multiple##Class(Class::kClassID);
