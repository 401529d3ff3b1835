// A network within one process, for tests and measurements. It keeps what a bad line does to a reliable
// stream: delay, jitter, and a lost packet that holds up all that follow it.
#pragma once

#include <memory>

#include "base/Random.h"
#include "net/Transport.h"

class MemoryNetwork {
 public:
  struct Line {
    double delay = 0;   // seconds, one way
    double jitter = 0;  // up to so much more
    double loss = 0;    // 0.05 for one packet in twenty
  };

  MemoryNetwork();
  Line line;
  bool gathersFrames = false;  // as for many clients

  std::unique_ptr<ServerTransport> Listen();
  // Without a server there the connection ends at once.
  std::unique_ptr<ClientTransport> Connect(std::string address = "10.0.0.1");
  // Arrivals follow this clock.
  void SetTime(double now);
  // What is lost from now on depends on the seed alone, and not on how much was sent before.
  void SetSeed(uint64_t seed);

  struct Shared;

 private:
  std::shared_ptr<Shared> shared_;
};
