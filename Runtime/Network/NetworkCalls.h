#pragma once

#include <optional>

#include "Runtime/Network/Kit/RemoteCalls.h"
#include "Runtime/Network/RPCBuffer.h"

class NetworkManager;
struct NetworkMessage;
struct NetworkPlayerRecord;
enum RPCMode : uint32_t;

// Routes remote calls. Clients send only to the server, which relays calls to other clients and buffers them
// for players who join later.
class NetworkCalls {
 public:
    explicit NetworkCalls(NetworkManager& manager) : m_Manager(manager) {}

    void SendRPCToPlayer(const std::string& name, const NetworkPlayerRecord& player,
                         const BitStream& arguments, uint32_t group);
    void SendRPCByMode(const std::string& name, RPCMode mode, const BitStream& arguments,
                       const RPCView& view);
    void SendRPCToAllPlayers(const std::string& name, const BitStream& arguments, const SystemAddress& except,
                             std::optional<uint32_t> time, uint32_t group);
    void RelayRPCToPlayer(const std::string& name, const BitStream& arguments, int32_t playerID);
    void RelayAndBufferRPC(const RemoteCall& call, RPCMode mode, const RPCView& view);

    void AddRPCToBuffer(BufferedRPC call);
    void SendBufferedRPCs(const NetworkPlayerRecord& player);
    void RemoveRPCs(int32_t playerID, const NetworkViewID& viewID, uint32_t groupMask);
    void ProcessRemoveRPCs(const NetworkMessage& message);
    RPCBuffer& GetBuffer() { return m_Buffer; }

 private:
    void RemoveBufferedRPCs(int32_t playerID, const NetworkViewID& viewID, uint32_t groupMask);
    void LimitClientsCalls();

    NetworkManager& m_Manager;
    RPCBuffer m_Buffer;
};
