// The real network: reliable UDP, every frame sealed. Sockets and sealing run on threads of their own, so the
// game's thread only hands over buffers.
//
// One socket serves a few thousand players at most, so a server listens on several ports in a row: the first
// fills up, then it sends newcomers on to the emptiest of the others.
//
// A player comes in step by step. He knocks, and the answer brings him a stamp and a port (net/Knock.h). With
// these he opens a connection and takes a place (net/Newcomers.h). Both sides exchange keys (net/Sealing.h),
// and only now the game hears of him. Once he has signed in, his place is given to nobody else.
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "net/Sealing.h"
#include "net/Transport.h"

struct UdpServerSetup {
  int port = 7777;
  int ports = 4;         // port … port + 3
  size_t places = 2000;  // on each of them
  // For a newcomer's first word. His line may stand still as long as anybody's, and where places are short he
  // gives way before.
  std::chrono::seconds longestUntilHello{20};
  KeyPair key;
};
// Throws std::runtime_error when a port is taken.
std::unique_ptr<ServerTransport> ListenOnUdp(const UdpServerSetup& setup);

struct UdpClientSetup {
  std::string host;
  int port = 7777;
  // The server's public key; without it any server is believed.
  std::optional<std::string> serverKey;
};
std::unique_ptr<ClientTransport> ConnectByUdp(const UdpClientSetup& setup);

// Bots by the thousand: connects up to so many clients of this process on one socket and its thread.
using UdpConnector = std::function<std::unique_ptr<ClientTransport>(const UdpClientSetup&)>;
UdpConnector ShareUdpSocket(size_t clients);
