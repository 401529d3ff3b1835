// A captain without a player: connects, signs in with its bot token, sails about, buys and fights pirates.
// Everything it does is a request like a player's. The number decides its account and its choices, so a run
// can be repeated.
#pragma once

#include <functional>
#include <memory>

#include "base/Random.h"
#include "engine/Routine.h"
#include "game/loadtest/LoadTestMode.h"
#include "net/Transport.h"

class NetworkIdentity;

class LoadTestMode::Bot : public Component {
 public:
  explicit Bot(int32_t number);

  // The way to the server; a measurement with thousands of bots, or a test, sets its own.
  std::function<std::unique_ptr<ClientTransport>()> connect;
  // What it does at sea, each frame. Without one it does all that by itself.
  std::function<void(NetworkIdentity& me)> play;
  double connectCalledAt = -1;  // in real time; below 0 before the first call

  void OnFrame() override;

  // ---- For scenarios that use the windows as a player does
  // A left click on exactly that element; what does not accept input ignores it.
  static void ClickUi(Object& element);
  // The screen as it is after this frame, as a PNG file in the load test's folder. Wait for it.
  Routine Shot(std::string fileName);

 private:
  void Connect();
  void Act(NetworkIdentity& me);
  void FitCannons(NetworkIdentity& me);
  bool TryStaffCommand(NetworkIdentity& me);
  bool Buy(NetworkIdentity& me);
  bool Attack(NetworkIdentity& me);

  int32_t number_;
  Random random_;
  double start_, nextConnectTry_ = 0, nextAction_ = 0;
  bool hasConnected_ = false, hasTriedStaffCommand_ = false;
};
