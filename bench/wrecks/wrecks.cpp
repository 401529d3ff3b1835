// How captains fare who were sunk and go "Back to Sea" with what is left of their hull: how many sink again
// within a minute, of those who flee and mend, and of those who do nothing.
//
//   bench_wrecks [captains] [map ...]
#include <cstdio>
#include <thread>
#include <vector>

#include "base/Numbers.h"
#include "base/Random.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Resources.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/loadtest/BotCaptain.h"
#include "support/AtSea.h"
#include "support/GrownCaptain.h"

namespace {

struct Fates {
  int fled = 0, lay = 0;  // who sank again
};

class Wrecks {
 public:
  Wrecks(int32_t mapNumber, int captains) : map_(mapNumber), captains_(captains) {}

  Fates Sail(const Career& career) {
    Program program({.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}, .showsInterface = false});
    const Program::Use use(program);
    program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
    program.random = std::make_unique<Random>(7);
    ComeToSea("Ali");
    GrowTo(map_, career.Level(map_).start);
    OfOwnShip<PlayerAfkLogoutWatcher>()->SetEnabled(false);
    Fates fates;
    for (int i = 0; i < captains_; ++i) {
      fates.fled += SinksAgain(true);
      fates.lay += SinksAgain(false);
    }
    return fates;
  }

 private:
  bool SinksAgain(bool flees) const {
    constexpr double kAmongThem = 10, kMinute = 60, kStep = 0.25;
    auto& stats = *OfOwnShip<PlayerStatsOnline>();
    stats.ServerAdminRestoreFull();
    OfOwnShip<ShipMovement>()->ServerPlaceOnMap(map_, 1, MapGridLayout::Instance()->RandomPlace(map_, 1));
    ::Sail(kAmongThem);
    stats.ServerTakeDamage(INT32_MAX, nullptr, true);
    ::Sail(2);
    stats.CmdRequestRespawn();
    BotCaptain captain;
    captain.tell = [](const std::string&) {};
    for (double time = 0; time < kMinute && !stats.isDead; time += kStep) {
      if (flees) captain.Act();
      ::Sail(kStep);
    }
    return stats.isDead;
  }

  const int32_t map_;
  const int captains_;
};

}  // namespace

int main(int count, char** words) {
  const int captains = count > 1 ? ParseInt(words[1]).value_or(30) : 30;
  std::vector<int32_t> maps;
  for (int i = 2; i < count; ++i) maps.push_back(ParseInt(words[i]).value_or(1));
  if (maps.empty()) maps = {4, 8, 12};
  const Career career = PlayCareer(LoadCatalogues(Resources({Path(CORVANE_SOURCE_DIR) / "content"})));
  std::vector<std::jthread> threads;
  for (const int32_t map : maps) {
    threads.emplace_back([&career, map, captains] {
      const Fates fates = Wrecks(map, captains).Sail(career);
      std::printf("map %d, of %d each: %d sank again who fled, %d who did nothing\n", map, captains,
                  fates.fled, fates.lay);
    });
  }
}
