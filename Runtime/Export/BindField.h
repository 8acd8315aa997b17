#pragma once

#include "Runtime/Export/Bind.h"

// Binds a property that is a plain field of the engine object, in one line for both accessors:
//
//     BindField<"OrvelEngine.ParticleEmitter", "minSize", &ParticleEmitter::minSize>();
template <ManagedName kClass, ManagedName kProperty, auto kField, class T, class Value>
void BindFieldOf(Value T::*) {
    BindProperty<kClass, kProperty, [](const T& object) { return object.*kField; },
                 [](T& object, Value value) {
                     object.*kField = value;
                     object.MarkChanged();
                 }>();
}

template <ManagedName kClass, ManagedName kProperty, auto kField>
void BindField() {
    BindFieldOf<kClass, kProperty, kField>(kField);
}
