#pragma once

#include <cstddef>
#include <cstdint>

// The first byte of every message tells what it is. These are the transport's own; the game's begin at 71.
enum MessageID : uint8_t {
    kRemoteCallMessage = 11,

    // What became of a connection, and what else a peer itself has to say. They are found among the received
    // messages but never travel: one that arrives from outside is dropped.
    kConnectionAccepted = 13,
    kConnectionAttemptFailed = 14,
    kNewIncomingConnection = 16,
    kNoFreeIncomingConnections = 17,
    kDisconnectionNotification = 18,
    kConnectionLost = 19,
    kPublicKeyMismatch = 20,
    kConnectionBanned = 21,
    kInvalidPassword = 22,
    kModifiedPacket = 23,
    kPong = 25,

    // The sender's clock follows in 32 bits, then the message itself. It arrives in the receiver's time.
    kTimeStamp = 24,

    // To the facilitator, with the address of a peer that is to be reached; from it, with the address that a
    // peer has outside, to both; and its refusals, with the wanted address.
    kNATPunchthroughRequest = 59,
    kNATConnectTo = 60,
    kNATTargetNotConnected = 61,
    kNATConnectionToTargetLost = 62,

    // Tables of a database server, see Table.h.
    kTableQuery = 65,
    kRowUpdate = 66,
    kRowRemoval = 67,
    kTableReply = 68,
    kUnknownTable = 69,
    kIncorrectTablePassword = 70,
};

// Before the message that it belongs to.
constexpr size_t kTimeStampSize = 5;
