#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

struct _ENetHost;
struct _ENetPeer;

// Milliseconds from the first datagram of a link to the end of its login.
constexpr uint32_t kHandshakeTime = 5000;

// Watches the links that others have opened to a host without logging in. A single datagram takes one of the
// host's fixed number of links, so these must neither last nor keep anyone else out.
class PendingLinks {
 public:
    void Reset(_ENetHost& host);

    // Returns the links whose handshake time is over. To be called after each servicing of the host.
    std::vector<_ENetPeer*> FindExpired();
    // Returns the link to give up for a new one, or null while one is free: of the machine that holds the
    // most pending links, the socket that holds the most loses its oldest.
    _ENetPeer* ChooseVictim();

    // After a wrong password, no other from the same machine is looked at for a second, whatever link it
    // comes through.
    void NoteWrongPassword(uint32_t host);
    bool MayLogIn(uint32_t host) const;

 private:
    struct Attempt {
        // Tells successive uses of a link apart.
        uint32_t connectID = 0;
        uint32_t startTime = 0;
        bool isKnown = false;
    };

    // In milliseconds, since the link was first seen pending.
    uint32_t GetAge(const _ENetPeer& link);

    _ENetHost* m_Host = nullptr;
    // One for each link of the host.
    std::vector<Attempt> m_Attempts;
    // By machine, when its next password is looked at.
    std::unordered_map<uint32_t, uint32_t> m_NextLogins;
};
