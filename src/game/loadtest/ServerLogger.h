// Writes what a load-test server does into a table, one row a second: server_<time of day>.csv.
#pragma once

#include <vector>

#include "engine/Component.h"
#include "engine/FrameCost.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/loadtest/TableFile.h"

class LoadTestMode::ServerLogger : public Component {
 public:
  ServerLogger();
  void OnFrame() override;

 private:
  void WriteRow();
  static void UseFakeIps();

  TableFile table_;
  std::vector<FrameCost> frames_;
  uint64_t bytesIn_ = 0, bytesOut_ = 0;
  double nextRow_ = 0;
};
