// What carries bytes between server and clients: frames, reliable and in order. Those that had to wait for a
// slow line may arrive as one. The real one is UdpTransport; tests use MemoryTransport.
#pragma once

#include <string>
#include <vector>

#include "net/Wire.h"

struct TransportEvent {
  enum Kind { Connected, Received, Disconnected } kind;
  int connection = 0;  // 0 on a client, whose only connection is the server
  Bytes data;
  std::string address;  // of the other side, when connected
};

class ServerTransport {
 public:
  virtual ~ServerTransport() = default;
  // Puts what has happened since the last call in the place of what the list held.
  virtual void Poll(std::vector<TransportEvent>& events) = 0;
  // It may wait for Flush.
  virtual void Send(int connection, std::span<const uint8_t> frame) = 0;
  virtual void Flush() {}
  // Whether frames to this client wait for one another anyway. Then every other tick is enough for them.
  virtual bool GathersFrames(int) const { return false; }
  // What was sent before still arrives. The end is reported by a later Poll.
  virtual void Disconnect(int connection) = 0;
  // Its player has signed in. Others may lose their places to newcomers.
  virtual void KeepPlace(int) {}
  // For the operator's log: "UDP 7777-7780".
  virtual std::string Describe() const = 0;
};

class ClientTransport {
 public:
  virtual ~ClientTransport() = default;
  // Puts what has happened since the last call in the place of what the list held.
  virtual void Poll(std::vector<TransportEvent>& events) = 0;
  virtual void Send(Bytes frame) = 0;
  virtual void Disconnect() = 0;
};
