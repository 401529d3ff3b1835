// Clients that only listen, for what a server's own thread costs with so many of them.
#pragma once

#include "net/Transport.h"

class Listeners : public ServerTransport {
 public:
  explicit Listeners(int count, int inAFrame = 20) : count_(count), inAFrame_(inAFrame) {}
  void Poll(std::vector<TransportEvent>& events) override {
    events.clear();
    for (int i = 0; i < inAFrame_ && joined_ < count_; ++i) {
      ++joined_;
      events.push_back({TransportEvent::Connected, joined_, {}, "listener"});
      events.push_back({TransportEvent::Received, joined_, {1, 2}, {}});  // the online scene stands
    }
  }
  void Send(int, std::span<const uint8_t> frame) override { bytes += frame.size(); }
  void Disconnect(int) override {}
  std::string Describe() const override { return "listeners"; }

  size_t bytes = 0;  // that they have been sent

 private:
  int count_, inAFrame_, joined_ = 0;
};
