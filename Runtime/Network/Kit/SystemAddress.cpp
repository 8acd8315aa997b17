#include "Runtime/Network/Kit/SystemAddress.h"

#include <arpa/inet.h>
#include <netdb.h>

std::string GetHostText(uint32_t host) {
    char text[INET_ADDRSTRLEN] = "";
    inet_ntop(AF_INET, &host, text, sizeof text);
    return text;
}

std::string ToString(const SystemAddress& address) {
    return GetHostText(address.host) + ":" + std::to_string(address.port);
}

uint32_t ParseHost(const std::string& text) {
    uint32_t host = 0;
    return inet_pton(AF_INET, text.c_str(), &host) == 1 ? host : kUnassignedAddress.host;
}

uint32_t ResolveHostName(const std::string& name) {
    addrinfo wanted{};
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_DGRAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(name.c_str(), nullptr, &wanted, &found) != 0) return 0;
    const uint32_t host = reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr;
    freeaddrinfo(found);
    return host;
}
