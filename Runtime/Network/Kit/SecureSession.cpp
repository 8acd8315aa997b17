#include "Runtime/Network/Kit/SecureSession.h"

#include <sodium.h>

#include <cstdlib>
#include <cstring>

static_assert(std::tuple_size_v<SecureSession::PublicKey> == crypto_core_ristretto255_BYTES);
static_assert(std::tuple_size_v<SecureSession::Proof> == crypto_generichash_BYTES);
static_assert(crypto_core_ristretto255_SCALARBYTES == 32 && crypto_aead_chacha20poly1305_ietf_KEYBYTES == 32);

static constexpr size_t kTagSize = crypto_aead_chacha20poly1305_ietf_ABYTES;
static constexpr size_t kNumberSize = sizeof(uint64_t);
static_assert(SecureSession::kSealSize == kNumberSize + kTagSize);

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

// The parts are not delimited: only the last may vary in length.
static void Hash(std::span<uint8_t> hash, std::initializer_list<std::span<const uint8_t>> parts) {
    crypto_generichash_state state;
    crypto_generichash_init(&state, nullptr, 0, hash.size());
    for (const std::span<const uint8_t> part : parts)
        crypto_generichash_update(&state, part.data(), part.size());
    crypto_generichash_final(&state, hash.data(), hash.size());
    sodium_memzero(&state, sizeof state);
}

static void Wipe(std::initializer_list<std::span<uint8_t>> secrets) {
    for (const std::span<uint8_t> secret : secrets) sodium_memzero(secret.data(), secret.size());
}

SecureSession::SecureSession(Role role) : m_Role(role) {
    // May be called repeatedly, from any thread. It fails only without a source of randomness.
    if (sodium_init() < 0) std::abort();
}

SecureSession::~SecureSession() {
    Wipe({m_Scalar, m_SharedKey, m_SendKey, m_ReceiveKey});
}

SecureSession::Salt SecureSession::MakeSalt() {
    Salt salt;
    randombytes_buf(salt.data(), salt.size());
    return salt;
}

const SecureSession::PublicKey& SecureSession::Begin(std::string_view password, const Salt& salt,
                                                     bool isSealed) {
    const uint8_t sealing[] = {isSealed};
    uint8_t hash[crypto_core_ristretto255_HASHBYTES];
    Hash(hash, {salt, sealing, {reinterpret_cast<const uint8_t*>(password.data()), password.size()}});
    uint8_t generator[crypto_core_ristretto255_BYTES];
    crypto_core_ristretto255_from_hash(generator, hash);
    crypto_core_ristretto255_scalar_random(m_Scalar.data());
    // Fails only if the hash maps to the identity, which the other side's Agree then refuses.
    if (crypto_scalarmult_ristretto255(m_PublicKey.data(), m_Scalar.data(), generator) != 0) m_PublicKey = {};
    Wipe({hash, generator});
    return m_PublicKey;
}

bool SecureSession::Agree(const PublicKey& otherKey) {
    uint8_t point[crypto_scalarmult_ristretto255_BYTES];
    if (crypto_scalarmult_ristretto255(point, m_Scalar.data(), otherKey.data()) != 0) return false;
    const bool isServer = m_Role == Role::kServer;
    Hash(m_SharedKey, {point, isServer ? m_PublicKey : otherKey, isServer ? otherKey : m_PublicKey});
    m_SendKey = Derive(Purpose::kSealing, m_Role);
    m_ReceiveKey = Derive(Purpose::kSealing, GetOtherRole());
    Wipe({point, m_Scalar});
    return true;
}

SecureSession::SecretKey SecureSession::Derive(Purpose purpose, Role sender) const {
    const uint8_t label[] = {static_cast<uint8_t>(purpose), static_cast<uint8_t>(sender)};
    SecretKey key;
    Hash(key, {m_SharedKey, label});
    return key;
}

bool SecureSession::IsProofValid(const Proof& proof) const {
    const Proof expected = Derive(Purpose::kProof, GetOtherRole());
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
