// New captains who do what the quests say, with a player's own means and at a player's pace, each on a host
// whose clock runs ahead. Prints when what happened, so that one sees where captains wait or do not know what
// to do; then each level's time, gold and losses beside what the designers' tables promise. Fails when these
// are further apart than a quarter. Who starts on a later level has what the tables promise until then:
//   newcomer [level to reach] [captains] [most hours] [level to start on]
// Level 12 has no end; "newcomer 13 2 10 12" plays the hours that the tables are measured with.
#include <array>
#include <cmath>
#include <cstdio>
#include <numeric>
#include <thread>
#include <vector>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "common/content/Catalogues.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/combat/CombatRange.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/ShipAttackPower.h"
#include "game/loadtest/BotCaptain.h"
#include "game/server/ServerRestartManager.h"
#include "support/AtSea.h"
#include "support/GrownCaptain.h"

namespace {

struct LevelStory {
  double hours = 0, gold = 0, hull = 0;  // gold earned after paying for shot and harpoons; hit points lost
  double repairs = 0;                    // hours of them
  int32_t sunk = 0;
  int32_t shots = 0, shotsFromAfar = 0;  // at the captain; the latter from beyond the own guns
};
using Story = std::array<LevelStory, kMaxLevel>;

class Newcomer {
 public:
  explicit Newcomer(int number) : number_(number) {
    captain_.tell = [this](const std::string& what) { Say(what); };
  }

  Story Play(int32_t first, const CareerStart& start, int32_t goal, double mostHours) {
    const Path source = CORVANE_SOURCE_DIR;
    const TemporaryFolder folder;
    Program program(
        {.dataFolder = folder.path(), .resourceFolders = {source / "content"}, .showsInterface = false});
    const Program::Use use(program);
    program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
    program.random = std::make_unique<Random>(6 + number_);
    ComeToSea("Captain" + std::to_string(number_));
    Sail(8);  // until the gifts of the day have come
    ServerRestartManager::Instance()->StopAllRoutines();  // nobody goes ashore at nine
    if (first > 1) GrowTo(first, start);
    Combatant::ShotSeen().SubscribeForever(
        [this](const Combatant& by, const Combatant::Shot& shot) { CountShot(by, shot); });
    for (const auto& entry : ServerAuditLog::Current().Since(0, 500, {})) lastEvent_ = entry.id;
    Say("comes to sea");
    const auto level = [] { return OfOwnShip<PlayerLevelOnline>()->currentLevel.Get(); };
    for (double hours = 0; hours < mostHours && level() < goal; hours += kStep / 3600) {
      OfOwnShip<PlayerAfkLogoutWatcher>()->SetEnabled(false);
      captain_.Act();
      Sail(kStep);
      Count(story_[level() - 1]);
    }
    Say("goes ashore");
    return story_;
  }

 private:
  static constexpr double kStep = 0.3;

  void Say(const std::string& what) const {
    const auto seconds = static_cast<int>(Clock::Current().GameTime());
    std::printf("%d  %3d:%02d  level %d  %9s XP  %9s gold  %3d cannons  %s\n", number_, seconds / 60,
                seconds % 60, OfOwnShip<PlayerLevelOnline>()->currentLevel.Get(),
                Format("{0:N0}", OfOwnShip<PlayerLevelOnline>()->questXp.Get()).c_str(),
                Format("{0:N0}", OfOwnShip<PlayerWalletOnline>()->gold.Get()).c_str(),
                static_cast<int>(OfOwnShip<PlayerCannonInventoryOnline>()->TotalEquipped()), what.c_str());
  }

  void Count(LevelStory& level) {
    level.hours += kStep / 3600;
    if (OfOwnShip<PlayerRepairOnline>()->isRepairing) level.repairs += kStep / 3600;
    const auto& stats = *OfOwnShip<PlayerStatsOnline>();
    level.hull += std::max(0, std::exchange(hp_, stats.currentHp.Get()) - stats.currentHp.Get());
    level.sunk += !std::exchange(wasDead_, stats.isDead.Get()) && stats.isDead;
    const auto isSupply = [](const ServerAuditLog::Entry& entry) {
      const std::string what = ServerAuditLog::ExtractDataString(entry.dataJson, "det");
      const auto names = [&what](const auto& goods) { return what.starts_with(goods.displayName + " x"); };
      return std::ranges::any_of(Content().ammunition, names) ||
             std::ranges::any_of(Content().harpoons, names);
    };
    for (const auto& entry : ServerAuditLog::Current().Since(lastEvent_, 500, {.unit = "gold"})) {
      lastEvent_ = entry.id;
      if (entry.delta > 0 || isSupply(entry)) level.gold += static_cast<double>(entry.delta);
    }
  }

  void CountShot(const Combatant& by, const Combatant::Shot& shot) {
    const Object& own = OfOwnShip<PlayerStatsOnline>()->object();
    if (shot.target.Get() != own.Get<NetworkIdentity>()) return;
    const float distance = CombatRange::Distance(own.position().Flat(), by.object().position().Flat());
    LevelStory& level = story_[OfOwnShip<PlayerLevelOnline>()->currentLevel - 1];
    ++level.shots;
    level.shotsFromAfar += distance > ShipAttackPower::Compute(own).bestRange;
  }

  const int number_;
  BotCaptain captain_;
  Story story_{};
  int32_t hp_ = 0;
  bool wasDead_ = false;
  int64_t lastEvent_ = 0;
};

// Says whether it is near what was promised.
bool Compare(const char* what, double lived, double promised) {
  const double part = promised > 0 ? lived / promised - 1 : 0;
  std::printf("  %s %s of %s (%+.0f %%)", what, Format("{0:N1}", lived).c_str(),
              Format("{0:N1}", promised).c_str(), part * 100);
  return std::abs(part) <= 0.25;
}

}  // namespace

int main(int count, char** words) {
  const auto word = [&](int i, int otherwise) {
    return count > i ? ParseInt(words[i]).value_or(otherwise) : otherwise;
  };
  const int goal = word(1, 5), captains = word(2, 3), mostHours = word(3, 6), first = word(4, 1);
  const Career career = PlayCareer(LoadCatalogues(Resources({Path(CORVANE_SOURCE_DIR) / "content"})));
  std::vector<Story> stories(captains);
  {
    std::vector<std::jthread> threads;
    for (int i = 0; i < captains; ++i)
      threads.emplace_back(
          [&, i] { stories[i] = Newcomer(i + 1).Play(first, career.Level(first).start, goal, mostHours); });
  }
  bool isAsPromised = true;
  for (int32_t level = first; level < goal; ++level) {
    const auto average = [&](auto LevelStory::*part) {
      double sum = 0;
      for (const Story& story : stories) sum += static_cast<double>(story[level - 1].*part);
      return sum / captains;
    };
    const LevelPlay& promise = career.Level(level);
    std::printf("level %d:", level);
    isAsPromised &= Compare("minutes", average(&LevelStory::hours) * 60, promise.hours * 60);
    isAsPromised &=
        Compare("thousand gold", average(&LevelStory::gold) / 1000, promise.Gold() * promise.hours / 1000);
    isAsPromised &= Compare("thousand HP lost", average(&LevelStory::hull) / 1000, promise.hullLost / 1000);
    const double repairs = average(&LevelStory::repairs) / average(&LevelStory::hours);
    std::printf("  repairs %.0f %% of the time, sunk %.1f times, %.0f of %.0f shots from beyond its guns\n",
                repairs * 100, average(&LevelStory::sunk), average(&LevelStory::shotsFromAfar),
                average(&LevelStory::shots));
  }
  return isAsPromised ? 0 : 1;
}
