#include "Runtime/Mono/ManagedRoot.h"

#include "Runtime/Mono/MonoHeaders.h"

ManagedRoot::ManagedRoot(MonoObject* object) : m_Object(object) {
    if (object) m_Handle = mono_gchandle_new(object, true);
}

ManagedRoot::~ManagedRoot() {
    if (m_Handle != 0) mono_gchandle_free(m_Handle);
}
