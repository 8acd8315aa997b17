#include "Runtime/Network/RPCBuffer.h"

size_t RPCBuffer::GetSize(const BufferedRPC& call) {
    return sizeof call + call.name.size() + call.arguments.GetBytes().size();
}

void RPCBuffer::Add(BufferedRPC call) {
    m_Sizes[call.sender] += GetSize(call);
    m_Calls.push_back(std::move(call));
}

void RPCBuffer::Clear() {
    m_Calls.clear();
    m_Sizes.clear();
}

size_t RPCBuffer::GetSizeOf(int32_t sender) const {
    const auto size = m_Sizes.find(sender);
    return size != m_Sizes.end() ? size->second : 0;
}
