#include "Runtime/Network/Kit/SecureSession.h"

#include <sodium.h>

#include <cstdlib>
#include <cstring>

static_assert(std::tuple_size_v<SecureSession::PublicKey> == crypto_kx_PUBLICKEYBYTES);
static_assert(crypto_kx_SECRETKEYBYTES == 32 && crypto_kx_SESSIONKEYBYTES == 32);
static_assert(crypto_aead_chacha20poly1305_ietf_KEYBYTES == 32);
static_assert(std::tuple_size_v<SecureSession::PasswordProof> == crypto_generichash_BYTES);

static constexpr size_t kTagSize = crypto_aead_chacha20poly1305_ietf_ABYTES;
static constexpr size_t kNumberSize = sizeof(uint64_t);

using Nonce = std::array<uint8_t, crypto_aead_chacha20poly1305_ietf_NPUBBYTES>;
static Nonce MakeNonce(uint64_t number) {
    Nonce nonce{};
    std::memcpy(nonce.data(), &number, sizeof number);
    return nonce;
}

void WipeSecret(std::string& secret) {
    sodium_memzero(secret.data(), secret.size());
    secret.clear();
}

SecureSession::SecureSession() {
    // Any number of times, from any thread. Without a source of randomness there is no secrecy to be had.
    if (sodium_init() < 0) std::abort();
    crypto_kx_keypair(m_PublicKey.data(), m_SecretKey.data());
    m_SendKey.fill(0);
    m_ReceiveKey.fill(0);
}

SecureSession::~SecureSession() {
    for (SecretKey* key : {&m_SecretKey, &m_SendKey, &m_ReceiveKey}) sodium_memzero(key->data(), key->size());
}

bool SecureSession::AgreeAsServer(const PublicKey& client) {
    m_IsServer = true;
    return crypto_kx_server_session_keys(m_ReceiveKey.data(), m_SendKey.data(), m_PublicKey.data(),
                                         m_SecretKey.data(), client.data()) == 0;
}

bool SecureSession::AgreeAsClient(const PublicKey& server) {
    m_IsServer = false;
    return crypto_kx_client_session_keys(m_ReceiveKey.data(), m_SendKey.data(), m_PublicKey.data(),
                                         m_SecretKey.data(), server.data()) == 0;
}

// Without the key, which only the two sides have, a password cannot even be tried out on the proof.
SecureSession::PasswordProof SecureSession::ProvePassword(std::string_view password) const {
    const SecretKey& key = m_IsServer ? m_ReceiveKey : m_SendKey;
    PasswordProof proof;
    crypto_generichash(proof.data(), proof.size(), reinterpret_cast<const uint8_t*>(password.data()),
                       password.size(), key.data(), key.size());
    return proof;
}

bool SecureSession::IsPasswordProven(const PasswordProof& proof, std::string_view password) const {
    const PasswordProof expected = ProvePassword(password);
    return sodium_memcmp(proof.data(), expected.data(), proof.size()) == 0;
}

std::vector<uint8_t> SecureSession::Seal(std::span<const uint8_t> message) {
    const uint64_t number = ++m_LastSent;
    std::vector<uint8_t> sealed(kNumberSize + message.size() + kTagSize);
    std::memcpy(sealed.data(), &number, sizeof number);
    crypto_aead_chacha20poly1305_ietf_encrypt(sealed.data() + kNumberSize, nullptr, message.data(),
                                              message.size(), nullptr, 0, nullptr, MakeNonce(number).data(),
                                              m_SendKey.data());
    return sealed;
}

bool SecureSession::Open(std::span<const uint8_t> sealed, std::vector<uint8_t>& message) {
    if (sealed.size() < kNumberSize + kTagSize) return false;
    uint64_t number = 0;
    std::memcpy(&number, sealed.data(), sizeof number);
    if (number <= m_LastReceived) return false;
    const std::span<const uint8_t> body = sealed.subspan(kNumberSize);
    message.resize(body.size() - kTagSize);
    if (crypto_aead_chacha20poly1305_ietf_decrypt(message.data(), nullptr, nullptr, body.data(), body.size(),
                                                  nullptr, 0, MakeNonce(number).data(),
                                                  m_ReceiveKey.data()) != 0)
        return false;
    m_LastReceived = number;
    return true;
}
