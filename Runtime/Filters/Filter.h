#pragma once

#include "Runtime/BaseClasses/Component.h"

// No class derives from it. Its name and class ID are reserved, and scripts that ask for one are told that it
// is abstract.
class Filter : public Component {
    ENGINE_ABSTRACT_CLASS(Filter, Component, 16)

    using Component::Component;
};
