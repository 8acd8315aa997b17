#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Empties a text that nobody may find in memory later.
void WipeSecret(std::string& secret);

// The secret that two peers agree on when they connect, though everyone may listen. It hides the password
// from listeners, and everything else too where the server wants that.
class SecureSession {
 public:
    using PublicKey = std::array<uint8_t, 32>;
    using PasswordProof = std::array<uint8_t, 32>;

    SecureSession();
    ~SecureSession();
    SecureSession(const SecureSession&) = delete;
    SecureSession& operator=(const SecureSession&) = delete;

    const PublicKey& GetPublicKey() const { return m_PublicKey; }
    // Takes the other side's key; false for one that no honest peer has. All below needs it.
    bool AgreeAsServer(const PublicKey& client);
    bool AgreeAsClient(const PublicKey& server);

    // What a client sends in place of the password: it is good for this connection only.
    PasswordProof ProvePassword(std::string_view password) const;
    bool IsPasswordProven(const PasswordProof& proof, std::string_view password) const;

    std::vector<uint8_t> Seal(std::span<const uint8_t> message);
    // False for a message that the other side has not sealed, or that was opened before.
    bool Open(std::span<const uint8_t> sealed, std::vector<uint8_t>& message);

 private:
    using SecretKey = std::array<uint8_t, 32>;

    PublicKey m_PublicKey;
    SecretKey m_SecretKey;
    SecretKey m_SendKey;
    SecretKey m_ReceiveKey;
    bool m_IsServer = false;
    // Messages are numbered, and arrive in the order of their numbers.
    uint64_t m_LastSent = 0;
    uint64_t m_LastReceived = 0;
};
