#pragma once

#include <algorithm>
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
    // See NetworkView::IsGone.
    bool isGone = false;
};

// The calls that the server keeps for players who join later.
struct BufferedRPC {
    std::string name;
    RPCView view;
    int32_t sender;
    BitStream arguments;
};

// Keeps the calls in order, and how many bytes those of each sender take.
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
            const auto size = m_Sizes.find(call.sender);
            size->second -= GetSize(call);
            if (size->second == 0) m_Sizes.erase(size);
            return true;
        });
    }
    void Clear() { *this = {}; }
    // When an instantiated object is destroyed, the call that made it and all calls to it are removed.
    bool HasCallsFor(const NetworkViewID& instantiationID) const {
        return std::ranges::any_of(
            m_Calls, [&](const BufferedRPC& call) { return call.view.instantiationID == instantiationID; });
    }

    const std::unordered_map<int32_t, size_t>& GetSizes() const { return m_Sizes; }
    auto begin() const { return m_Calls.begin(); }
    auto end() const { return m_Calls.end(); }

 private:
    static size_t GetSize(const BufferedRPC& call) {
        return sizeof call + call.name.size() + call.arguments.GetBytes().size();
    }

    std::list<BufferedRPC> m_Calls;
    std::unordered_map<int32_t, size_t> m_Sizes;
};
