#include "Runtime/Network/NetworkServices.h"

#include <cstdlib>

#include "Runtime/Network/Kit/SystemAddress.h"

bool ResolveService(SystemAddress& address, const NetworkService& service) {
    const char* hostName = std::getenv(service.hostVariable);
    if (address.host == 0 && hostName) address.host = ResolveHostName(hostName);
    return address.host != 0;
}
