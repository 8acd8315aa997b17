#include "Runtime/Network/NetworkServices.h"

#include "Runtime/Network/Kit/SystemAddress.h"

bool ResolveService(SystemAddress& address, const char* hostName) {
    if (address.host == 0) address.host = ResolveHostName(hostName);
    return address.host != 0;
}
