#pragma once

#include "Runtime/BaseClasses/Object.h"

// The base of every engine class but the root.
class EditorExtension : public Object {
    ENGINE_CLASS(EditorExtension, Object, 18)

    using Object::Object;

    virtual bool IsInPrefab() const { return false; }

    // Has no fields: the end of every chain of base descriptions.
    template <class Context>
    void Transfer(Context&) {}
};
