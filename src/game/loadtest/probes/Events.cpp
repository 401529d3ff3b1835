#include <cmath>
#include <numbers>

#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/events/PlayerEventPuzzleOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/sea/ships/ShipSpriteController.h"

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

// Where its picture points, and whether that has torn sails.
std::string LookOf(const NpcIdentityOnline& ship) {
  const auto* picture = ship.object().GetBelow<ShipSpriteController>();
  if (!picture) return "?";
  const float heading = picture->Heading() * std::numbers::pi_v<float> / 180;
  return fmt::format("{}-{}{}", std::sin(heading) > 0 ? "up" : "down",
                     std::cos(heading) > 0 ? "right" : "left", picture->isDamaged() ? "-torn" : "");
}

const PlayerEventPuzzleOnline& Puzzle() {
  return *OfOwnShip<PlayerEventPuzzleOnline>();
}

}  // namespace

// A picture whenever the ship sails another way, or its sails are torn.
Routine ProbeFreedom(LoadTestMode::Bot& bot) {
  co_await RealSeconds{5};
  CloseWelcome();
  const Object* puzzle = Scene::Current().FindByName("EventPuzzleButton", Object::Which::All);
  bot.Row("freedom_ui_halloween_button", "active={}", puzzle && puzzle->IsActiveSelf());
  std::string last;
  int shots = 0;
  for (const double end = Clock::Current().RealTime() + 400;
       Clock::Current().RealTime() < end && shots < 8;) {
    co_await RealSeconds{0.3};
    const auto ships = Near("Freedom", 25);
    if (ships.empty()) {
      if (shots > 0) break;
      continue;
    }
    const std::string look = LookOf(*ships[0]);
    if (std::exchange(last, look) == look) continue;
    bot.Row("freedom_ui_shot", "{} sprite={} hp={}/{} name={}", ++shots, look, ships[0]->currentHp,
            ships[0]->maxHp, ships[0]->FighterName());
    co_await bot.Shot(fmt::format("freedom_{}_{}.png", shots, look));
  }
  bot.Row("freedom_ui_done", "{}", shots);
}

Routine ProbeHalloween(LoadTestMode::Bot& bot) {
  co_await bot.WaitUntil([] { return Near("Skull", 30).size() > 5; }, 600);
  CloseWelcome();
  co_await RealSeconds{1};
  bot.Row("halloween_ui_minions_seen", "{}", Near("Skull", 30).size());
  co_await bot.Shot("halloween_minions.png");
  co_await bot.WaitUntil([] { return Puzzle().PieceTotal() > 0; }, 60);
  TopBarDrawers::Press("EventPuzzleButton");
  for (int32_t pieces = 1; pieces <= PlayerEventPuzzleOnline::PieceCount; ++pieces) {
    const std::function<bool()> isThere = [pieces] { return Puzzle().PieceTotal() >= pieces; };
    co_await bot.WaitUntil(isThere, 60);
    co_await RealSeconds{1};
    bot.Row("halloween_ui_pieces", "{} mask={} panelOpen={}", Puzzle().PieceTotal(), Puzzle().pieceMask,
            Seen::Find("EventPuzzlePanelUI") != nullptr);
    co_await bot.Shot(fmt::format("halloween_puzzle_{}.png", pieces));
  }
  if (!Puzzle().IsComplete()) throw std::runtime_error("timeout");
  bot.Row("halloween_ui_claim_ready", "interactable={} label={}",
          Seen::CanPress("EventPuzzlePanelUI/ClaimButton"),
          Seen::Read(Seen::Find("EventPuzzlePanelUI/ClaimButton")));
  co_await bot.Shot("halloween_puzzle_ready.png");
  co_await bot.Click("EventPuzzlePanelUI/ClaimButton", 2.5);
  bot.Row("halloween_ui_claimed", "claimed={} interactable={} label={}", Puzzle().claimed,
          Seen::CanPress("EventPuzzlePanelUI/ClaimButton"),
          Seen::Read(Seen::Find("EventPuzzlePanelUI/ClaimButton")));
  co_await bot.Shot("halloween_puzzle_claimed.png");
  std::string quests;
  for (const auto& [id, progress] : OfOwnShip<PlayerQuestOnline>()->activeQuests) quests += ' ' + id;
  bot.Row("halloween_ui_done", "quests={}", quests);
  co_await RealSeconds{20};
  Program::Current().Quit();
}
