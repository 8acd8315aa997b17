#pragma once

#include <cstddef>
#include <cstdint>

// The first byte of every message. These are the transport's IDs; the engine's begin at 71.
enum MessageID : uint8_t {
    kRemoteCallMessage = 11,

    // Events that the local peer adds to its received messages. One that arrives from outside is dropped,
    // except that a server may send kDisconnectionNotification to close the connection.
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

    // Followed by the sender's 32-bit time, which is converted to the receiver's clock, and then the message.
    kTimeStamp = 24,

    // To the facilitator, with the target's address; from it to both peers, with the other's external
    // address; and its two refusals, with the target's address.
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

// Bytes, including the ID.
constexpr size_t kTimeStampSize = 5;
