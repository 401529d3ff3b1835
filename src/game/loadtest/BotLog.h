// What a bot's player would have seen of the line and the sea: bot_007.csv has a row a second,
// bot_007_events.csv the moments that count.
#pragma once

#include "engine/Component.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/loadtest/TableFile.h"

class LoadTestMode::BotLog : public Component {
 public:
  explicit BotLog(int32_t number);
  void OnFrame() override;

  // One whole line: "connected,12.5,".
  void AddEvent(std::string_view line) { events_.Add(line); }

 private:
  void NoteConnection();
  void WriteRow();
  // Of a line without a captain: how long its way is, and how much that varies.
  void WriteProbeRow();

  TableFile seconds_, events_;
  double start_, nextRow_ = 0, roundTrip_ = 0;  // in milliseconds, the last that was measured
  double variance_ = 0;                         // of the round trip, in milliseconds squared
  bool hasConnected_ = false, hasRoundTrip_ = false, hasLost_ = false;
};
