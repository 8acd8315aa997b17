#pragma once

#include <cstdint>

#include "Runtime/BaseClasses/Object.h"

// Returns the object with this ID, loading it from its file if needed; null if it is not of class T.
template <class T>
T* ResolveInstanceID(InstanceID instanceID) {
    if (instanceID == 0) return nullptr;
    Object* object = InstanceIDToObject(instanceID);
    if (!object) object = LoadObjectByInstanceID(instanceID, T::kClassID);
    return ObjectCast<T>(object);
}

// A reference to an object that may live in a data file and is loaded when the reference is followed.
template <class T>
class PPtr {
 public:
    using ObjectType = T;

    PPtr() = default;
    PPtr(const T* object) : m_InstanceID(object ? object->GetInstanceID() : 0) {}
    static PPtr FromInstanceID(InstanceID instanceID) {
        PPtr reference;
        reference.m_InstanceID = instanceID;
        return reference;
    }

    T* Resolve() const { return ResolveInstanceID<T>(m_InstanceID); }
    operator T*() const { return Resolve(); }
    T* operator->() const { return Resolve(); }

    InstanceID GetInstanceID() const { return m_InstanceID; }
    void SetInstanceID(InstanceID instanceID) { m_InstanceID = instanceID; }
    bool IsNull() const { return m_InstanceID == 0; }

    friend bool operator==(const PPtr& a, const PPtr& b) { return a.m_InstanceID == b.m_InstanceID; }
    friend bool operator<(const PPtr& a, const PPtr& b) { return a.m_InstanceID < b.m_InstanceID; }

 private:
    InstanceID m_InstanceID = 0;
};

// A link within the hierarchy of game objects: an instance ID until its first use, the object's address from
// then on. The owner must update it when the object is destroyed.
template <class T>
class ObjectRef {
 public:
    using ObjectType = T;

    ObjectRef() = default;
    ObjectRef(T* object) : m_Word(reinterpret_cast<intptr_t>(object)) {}

    T* Resolve() const {
        if (m_Word & 1)
            m_Word = reinterpret_cast<intptr_t>(ResolveInstanceID<T>(static_cast<InstanceID>(m_Word & ~1)));
        return reinterpret_cast<T*>(m_Word);
    }
    operator T*() const { return Resolve(); }
    T* operator->() const { return Resolve(); }

    // Returns null if the object is not in memory.
    T* ResolveIfLoaded() const {
        if (m_Word & 1) return ObjectCast<T>(InstanceIDToObject(static_cast<InstanceID>(m_Word & ~1)));
        return reinterpret_cast<T*>(m_Word);
    }

    // Does not load the object.
    InstanceID GetInstanceID() const {
        if (m_Word & 1) return static_cast<InstanceID>(m_Word & ~1);
        const T* object = reinterpret_cast<const T*>(m_Word);
        return object ? object->GetInstanceID() : 0;
    }
    void SetInstanceID(InstanceID instanceID) {
        m_Word = instanceID == 0 ? 0 : (static_cast<intptr_t>(instanceID) | 1);
    }
    bool IsNull() const { return m_Word == 0; }
    // Call before the object is unloaded: the next use loads it again.
    void ForgetAddress() { SetInstanceID(GetInstanceID()); }

 private:
    // With bit 0 set this is an instance ID, which is always even. Mutable because resolving is not a visible
    // change.
    mutable intptr_t m_Word = 0;
};
