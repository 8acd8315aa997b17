#pragma once

#include <utility>

#include "Runtime/Mono/ScriptTypes.h"

// Keeps a managed object alive and pinned, for references from native memory, which the collector does not
// scan.
class ManagedRoot {
 public:
    ManagedRoot() = default;
    explicit ManagedRoot(MonoObject* object);
    ManagedRoot(ManagedRoot&& other) noexcept
        : m_Handle(std::exchange(other.m_Handle, 0)), m_Object(std::exchange(other.m_Object, nullptr)) {}
    ManagedRoot& operator=(ManagedRoot&& other) noexcept {
        std::swap(m_Handle, other.m_Handle);
        std::swap(m_Object, other.m_Object);
        return *this;
    }
    ~ManagedRoot();

    MonoObject* Get() const { return m_Object; }

 private:
    unsigned m_Handle = 0;
    MonoObject* m_Object = nullptr;
};
