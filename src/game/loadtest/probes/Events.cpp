#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/events/PlayerEventPuzzleOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/progression/view/LoginBonusPanelUI.h"

namespace {

std::vector<NpcIdentityOnline*> Near(std::string_view name, float reach) {
  std::vector<NpcIdentityOnline*> found;
  const Vec2 place = Network::Current().localPlayer()->object().position().Flat();
  for (auto* npc : Scene::Current().All<NpcIdentityOnline>()) {
    if (npc->InternalName() == name && npc->currentHp > 0 &&
        Distance(place, npc->object().position().Flat()) < reach)
      found.push_back(npc);
  }
  return found;
}

const PlayerEventPuzzleOnline& Puzzle() {
  return *OfOwnShip<PlayerEventPuzzleOnline>();
}

}  // namespace

// A picture whenever the ship sails another way, or its sails are torn.
Routine ProbeFreedom(LoadTestMode::Bot& bot) {
  co_await RealSeconds{5};
  Scene::Current().First<LoginBonusPanelUI>()->Close();
  std::string last;
  int shots = 0;
  Vec2 before;
  for (const double end = Clock::Current().RealTime() + 400;
       Clock::Current().RealTime() < end && shots < 8;) {
    co_await RealSeconds{0.3};
    const auto ships = Near("Freedom", 25);
    if (ships.empty()) {
      if (shots > 0) break;
      continue;
    }
    const Vec2 place = ships[0]->object().position().Flat(), way = place - std::exchange(before, place);
    if (Distance({}, way) < 0.05f || Distance({}, way) > 2) continue;
    const std::string look = fmt::format("{}-{}{}", way.y > 0 ? "up" : "down", way.x > 0 ? "right" : "left",
                                         ships[0]->LooksDamaged() ? "-torn" : "");
    if (std::exchange(last, look) == look) continue;
    bot.Row("freedom_ui_shot", "{} {} hp={}/{} name={}", ++shots, look, ships[0]->currentHp, ships[0]->maxHp,
            ships[0]->FighterName());
    co_await bot.Shot(fmt::format("freedom_{}_{}.png", shots, look));
  }
  bot.Row("freedom_ui_done", "{}", shots);
}

Routine ProbeHalloween(LoadTestMode::Bot& bot) {
  co_await bot.WaitUntil([] { return Near("Skull", 30).size() > 5; }, 600);
  Scene::Current().First<LoginBonusPanelUI>()->Close();
  co_await RealSeconds{1};
  bot.Row("halloween_ui_minions_seen", "{}", Near("Skull", 30).size());
  co_await bot.Shot("halloween_minions.png");
  co_await bot.WaitUntil([] { return Puzzle().PieceTotal() > 0; }, 60);
  TopBarDrawers::Press("EventPuzzleButton");
  for (int32_t pieces = 1; pieces <= PlayerEventPuzzleOnline::PieceCount; ++pieces) {
    const std::function<bool()> isThere = [pieces] { return Puzzle().PieceTotal() >= pieces; };
    co_await bot.WaitUntil(isThere, 60);
    co_await RealSeconds{1};
    bot.Row("halloween_ui_pieces", "{} panelOpen={}", Puzzle().PieceTotal(),
            Seen::Find("EventPuzzlePanelUI") != nullptr);
    co_await bot.Shot(fmt::format("halloween_puzzle_{}.png", pieces));
  }
  bot.Row("halloween_ui_claim_ready", "interactable={} label={}",
          Seen::CanPress("EventPuzzlePanelUI/ClaimButton"),
          Seen::Read(Seen::Find("EventPuzzlePanelUI/ClaimButton")));
  co_await bot.Click("EventPuzzlePanelUI/ClaimButton", 2.5);
  bot.Row("halloween_ui_claimed", "claimed={} interactable={}", Puzzle().claimed,
          Seen::CanPress("EventPuzzlePanelUI/ClaimButton"));
  co_await bot.Shot("halloween_puzzle_claimed.png");
  bot.Row("halloween_ui_done", "{}", true);
}
