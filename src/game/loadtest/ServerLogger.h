// Writes what a load-test server does into a table, one row a second: server_<time of day>.csv. And gives
// each bot, once, what it needs to fight and trade.
#pragma once

#include <set>
#include <vector>

#include "engine/Component.h"
#include "engine/FrameCost.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/loadtest/TableFile.h"

class LoadTestMode::ServerLogger : public Component {
 public:
  ServerLogger();
  void OnCreate() override;
  void OnFrame() override;

 private:
  void WriteRow();
  static void UseFakeIps();
  static void Arm(const Object& ship);

  std::set<int32_t> armed_;  // accounts
  TableFile table_;
  std::vector<FrameCost> frames_;
  FrameCost dearest_;  // the one for which the thread computed longest
  uint64_t bytesIn_ = 0, bytesOut_ = 0;
  double nextRow_ = 0;
};
