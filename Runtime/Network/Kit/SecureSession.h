#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Overwrites the string's characters before emptying it.
void WipeSecret(std::string& secret);

// A password-authenticated key exchange after the pattern of CPace, and the encryption of messages with its
// keys. It is Diffie-Hellman with a generator that is derived from the password: two peers arrive at the same
// keys only if their passwords are equal, and nothing that either sends lets a listener or a false peer test
// passwords off line. Each guess costs a connection, so the password needs no slow hash.
class SecureSession {
 public:
    enum class Role : uint8_t { kClient, kServer };
    // Chosen by the server for each connection.
    using Salt = std::array<uint8_t, 16>;
    using PublicKey = std::array<uint8_t, 32>;
    using Proof = std::array<uint8_t, 32>;

    // What sealing adds to a message, in bytes.
    static constexpr size_t kSealSize = 24;

    explicit SecureSession(Role role);
    ~SecureSession();
    SecureSession(const SecureSession&) = delete;
    SecureSession& operator=(const SecureSession&) = delete;

    static Salt MakeSalt();
    // Returns the key to send to the other side. Whether messages are to be sealed goes into the keys like
    // the password, so that nobody in between can switch it off.
    const PublicKey& Begin(std::string_view password, const Salt& salt, bool isSealed);
    // Returns false for a key that no honest peer has. Everything below needs this step.
    bool Agree(const PublicKey& otherKey);

    // Shows the other side that this one has the same keys, and so the same password.
    Proof MakeProof() const { return Derive(Purpose::kProof, m_Role); }
    bool IsProofValid(const Proof& proof) const;

    std::vector<uint8_t> Seal(std::span<const uint8_t> message);
    // Returns false for a message that the other side has not sealed, or that is replayed.
    bool Open(std::span<const uint8_t> sealed, std::vector<uint8_t>& message);

 private:
    using SecretKey = std::array<uint8_t, 32>;
    enum class Purpose : uint8_t { kProof, kSealing };

    Role GetOtherRole() const { return m_Role == Role::kClient ? Role::kServer : Role::kClient; }
    SecretKey Derive(Purpose purpose, Role sender) const;

    Role m_Role;
    PublicKey m_PublicKey{};
    SecretKey m_Scalar{};
    SecretKey m_SharedKey{};
    SecretKey m_SendKey{};
    SecretKey m_ReceiveKey{};
    // Messages are numbered, and arrive in the order of their numbers.
    uint64_t m_LastSent = 0;
    uint64_t m_LastReceived = 0;
};
