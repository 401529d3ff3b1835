// One client, as the server sees it. Hold it by Ref: it goes with the client.
#pragma once

#include <array>
#include <deque>
#include <string>

#include "base/Log.h"
#include "engine/Ref.h"
#include "net/Observer.h"
#include "net/Wire.h"

class Network;
class NetworkIdentity;
struct CallInfo;

class Connection : public Referable {
 public:
  int number() const { return number_; }
  const std::string& address() const { return address_; }
  // The player on the same machine, in the same program.
  bool IsHost() const { return isHost_; }
  bool IsAccepted() const { return accepted_; }
  // The client has loaded the online scene.
  bool IsInScene() const { return inScene_; }
  // The player's own object, or null.
  NetworkIdentity* player() const { return player_.Get(); }
  double roundTripTime() const { return roundTripTime_; }

  // Until the gate is open only commands marked BeforeLogin run; the others wait in order.
  void OpenLoginGate();
  bool IsLoginGateOpen() const { return gateOpen_; }
  // The end is reported in a later frame, never inside this call.
  void Disconnect();

  // A line of the log about this client, unless there are too many of its kind.
  template <class... Arguments>
  void Warn(fmt::format_string<Arguments...> line, Arguments&&... arguments) {
    if (MayWarn(line)) LogWarning(line, std::forward<Arguments>(arguments)...);
  }

 private:
  friend class Network;
  Connection(Network& network, int number, std::string address, bool isHost)
      : network_(network), number_(number), isHost_(isHost), address_(std::move(address)) {}

  // How much of what a command's rule allows it has used.
  struct Allowance {
    const CallInfo* command;
    double usedUntil = 0;
    int dropped = 0;
  };
  bool MayWarn(fmt::string_view line);
  bool Use(const CallInfo& command, bool waits);
  void ReportDrops();

  Network& network_;
  int number_;
  bool isHost_;
  bool accepted_ = false, inScene_ = false, gateOpen_ = false, closing_ = false;
  std::string address_;
  Ref<NetworkIdentity> player_;
  double roundTripTime_ = 0;
  double acceptedAt_ = 0;

  Bytes out_;                                           // what leaves with the next tick
  std::array<std::vector<uint32_t>, kPaces> observed_;  // the seats of what it sees, by pace
  uint32_t toldAt_ = 0;                                 // the tick of its last frame
  std::deque<Bytes> waiting_;                           // commands and messages whose turn has not come
  size_t waitingBytes_ = 0;
  double secondsInFrame_ = 0;  // that its commands and messages have taken
  std::vector<Allowance> allowances_;
  double dropsReportedAt_ = 0;  // when the log tells of what was dropped; 0 when nothing was
  double windowStart_ = 0;      // of the second in which its bytes and calls are counted
  size_t windowBytes_ = 0;
  int windowCalls_ = 0;
};
