#include "Runtime/Network/Kit/NetworkInterfaces.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

#include <cstdio>
#include <optional>
#include <utility>

static std::optional<std::vector<uint32_t>> s_SimulatedHosts;

void SimulateInterfaceHosts(std::vector<uint32_t> hosts) {
    s_SimulatedHosts = std::move(hosts);
}

std::vector<uint32_t> ListInterfaceHosts() {
    if (s_SimulatedHosts) return *s_SimulatedHosts;
    std::vector<uint32_t> hosts;
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) {
        std::perror("Error getting interface addresses");
        return hosts;
    }
    for (const ifaddrs* entry = interfaces; entry; entry = entry->ifa_next) {
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET || !(entry->ifa_flags & IFF_UP))
            continue;
        hosts.push_back(reinterpret_cast<const sockaddr_in*>(entry->ifa_addr)->sin_addr.s_addr);
    }
    freeifaddrs(interfaces);
    return hosts;
}
