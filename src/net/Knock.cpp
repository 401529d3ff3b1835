#include "net/Knock.h"

#include <sodium.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <stdexcept>

namespace {

struct Header {
  uint16_t number;  // of the connection, as the receiver counts
  size_t size;
};
std::optional<Header> ReadHeader(std::span<const uint8_t> datagram) {
  if (datagram.size() < sizeof(ENetProtocolHeader)) return std::nullopt;
  const auto first = static_cast<uint16_t>(datagram[0] << 8 | datagram[1]);
  return Header{static_cast<uint16_t>(first & ENET_PROTOCOL_MAXIMUM_PEER_ID),
                first & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME ? sizeof(ENetProtocolHeader)
                                                            : sizeof(ENetProtocolHeader::peerID)};
}

}  // namespace

std::optional<Knock> Knock::Read(std::span<const uint8_t> datagram) {
  Knock knock;
  if (datagram.size() != sizeof knock || std::memcmp(datagram.data(), &knock.word, sizeof knock.word) != 0)
    return std::nullopt;
  std::memcpy(&knock, datagram.data(), sizeof knock);
  return knock;
}

// ---- Stamps

Stamps::Stamps() {
  if (sodium_init() < 0) throw std::runtime_error("the machine has no source of random bytes");
  randombytes_buf(secret_.data(), secret_.size());
}

uint64_t Stamps::Now() {
  using namespace std::chrono;
  return static_cast<uint64_t>(steady_clock::now().time_since_epoch() / seconds(10));
}

uint32_t Stamps::Make(uint32_t address, uint64_t time) const {
  const uint64_t of[] = {address, time};
  std::array<uint8_t, crypto_shorthash_BYTES> hash;
  crypto_shorthash(hash.data(), reinterpret_cast<const uint8_t*>(of), sizeof of, secret_.data());
  uint32_t stamp;
  std::memcpy(&stamp, hash.data(), sizeof stamp);
  return stamp | 1;  // 0 is none
}

bool Stamps::IsGood(uint32_t address, uint32_t stamp) const {
  const uint64_t now = Now();
  return stamp == Make(address, now) || stamp == Make(address, now - 1);
}

std::optional<Opening> OpeningIn(std::span<const uint8_t> datagram) {
  const auto header = ReadHeader(datagram);
  if (!header || header->number != ENET_PROTOCOL_MAXIMUM_PEER_ID) return std::nullopt;
  ENetProtocolConnect connect;
  if (datagram.size() < header->size + sizeof connect) return Opening{};
  std::memcpy(&connect, datagram.data() + header->size, sizeof connect);
  return Opening{ntohl(connect.data), connect.connectID};
}

// ---- Modesty

bool IsModest(const ENetHost& host, std::span<const uint8_t> datagram) {
  constexpr int kMostAhead = 1000;
  constexpr uint32_t kMostParts = 256;
  const auto header = ReadHeader(datagram);
  if (!header || header->number >= host.peerCount) return false;
  const ENetPeer& peer = host.peers[header->number];
  if (peer.channelCount == 0) return true;  // it is being closed, and takes nothing more
  const auto isFarAhead = [&](uint16_t number) {
    // Those behind were sent again, because their confirmation was lost.
    return static_cast<int16_t>(ntohs(number) - peer.channels[0].incomingReliableSequenceNumber) > kMostAhead;
  };
  for (size_t at = header->size; at < datagram.size();) {
    const size_t left = datagram.size() - at;
    ENetProtocol command{};
    std::memcpy(&command, datagram.data() + at, std::min(left, sizeof command));
    const auto kind = static_cast<enet_uint8>(command.header.command & ENET_PROTOCOL_COMMAND_MASK);
    const size_t size = kind < ENET_PROTOCOL_COMMAND_COUNT ? enet_protocol_command_size(kind) : 0;
    if (size == 0 || size > left) return false;
    at += size;
    if (kind == ENET_PROTOCOL_COMMAND_SEND_RELIABLE) {
      if (isFarAhead(command.header.reliableSequenceNumber)) return false;
      at += ntohs(command.sendReliable.dataLength);
    } else if (kind == ENET_PROTOCOL_COMMAND_SEND_FRAGMENT) {
      if (isFarAhead(command.sendFragment.startSequenceNumber)) return false;
      if (ntohl(command.sendFragment.fragmentCount) > kMostParts) return false;
      at += ntohs(command.sendFragment.dataLength);
    } else if (kind == ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE ||
               kind == ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED ||
               kind == ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT) {
      return false;  // nobody here speaks unreliably
    }
  }
  return true;
}
