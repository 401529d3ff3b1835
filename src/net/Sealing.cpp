#include "net/Sealing.h"

#include <sodium.h>

#include <algorithm>
#include <stdexcept>

#include "base/Crypto.h"

namespace {

void StartSodium() {
  static const bool started = sodium_init() >= 0;
  if (!started) throw std::runtime_error("the machine has no source of random bytes");
}

std::array<uint8_t, crypto_aead_chacha20poly1305_ietf_NPUBBYTES> Nonce(uint64_t number) {
  std::array<uint8_t, crypto_aead_chacha20poly1305_ietf_NPUBBYTES> nonce{};
  std::memcpy(nonce.data(), &number, sizeof number);
  return nonce;
}

}  // namespace

KeyPair KeyPair::Make() {
  StartSodium();
  KeyPair pair;
  crypto_box_keypair(pair.publicKey.data(), pair.secretKey.data());
  return pair;
}

KeyPair KeyPair::LoadOrMake(const Path& file) {
  if (const auto text = ReadFile(file)) {
    const auto bytes = FromBase64(*text);
    if (!bytes || bytes->size() != 32)
      throw std::runtime_error(
          file.string() +
          " is damaged: restore it from a back-up, or delete it and give the players the new key");
    KeyPair pair;
    std::copy(bytes->begin(), bytes->end(), pair.secretKey.begin());
    crypto_scalarmult_base(pair.publicKey.data(), pair.secretKey.data());
    return pair;
  }
  const KeyPair pair = Make();
  const std::string secret(pair.secretKey.begin(), pair.secretKey.end());
  std::filesystem::create_directories(file.parent_path());
  if (!CreateFileExclusively(file, ToBase64(secret), WriteRights::OwnerOnly)) return LoadOrMake(file);
  return pair;
}

std::string KeyPair::PublicText() const {
  return ToBase64Url(std::string(publicKey.begin(), publicKey.end()));
}

Bytes SealedSession::Hello() {
  fresh_ = KeyPair::Make();
  return {fresh_.publicKey.begin(), fresh_.publicKey.end()};
}

bool SealedSession::Finish(std::span<const uint8_t> answer, const std::optional<std::string>& expectedKey) {
  if (answer.size() != kAnswerSize) return false;
  Key fresh, lasting;
  std::copy_n(answer.begin(), 32, fresh.begin());
  std::copy_n(answer.begin() + 32, 32, lasting.begin());
  if (expectedKey && *expectedKey != ToBase64Url(std::string(lasting.begin(), lasting.end()))) return false;
  return Derive(fresh, lasting, false, lasting);
}

std::optional<Bytes> SealedSession::Answer(std::span<const uint8_t> hello, const KeyPair& lasting) {
  if (hello.size() != kHelloSize || ready_) return std::nullopt;
  fresh_ = KeyPair::Make();
  Key peer;
  std::copy(hello.begin(), hello.end(), peer.begin());
  if (!Derive(peer, lasting.secretKey, true, lasting.publicKey)) return std::nullopt;
  Bytes answer(fresh_.publicKey.begin(), fresh_.publicKey.end());
  answer.insert(answer.end(), lasting.publicKey.begin(), lasting.publicKey.end());
  return answer;
}

bool SealedSession::Derive(const Key& peerFresh, const Key& lastingSecretOrPublic, bool isServer,
                           const Key& lastingPublic) {
  // Both sides reach the same two shared secrets: fresh with fresh, and the client's fresh with the server's
  // lasting.
  Key freshSecret, lastingSecret;
  if (crypto_scalarmult(freshSecret.data(), fresh_.secretKey.data(), peerFresh.data()) != 0) return false;
  const int second =
      isServer
          ? crypto_scalarmult(lastingSecret.data(), lastingSecretOrPublic.data(), peerFresh.data())
          : crypto_scalarmult(lastingSecret.data(), fresh_.secretKey.data(), lastingSecretOrPublic.data());
  if (second != 0) return false;

  std::array<uint8_t, 64> keys;
  crypto_generichash_state state;
  crypto_generichash_init(&state, nullptr, 0, keys.size());
  const Key& clientFresh = isServer ? peerFresh : fresh_.publicKey;
  const Key& serverFresh = isServer ? fresh_.publicKey : peerFresh;
  for (const Key* part : {static_cast<const Key*>(&freshSecret), static_cast<const Key*>(&lastingSecret),
                          &clientFresh, &serverFresh, &lastingPublic}) {
    crypto_generichash_update(&state, part->data(), part->size());
  }
  crypto_generichash_final(&state, keys.data(), keys.size());
  std::copy_n(keys.begin() + (isServer ? 32 : 0), 32, sendKey_.begin());
  std::copy_n(keys.begin() + (isServer ? 0 : 32), 32, receiveKey_.begin());
  sodium_memzero(keys.data(), keys.size());
  sodium_memzero(fresh_.secretKey.data(), fresh_.secretKey.size());
  return ready_ = true;
}

Bytes SealedSession::Seal(std::span<const uint8_t> plain) {
  Bytes sealed(plain.size() + crypto_aead_chacha20poly1305_ietf_ABYTES);
  crypto_aead_chacha20poly1305_ietf_encrypt(sealed.data(), nullptr, plain.data(), plain.size(), nullptr, 0,
                                            nullptr, Nonce(sent_++).data(), sendKey_.data());
  return sealed;
}

std::optional<Bytes> SealedSession::Open(std::span<const uint8_t> sealed) {
  if (!ready_ || sealed.size() < crypto_aead_chacha20poly1305_ietf_ABYTES) return std::nullopt;
  Bytes plain(sealed.size() - crypto_aead_chacha20poly1305_ietf_ABYTES);
  const int result =
      crypto_aead_chacha20poly1305_ietf_decrypt(plain.data(), nullptr, nullptr, sealed.data(), sealed.size(),
                                                nullptr, 0, Nonce(received_++).data(), receiveKey_.data());
  if (result != 0) return std::nullopt;
  return plain;
}
