// What a bot can write down beside whatever else it does, or over and over in place of playing.
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "game/combat/Combatant.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerRankOnline.h"

namespace {

Routine SampleSpeed(LoadTestMode::Bot& bot) {
  const auto place = [] { return OfOwnShip<ShipMovement>()->object().position().Flat(); };
  while (true) {
    const double start = Clock::Current().RealTime();
    float way = 0;
    while (Clock::Current().RealTime() < start + 0.5) {
      const Vec2 last = OfOwnShip<ShipMovement>() ? place() : Vec2();
      co_await NextFrame{};
      if (OfOwnShip<ShipMovement>()) way += Distance(last, place());
    }
    const auto* ship = OfOwnShip<ShipMovement>();
    if (!ship) continue;
    bot.Row("clientspeed", "{:.3f} formula={:.3f} flat={} speedMul={} timed={}",
            way / (Clock::Current().RealTime() - start), ship->GetMoveSpeed(), ship->flatSpeedBonus,
            ship->speedMultiplier, ship->timedBuffSpeedMultiplier);
  }
}

}  // namespace

void StartWatching(LoadTestMode::Bot& bot) {
  const CommandLine& words = Program::Current().commandLine;
  if (words.Has("-speedsample")) SampleSpeed(bot);
  if (!words.Has("-popuplog")) return;
  Combatant::ImpactSeen().Subscribe(bot, [&bot](Combatant&, const Combatant::Impact& impact) {
    bot.Row("popup", "{} damage={}", ToUnixMilliseconds(Clock::Current().UtcNow()), impact.damage);
  });
}

Routine ProbeRank(LoadTestMode::Bot& bot) {
  while (true) {
    const auto& rank = *OfOwnShip<PlayerRankOnline>();
    bot.Row("rank_probe", "{} icon={}", rank.rankId, rank.RankIcon());
    co_await RealSeconds{2};
  }
}

Routine ProbeQuests(LoadTestMode::Bot& bot) {
  TopBarDrawers::Press("QuestButton");
  while (true) {
    co_await RealSeconds{2};
    std::string active;
    for (const auto& [id, progress] : OfOwnShip<PlayerQuestOnline>()->activeQuests) active += id + ' ';
    bot.Row("quest_panel", "lvl{} active={} rows={}", OfOwnShip<PlayerLevelOnline>()->currentLevel, active,
            Seen::Read(Seen::Find("QuestWindowV2")));
  }
}
