#pragma once

#include <cstddef>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"

class Object;

// All registered objects by their instance ID. The table uses open addressing for speed: resolving a
// reference, and creating or destroying an object, all go through it.
class InstanceIDMap {
 public:
    Object* Find(InstanceID instanceID) const;
    // An existing entry is kept.
    void Insert(InstanceID instanceID, Object* object);
    void Erase(InstanceID instanceID);
    size_t GetSize() const { return m_Size; }

    template <class Visitor>
    void ForEach(Visitor visit) const {
        for (const Entry& entry : m_Entries)
            if (entry.instanceID != 0) visit(entry.object);
    }

 private:
    struct Entry {
        InstanceID instanceID = 0;
        Object* object = nullptr;
    };

    size_t FindSlot(InstanceID instanceID) const;
    size_t GetHomeSlot(InstanceID instanceID) const;
    void Grow();

    std::vector<Entry> m_Entries = std::vector<Entry>(256);
    size_t m_Size = 0;
};
