// Nobody takes a place on a server before his address has answered. A newcomer knocks, and the answer brings
// him a stamp; the network library hears only of connections that carry a good one. So datagrams with forged
// addresses cost the server a look, and nobody a place.
#pragma once

#include <enet/enet.h>

#include <array>
#include <cstdint>
#include <optional>
#include <span>

// Question and answer have the same form, so that a server sends nobody more than came in his name.
struct Knock {
  // The library takes what begins so for compressed, which nothing is.
  std::array<char, 4> word = {'A', 'h', 'o', 'y'};
  uint32_t line = 0;  // the client's own number for it
  uint32_t stamp = 0;
  int32_t port = 0;  // where there is a place, counted from the port that was asked

  static std::optional<Knock> Read(std::span<const uint8_t> datagram);
  std::span<const uint8_t> Datagram() const { return {reinterpret_cast<const uint8_t*>(this), sizeof *this}; }
};

class Stamps {
 public:
  Stamps();
  // Good for at least ten seconds, and for connections from that address only.
  uint32_t Make(uint32_t address) const { return Make(address, Now()); }
  bool IsGood(uint32_t address, uint32_t stamp) const;

 private:
  static uint64_t Now();  // in steps of ten seconds
  uint32_t Make(uint32_t address, uint64_t time) const;

  std::array<uint8_t, 16> secret_;
};

// What opens a connection. Whoever hears no answer sends it again, with the same number.
struct Opening {
  uint32_t stamp = 0;
  uint32_t number = 0;  // as the library keeps it
};
// Nothing for any other datagram.
std::optional<Opening> OpeningIn(std::span<const uint8_t> datagram);

// What the library keeps for a connection is bounded by bytes, but not the number of packets that wait for an
// earlier one, nor the list of a packet's parts. Players' programs never come near these bounds.
bool IsModest(const ENetHost& host, std::span<const uint8_t> datagram);
