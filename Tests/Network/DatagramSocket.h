#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

#include "Tests/Network/PeerFixture.h"

using Bytes = std::vector<uint8_t>;

// For tests that speak the transport's protocol, or stand between two peers.
class DatagramSocket {
 public:
    DatagramSocket() = default;
    DatagramSocket(const DatagramSocket&) = delete;
    ~DatagramSocket() { close(m_Descriptor); }

    void Send(const Bytes& datagram, const SystemAddress& receiver) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = receiver.host;
        address.sin_port = htons(receiver.port);
        sendto(m_Descriptor, datagram.data(), datagram.size(), 0, reinterpret_cast<sockaddr*>(&address),
               sizeof address);
    }
    // On a port that the system chooses.
    SystemAddress Bind() {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(m_Descriptor, reinterpret_cast<sockaddr*>(&address), size), 0);
        getsockname(m_Descriptor, reinterpret_cast<sockaddr*>(&address), &size);
        return {address.sin_addr.s_addr, ntohs(address.sin_port)};
    }
    // Returns no bytes when nothing is waiting.
    Bytes Receive() {
        Bytes datagram(4096);
        sockaddr_in address{};
        socklen_t size = sizeof address;
        const ssize_t count = recvfrom(m_Descriptor, datagram.data(), datagram.size(), MSG_DONTWAIT,
                                       reinterpret_cast<sockaddr*>(&address), &size);
        datagram.resize(static_cast<size_t>(std::max<ssize_t>(count, 0)));
        if (count > 0) m_LastSender = {address.sin_addr.s_addr, ntohs(address.sin_port)};
        return datagram;
    }
    const SystemAddress& GetLastSender() const { return m_LastSender; }
    Bytes WaitForDatagram() {
        Bytes datagram;
        EXPECT_TRUE(WaitUntil([&] { return !(datagram = Receive()).empty(); }));
        return datagram;
    }
    // Returns the first datagram that a peer sends to connect.
    Bytes CaptureLinkRequest() {
        NetworkPeer peer;
        EXPECT_TRUE(peer.Start(1, 0, 1) && peer.Connect(Bind(), ""));
        return WaitForDatagram();
    }

 private:
    int m_Descriptor = socket(AF_INET, SOCK_DGRAM, 0);
    SystemAddress m_LastSender;
};
