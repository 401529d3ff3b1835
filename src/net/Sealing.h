// Keeps listeners out of a connection, and impostors too when the client knows the server's public key. Each
// connection has keys of its own, made from fresh pairs on both sides and the server's lasting one: whoever
// steals the lasting key later can read nothing that was recorded before.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>

#include "base/Files.h"
#include "net/Wire.h"

struct KeyPair {
  std::array<uint8_t, 32> publicKey{}, secretKey{};

  static KeyPair Make();
  // The server's lasting pair, made at its first start. Only the owner may read the file.
  static KeyPair LoadOrMake(const Path& file);
  std::string PublicText() const;  // what an operator gives to the players
};

class SealedSession {
 public:
  static constexpr size_t kHelloSize = 32, kAnswerSize = 64;

  // ---- Client: send Hello(), then give the answer to Finish. False when the server is another than the
  // expected one.
  Bytes Hello();
  [[nodiscard]] bool Finish(std::span<const uint8_t> answer, const std::optional<std::string>& expectedKey);
  // ---- Server: the answer to a hello, or nothing for one that is none.
  std::optional<Bytes> Answer(std::span<const uint8_t> hello, const KeyPair& lasting);

  bool IsReady() const { return ready_; }
  Bytes Seal(std::span<const uint8_t> plain);
  // Nothing when a byte was changed, or a frame left out or sent twice.
  std::optional<Bytes> Open(std::span<const uint8_t> sealed);

 private:
  using Key = std::array<uint8_t, 32>;
  [[nodiscard]] bool Derive(const Key& peerFresh, const Key& lastingSecretOrPublic, bool isServer,
                            const Key& lastingPublic);

  KeyPair fresh_;
  Key sendKey_{}, receiveKey_{};
  uint64_t sent_ = 0, received_ = 0;
  bool ready_ = false;
};
