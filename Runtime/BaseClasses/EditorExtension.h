#pragma once

#include "Runtime/BaseClasses/Object.h"

// The base of every engine class but the root.
class EditorExtension : public Object {
    ENGINE_CLASS(EditorExtension, Object, 18)

    using Object::Object;

    virtual bool IsInPrefab() const { return false; }

    // Ends the chain of base-class transfer functions.
    template <class Context>
    void Transfer(Context&) {}
};
