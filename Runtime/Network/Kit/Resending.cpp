#include "Runtime/Network/Kit/Resending.h"

#include <enet/enet.h>

#include <algorithm>
#include <cstring>
#include <span>

#include "Runtime/Network/Kit/NetworkClock.h"

// Milliseconds.
static constexpr uint32_t kResendDelayLimit = 250;
// While a peer shuts down there is no time for the usual delays.
static constexpr uint32_t kLastMessageResendDelay = 50;
static constexpr uint32_t kFarewellTime = 50;
static constexpr uint32_t kFarewellResendDelay = 15;

static void LimitResendDelays(ENetPeer& link, uint32_t limit) {
    ENetList* sent = &link.sentReliableCommands;
    for (ENetListIterator node = enet_list_begin(sent); node != enet_list_end(sent);
         node = enet_list_next(node)) {
        uint32_t& delay = reinterpret_cast<ENetOutgoingCommand*>(node)->roundTripTimeout;
        delay = std::min(delay, limit);
    }
    // The transport looks for messages to resend only at this time.
    link.nextTimeout = link.host->serviceTime;
}

// The transport doubles its delay each time it resends a message, and gives the link up once one delay is as
// long as the silence minimum. Unlimited, a few losses of the same message would end a link on which others
// still arrive.
void LimitResendDelays(ENetPeer& link) {
    LimitResendDelays(link, std::max(kResendDelayLimit, link.roundTripTime + 4 * link.roundTripTimeVariance));
}

size_t MeasureBacklog(ENetPeer& link) {
    size_t size = 0;
    for (ENetList* commands : {&link.outgoingCommands, &link.sentReliableCommands})
        for (ENetListIterator node = enet_list_begin(commands); node != enet_list_end(commands);
             node = enet_list_next(node))
            size +=
                sizeof(ENetOutgoingCommand) + reinterpret_cast<ENetOutgoingCommand*>(node)->fragmentLength;
    return size;
}

// Returns when all links are gone, or at the deadline.
static void FinishLinksUntil(ENetHost& host, uint32_t deadline, uint32_t resendDelay) {
    const std::span links(host.peers, host.peerCount);
    const auto isGone = [](const ENetPeer& link) { return link.state == ENET_PEER_STATE_DISCONNECTED; };
    while (!std::ranges::all_of(links, isGone)) {
        for (ENetPeer& link : links) LimitResendDelays(link, resendDelay);
        ENetEvent event;
        if (enet_host_service(&host, &event, 1) > 0 && event.type == ENET_EVENT_TYPE_RECEIVE)
            enet_packet_destroy(event.packet);
        if (IsNetworkTimeOver(deadline)) break;
    }
}

void FinishLinks(ENetHost& host, uint32_t time, uint32_t reason) {
    const uint32_t deadline = GetNetworkTime() + time;
    FinishLinksUntil(host, deadline - kFarewellTime, kLastMessageResendDelay);
    // On a slow line the notifications still wait for earlier messages to be acknowledged.
    for (ENetPeer& link : std::span(host.peers, host.peerCount)) enet_peer_disconnect(&link, reason);
    FinishLinksUntil(host, deadline, kFarewellResendDelay);
}

// Until its request is answered, a link takes any datagram with its number. The other side may still be
// repeating the farewell to an earlier use of the link, which would end the new attempt.
bool IsForEarlierLink(const ENetHost& host, std::string_view datagram) {
    uint16_t word = 0;
    if (datagram.size() < sizeof word) return false;
    std::memcpy(&word, datagram.data(), sizeof word);
    word = ENET_NET_TO_HOST_16(word);
    const size_t number = word & ENET_PROTOCOL_MAXIMUM_PEER_ID;
    if (number >= host.peerCount || host.peers[number].state != ENET_PEER_STATE_CONNECTING) return false;
    const size_t headerSize =
        word & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME ? sizeof(ENetProtocolHeader) : sizeof word;
    ENetProtocolVerifyConnect answer;
    if (datagram.size() < headerSize + sizeof answer) return true;
    std::memcpy(&answer, datagram.data() + headerSize, sizeof answer);
    return (answer.header.command & ENET_PROTOCOL_COMMAND_MASK) != ENET_PROTOCOL_COMMAND_VERIFY_CONNECT ||
           answer.connectID != host.peers[number].connectID;
}
