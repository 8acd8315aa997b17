#include "Runtime/Network/NetworkUtility.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <utility>

#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/Kit/NetworkInterfaces.h"
#include "Runtime/Network/Kit/SystemAddress.h"
#include "Runtime/Network/PingTime.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/Thread.h"

// Reserved for documentation. Connecting a datagram socket to it sends nothing, and only selects a route.
static constexpr const char* kRouteProbeHost = "192.0.2.1";
static constexpr uint16_t kRouteProbePort = 80;
static constexpr size_t kMaxAddressCount = 10;

static constexpr uint8_t kEchoRequestType = 8;
static constexpr size_t kEchoHeaderSize = 8;
// Milliseconds. The time-out is waited for in steps, between which a ping can be cancelled.
static constexpr uint32_t kEchoTimeout = 1000;
static constexpr int kEchoTimeoutStep = 50;

namespace {
class Socket {
 public:
    Socket(int type, int protocol) : m_Descriptor(socket(AF_INET, type | SOCK_CLOEXEC, protocol)) {}
    ~Socket() {
        if (IsOpen()) close(m_Descriptor);
    }
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;

    bool IsOpen() const { return m_Descriptor >= 0; }
    int Get() const { return m_Descriptor; }
    bool Close() { return close(std::exchange(m_Descriptor, -1)) == 0; }
    bool ConnectTo(const std::string& host, uint16_t port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = ParseHost(host);
        address.sin_port = htons(port);
        return connect(m_Descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
    }

 private:
    int m_Descriptor;
};
}  // namespace

std::string GetLocalIP() {
    const std::string unknown = "0.0.0.0";
    Socket route(SOCK_DGRAM, 0);
    if (!route.IsOpen()) {
        std::perror("GetLocalIP: Error setting socket");
        return unknown;
    }
    if (!route.ConnectTo(kRouteProbeHost, kRouteProbePort)) {
        std::perror("GetLocalIP: Error during connect");
        return unknown;
    }
    sockaddr_in address{};
    socklen_t size = sizeof address;
    if (getsockname(route.Get(), reinterpret_cast<sockaddr*>(&address), &size) != 0) {
        std::perror("GetLocalIP: Error using getsockname");
        return unknown;
    }
    return GetHostText(address.sin_addr.s_addr);
}

std::vector<std::string> GetInterfaceAddresses() {
    std::vector<std::string> addresses;
    for (const uint32_t host : ListInterfaceHosts()) {
        const std::string text = GetHostText(host);
        if (text != "127.0.0.1" && addresses.size() < kMaxAddressCount) addresses.push_back(text);
    }
    return addresses;
}

bool IsPublicHost(uint32_t host) {
    struct Range {
        const char* first;
        const char* last;
    };
    static constexpr Range kPrivateRanges[] = {
        {"10.0.0.1", "10.255.255.254"},   {"169.254.0.1", "169.254.255.254"},
        {"172.16.0.1", "172.31.255.254"}, {"192.168.0.1", "192.168.255.254"},
        {"127.0.0.1", "127.0.0.1"},
    };
    const uint32_t number = ntohl(host);
    for (const Range& range : kPrivateRanges)
        if (number >= ntohl(ParseHost(range.first)) && number <= ntohl(ParseHost(range.last))) return false;
    return true;
}

bool HavePublicAddress() {
    for (const uint32_t host : ListInterfaceHosts())
        if (IsPublicHost(host)) return true;
    return false;
}

using EchoRequest = std::array<uint8_t, 64>;

static EchoRequest MakeEchoRequest() {
    EchoRequest request{kEchoRequestType};  // code, identifier and sequence number are 0
    std::memset(&request[kEchoHeaderSize], 'X', request.size() - kEchoHeaderSize);
    uint32_t sum = 0;
    for (size_t i = 0; i < request.size(); i += 2) {
        uint16_t word;
        std::memcpy(&word, &request[i], sizeof word);
        sum += word;
    }
    for (int i = 0; i < 2; ++i) sum = (sum >> 16) + (sum & 0xFFFF);
    const uint16_t checksum = static_cast<uint16_t>(~sum);
    std::memcpy(&request[2], &checksum, sizeof checksum);
    return request;
}

// Returns the answer's size, or -1 with errno set.
static ssize_t ReceiveAnswer(int socket, const Thread& thread) {
    const uint32_t deadline = GetNetworkTime() + kEchoTimeout;
    EchoRequest answer;
    for (;;) {
        const ssize_t size = recv(socket, answer.data(), answer.size(), 0);
        const bool mayStillCome = size < 0 && (errno == EAGAIN || errno == EINTR);
        if (!mayStillCome || thread.IsQuitRequested() || IsNetworkTimeOver(deadline)) return size;
    }
}

std::optional<int32_t> ExchangeEcho(int socket, const Thread& thread) {
    const timeval step = {0, kEchoTimeoutStep * 1000};
    if (setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &step, sizeof step) != 0) {
        std::perror("Ping: Error setting socket options");
        return std::nullopt;
    }
    const EchoRequest request = MakeEchoRequest();
    const uint32_t start = GetNetworkTime();
    if (send(socket, request.data(), request.size(), 0) != static_cast<ssize_t>(request.size())) {
        std::perror("Ping: Error sending ICMP packet");
        return std::nullopt;
    }
    const ssize_t size = ReceiveAnswer(socket, thread);
    if (size == 0) {
        PrintConsole("Ping: Nothing to receive\n");
        return std::nullopt;
    }
    if (size > 0) return static_cast<int32_t>(GetNetworkTime() - start);
    std::perror("Ping: Error receiving ICMP packet response. Possibly a timeout.");
    return -1;
}

void MeasurePing(PingTime& ping, const Thread& thread) {
    ping.SetTime(-1);
    ping.SetDone(false);
    Socket echo(SOCK_DGRAM, IPPROTO_ICMP);
    if (!echo.IsOpen()) return std::perror("Ping: Error creating socket");
    if (!echo.ConnectTo(ping.GetAddress(), 0)) return std::perror("Ping: Error during connect");
    const std::optional<int32_t> time = ExchangeEcho(echo.Get(), thread);
    if (!time) return;
    if (!echo.Close()) std::perror("Ping: Error closing socket");
    ping.SetTime(*time);
    ping.SetDone(true);
}
