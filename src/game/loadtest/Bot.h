// A captain without a player: connects, signs in with its bot token, sails about, buys and fights pirates.
// Everything it does is a request like a player's. The number decides its account and its choices, so a run
// can be repeated.
#pragma once

#include <functional>
#include <memory>

#include "base/Random.h"
#include "engine/Routine.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/loadtest/RowText.h"
#include "net/Transport.h"

class NetworkIdentity;

class LoadTestMode::Bot : public Component {
 public:
  explicit Bot(int32_t number);

  // The way to the server; a measurement with thousands of bots, or a test, sets its own.
  std::function<std::unique_ptr<ClientTransport>()> connect;
  // What it may do in place of playing by itself; probes/Probes.h has them.
  using Probe = Routine (*)(Bot& bot);
  // What it does at sea, each frame. Without one it does all that by itself.
  std::function<void(NetworkIdentity& me)> play;
  double connectCalledAt = -1;  // in real time; below 0 before the first call

  void OnFrame() override;

  // Its probe has ended.
  bool HasProbed() const { return hasProbed_ && !probe_.IsRunning(); }

  // ---- For probes
  template <class... Values>
  void Row(std::string_view key, RowFormat<Values...> text, const Values&... values) {
    AddEvent(RowText::Line(key, fmt::format(text, RowText::Of(values)...)));
  }
  // A left click on exactly that element; what does not accept input ignores it.
  static void ClickUi(Object& element);
  // The same by its name (Seen.h), and then so long for what it does. Nothing happens when it is not seen.
  Routine Click(std::string path, double wait = 1, size_t number = 0);
  // Asked a few times a second, for so long at most.
  Routine WaitUntil(std::function<bool()> condition, double most);
  // The screen as it is after this frame, as a PNG file in the load test's folder. Wait for it.
  Routine Shot(std::string fileName);
  void AddEvent(std::string_view line) const;

 private:
  void Connect();
  // With an account of the website. Its line may break once only.
  Routine SignInForReal(Path file);
  // A line without a captain, to see what it costs.
  Routine HoldLine(double seconds);
  // What it throws is its last row.
  Routine Run(Probe probe);
  void EndProbeWithoutShip();
  void Act(NetworkIdentity& me);
  void FitCannons(NetworkIdentity& me);
  bool TryStaffCommand(NetworkIdentity& me);
  bool Buy(NetworkIdentity& me);
  bool Attack(NetworkIdentity& me);

  int32_t number_;
  Routine probe_;
  Random random_;
  float frameRate_;
  double start_, nextConnectTry_ = 0, nextAction_ = 0;
  bool comesBack_ = true;  // after its line broke
  bool hasConnected_ = false, hasTriedStaffCommand_ = false, hasProbed_ = false, isWatching_ = false;
};
