// A part of the game that a load-test server plays through by itself, with bots that are at sea. Each step
// writes a row, "key,value", with what came of it and, in the same text, what should have:
//
//   Routine PlaySkins(Scenario& scenario) {
//     co_await scenario.BotsJoin(1, 8);
//     scenario.Row("1_hull", "hp={} (expect 5000)", scenario.Of<PlayerStatsOnline>(0).maxHp);
//     scenario.Done();
//   }
//
// Each has a file of its own below scenarios/ and a line in the table of Scenario.cpp, and starts by its
// switch: corvane server -loadtest -skintest. build/dev/scenario plays any of them with the bots it needs.
// What it throws is its last row, "error". It also ends when a bot leaves, so what it has of their ships
// stays valid.
#pragma once

#include "base/Files.h"
#include "base/Format.h"
#include "engine/LineWriter.h"
#include "engine/Object.h"
#include "engine/Routine.h"
#include "game/loadtest/RowText.h"

class NpcIdentityOnline;

class Scenario : public Component {
 public:
  using Play = Routine (*)(Scenario& scenario);
  // Those whose switch is on the command line, side by side.
  static void StartAll(Object& object);

  Scenario(std::string_view file, Play play);

  // ---- Rows
  template <class... Values>
  void Row(std::string_view key, RowFormat<Values...> text, const Values&... values) {
    rows_.Add(file_, RowText::Line(key, fmt::format(text, RowText::Of(values)...)));
  }
  void Done() { Row("done", "{}", true); }
  // For a table beside the rows.
  void AddTo(std::string_view file, std::string_view line);

  // ---- Bots. The first is number 0, whatever its number on the command line (-trophybot)
  // Ends the scenario when they do not come within five minutes. They get some time to settle.
  Routine BotsJoin(int32_t count, double settleSeconds);
  // From now on the scenario goes on without that one.
  void MayLeave(int32_t bot);
  int32_t FirstBot() const;
  int32_t Account(int32_t bot) const;
  bool IsAtSea(int32_t bot) const;
  Object& Ship(int32_t bot) const;
  template <class Part>
  Part& Of(int32_t bot) const {
    return *Ship(bot).template Get<Part>();
  }

  // ---- What many need
  // On the water nearest to that place. Says whether it was allowed.
  bool Teleport(int32_t bot, int32_t mapNumber, int32_t mapLayer, Vec2 place) const;
  // The open water in the middle of a map.
  static Vec2 MiddleOf(int32_t mapNumber, int32_t mapLayer);
  // The nearest ship of that name on the bot's map; any for an empty one. They come into the world where
  // captains are: one is brought if none did.
  NpcIdentityOnline& FindNpc(int32_t bot, const std::string& name) const;
  // Of pirates, for some seconds: they fire at captains, too.
  void ClearMapAround(int32_t bot) const;
  // With its strongest cannons, and so much shot that it never runs out.
  void Arm(int32_t bot) const;
  // So much that nothing sinks it.
  void Harden(int32_t bot, int32_t hp) const;

  bool HasEnded() const { return hasStarted_ && !run_.IsRunning(); }

  void OnStart() override {
    hasStarted_ = true;
    run_ = Run();
  }
  void OnFrame() override;

 private:
  Routine Run();

  const Path file_;
  const Play play_;
  LineWriter rows_;
  Routine run_;
  bool hasStarted_ = false;
  std::vector<Ref<Object>> ships_;  // of the bots that have joined
};
