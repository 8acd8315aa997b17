#pragma once

#include <cstdint>
#include <list>
#include <string>
#include <unordered_map>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/NetworkViewID.h"

// The view that a remote call goes through.
struct RPCView {
    // Unassigned for calls that address none.
    NetworkViewID viewID;
    uint32_t group = 0;
    // See NetworkView::GetInstantiationID.
    NetworkViewID instantiationID;
};

// The calls that the server keeps for players who join later.
struct BufferedRPC {
    std::string name;
    RPCView view;
    int32_t sender;
    BitStream arguments;
};

// Keeps the calls in order, and how much memory those of each sender take.
class RPCBuffer {
 public:
    void Add(BufferedRPC call) {
        m_Sizes[call.sender] += GetSize(call);
        m_Calls.push_back(std::move(call));
    }
    // Returns how many were removed.
    template <class Predicate>
    size_t RemoveIf(Predicate isSelected) {
        return std::erase_if(m_Calls, [&](const BufferedRPC& call) {
            if (!isSelected(call)) return false;
            m_Sizes[call.sender] -= GetSize(call);
            return true;
        });
    }
    void Clear() { *this = {}; }

    // In bytes.
    size_t GetSizeOf(int32_t sender) { return m_Sizes[sender]; }
    auto begin() const { return m_Calls.begin(); }
    auto end() const { return m_Calls.end(); }

 private:
    static size_t GetSize(const BufferedRPC& call) {
        return sizeof call + call.name.size() + call.arguments.GetBytes().size();
    }

    std::list<BufferedRPC> m_Calls;
    std::unordered_map<int32_t, size_t> m_Sizes;
};
