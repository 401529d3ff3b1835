// Three captains share a fight on a real server, over the real network, each in a whole game of his own:
//   raid <folder> [port]
//
// First they sink an admiral. In the middle of it one loses his line and gets his ship back, and one logs out
// and returns on a new ship. Then the server is killed while they fight the next admiral, and restarted while
// they fight the third. Tells what each was paid, and whether that is what the rules say.
#include <atomic>
#include <cstdio>

#include "RealServer.h"
#include "base/Numbers.h"
#include "common/content/Catalogues.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/combat/CombatRange.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/npc/NpcSpawner.h"
#include "game/server/ServerRestartManager.h"

namespace {

constexpr std::string_view kAdmiral = "Admiral Red Korsar";
constexpr int kCaptains = 3;
constexpr Vec2 kMeeting = {110, 110};

// ---- The server, a process of its own. Signals are its staff: SIGUSR1 brings an admiral to the captains,
// SIGUSR2 asks for a restart

std::atomic<int> asked = 0;

void HearOrders(Program& program) {
  // The handler only notes the number, as little more is allowed inside a signal handler. The work
  // itself is done later, in the program's own turn.
  for (const int signal : {SIGUSR1, SIGUSR2}) std::signal(signal, [](int number) { asked = number; });
  program.networkIn.SubscribeForever([] {
    // Takes the order and clears it in one step, so that each is carried out once. Of two signals
    // that arrive before this turn only the later one is left.
    const int order = asked.exchange(0);
    if (order == SIGUSR1)
      NpcSpawner::Instance()->ServerAdminSpawnBoss(*Content().npcs.Find(kAdmiral), kMeeting, 1, 1);
    if (order == SIGUSR2) ServerRestartManager::Instance()->ServerStartManualRestart(32, "raid");
  });
}

// ---- A captain, with a client of his own

class Captain : public RealCaptain {
 public:
  using RealCaptain::RealCaptain;

  // A wallet that still reads 0 does not count as being at sea. StartServer relies on this before
  // it notes what each captain owned.
  bool IsAtSea() {
    return Here([] {
      const auto* wallet = OfOwnShip<PlayerWalletOnline>();
      return wallet && wallet->gold > 0;
    });
  }
  // Expects a ship: call it only once IsAtSea has been true.
  int64_t Gold() {
    return Here([] { return OfOwnShip<PlayerWalletOnline>()->gold.Get(); });
  }
  // The network id of the ship. SinkTogether compares it before and after an absence to tell the
  // same ship from a new one.
  uint32_t Ship() {
    return Here([] { return Network::Current().localPlayer()->netId(); });
  }

  // The share of its hull that the admiral has left; 0 when there is none to be seen.
  float AdmiralsHull() {
    return Here([] {
      const NpcIdentityOnline* admiral = FindAdmiral();
      return admiral ? static_cast<float>(admiral->currentHp) / static_cast<float>(admiral->maxHp) : 0;
    });
  }
  // One step of the fight, to be repeated: respawn if dead, else choose the target, sail into
  // reach, then fire. Until calls it again and again, so each step may rely on the one before
  // having had time to work.
  void Fight() {
    constexpr float kBeside = 7;
    Here([this] {
      NpcIdentityOnline* admiral = FindAdmiral();
      auto* stats = OfOwnShip<PlayerStatsOnline>();
      if (stats && stats->isDead) return stats->ToServer<&PlayerStatsOnline::CmdRequestRespawn>();
      if (!admiral || !stats) return;
      // Switched off on every call, because a captain may meanwhile have come back on another
      // ship.
      OfOwnShip<PlayerAfkLogoutWatcher>()->SetEnabled(false);
      const Vec2 there = admiral->object().position().Flat();
      auto& targeting = *OfOwnShip<PlayerTargeting>();
      targeting.SelectTarget(admiral);
      // Each captain heads for his own side of the admiral, 7 away: numbers 1, 2 and 3 give 120,
      // 240 and 360 degrees, so they do not crowd one spot.
      if (!targeting.IsTargetInReach())
        SailTo(there + Rotate({kBeside, 0}, 120.0f * static_cast<float>(number())));
      else if (!targeting.IsAttacking())
        targeting.Attack();
    });
  }
  // Lasts only while away_ names this captain; otherwise the next Fight would send him back.
  void Withdraw() {
    Here([] {
      OfOwnShip<PlayerTargeting>()->CeaseFire();
      SailTo(kMeeting + Vec2{-32, 0});
    });
  }
  void Tell() {
    Here([this] {
      const auto* stats = OfOwnShip<PlayerStatsOnline>();
      if (!stats) return void(std::printf("          captain %d has no ship\n", number()));
      const NpcIdentityOnline* admiral = FindAdmiral();
      const Vec2 place = stats->object().position().Flat();
      std::printf("          captain %d has %d HP, is %.0f from the admiral and %s\n", number(),
                  stats->currentHp.Get(), admiral ? Distance(place, admiral->object().position().Flat()) : 0,
                  OfOwnShip<PlayerTargeting>()->IsAttacking() ? "fires" : "does not fire");
    });
  }
  template <auto Command>
  void OrderKeeper() {
    Here([] {
      if (auto* keeper = OfOwnShip<PlayerOfflineKeeper>()) keeper->ToServer<Command>();
    });
  }

 private:
  static void SailTo(Vec2 place) {
    OfOwnShip<ShipMovement>()->ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(place));
  }
  // Skips those without hit points, so that a sunk admiral still in the scene is not taken for the
  // next one.
  static NpcIdentityOnline* FindAdmiral() {
    for (NpcIdentityOnline* npc : Scene::Current().All<NpcIdentityOnline>()) {
      if (npc->InternalName() == kAdmiral && npc->currentHp > 0) return npc;
    }
    return nullptr;
  }
};

// ---- The day

class Raid {
 public:
  // Prepares the saves of all captains before any server runs. Each starts at 98, 110, which is 12
  // beside the place where the admiral appears.
  Raid(Path folder, int port) : folder_(std::move(folder)), port_(port) {
    for (int number = 1; number <= kCaptains; ++number)
      captains_.emplace_back(number, folder_ / ("captain" + std::to_string(number)), port);
    Program program({.dataFolder = Data(), .showsInterface = false});
    for (const Captain& captain : captains_) {
      const std::map<std::string, int32_t> cannons = {{"cannon_60", 40}};
      PlayerSaveUtility::SaveIntDictionary(captain.account(), "CannonEquipped", cannons);
      PlayerSaveUtility::SaveInt(captain.account(), "HasSave", 1);
      PlayerSaveUtility::SaveInt(captain.account(), "MapNumber", 1);
      PlayerSaveUtility::SaveInt(captain.account(), "MapLayer", 1);
      PlayerSaveUtility::SaveFloat(captain.account(), "PosX", kMeeting.x - 12);
      PlayerSaveUtility::SaveFloat(captain.account(), "PosY", kMeeting.y);
    }
    // The server is another process and reads these saves from the folder, so they must be written
    // out before it starts.
    PlayerSaveUtility::FlushAllAndWait(10s);
  }

  // The order matters: the second part goes on with the server and the ships of the first, while
  // the third starts a server anew. One unfair payment anywhere makes the whole result false.
  bool Sail() {
    SinkTogether();
    LoseTheServer();
    Restart();
    return isFair_;
  }

 private:
  Path Data() const { return folder_ / "server"; }

  template <class Condition>
  void Until(const char* what, std::chrono::seconds most, Condition condition, bool areFighting = true) {
    const auto start = std::chrono::steady_clock::now();
    for (int frame = 0; !condition(); ++frame) {
      if (std::chrono::steady_clock::now() > start + most) {
        for (Captain& captain : captains_) captain.Tell();
        throw std::runtime_error(std::string("never: ") + what);
      }
      for (Captain& captain : captains_) {
        // Every 15th frame, thus at least 0.3 s apart, so that the server is not flooded with the
        // same orders.
        if (areFighting && frame % 15 == 0 && &captain != away_) captain.Fight();
        captain.RunFrame();
      }
      std::this_thread::sleep_for(20ms);
    }
    const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
    std::printf("%6.1f s  %s\n", took.count(), what);
    std::fflush(stdout);
  }
  // The captains go on fighting meanwhile. The limit lies 5 s behind the end, so that a slow frame
  // does not count as a failure.
  void Wait(std::chrono::seconds time) {
    const auto end = std::chrono::steady_clock::now() + time;
    Until("they wait", time + 5s, [end] { return std::chrono::steady_clock::now() > end; });
  }
  void StartServer() {
    // Ends the old server first. With the assignment alone the new one would start while the old
    // one still held the port and the folder.
    server_.reset();
    server_ = ServerProcess(Data(), port_);
    std::this_thread::sleep_for(5s);
    for (Captain& captain : captains_) captain.Come();
    // No fighting yet, as some captains may still be without a ship.
    Until(
        "all are at sea", 60s, [&] { return std::ranges::all_of(captains_, &Captain::IsAtSea); }, false);
    Wait(3s);
    before_.clear();
    for (Captain& captain : captains_) before_.push_back(captain.Gold());
  }
  void MeetAdmiral() {
    server_->Send(SIGUSR1);
    Until("the admiral is here", 30s, [&] { return captains_[0].AdmiralsHull() > 0; });
  }
  // Goes by what the first captain sees, as he is the one who never leaves during a fight. Also
  // true when no admiral is in sight.
  auto HullBelow(float share) {
    return [this, share] { return captains_[0].AdmiralsHull() < share; };
  }

  void SinkTogether() {
    StartServer();
    MeetAdmiral();
    Until("the admiral has lost a quarter", 200s, HullBelow(0.75f));
    Captain &unlucky = captains_[1], &leaving = captains_[2];
    const uint32_t unluckysShip = unlucky.Ship(), leavingShip = leaving.Ship();
    unlucky.LoseLine();
    Wait(3s);
    unlucky.Come();
    Until("the second is back", 30s, [&] { return unlucky.IsAtSea(); });
    std::printf("          on %s ship\n", unlucky.Ship() == unluckysShip ? "the same" : "ANOTHER");
    // Set before he withdraws, so that Until gives him no more orders to fight. The pointer stays
    // good because captains_ does not grow after the constructor.
    away_ = &leaving;
    leaving.Withdraw();
    Wait(20s);
    leaving.OrderKeeper<&PlayerOfflineKeeper::CmdBeginLogout>();
    Wait(30s);
    leaving.OrderKeeper<&PlayerOfflineKeeper::CmdRequestImmediateDestroy>();
    // Gives the frames time to send the order before the line is cut.
    Wait(1s);
    leaving.LoseLine();
    leaving.Come();
    Until("the third is back", 30s, [&] { return leaving.IsAtSea(); });
    std::printf("          on %s ship\n", leaving.Ship() == leavingShip ? "THE SAME" : "a new");
    away_ = nullptr;
    // So small a share means that the hull reads 0.
    Until("the admiral sinks", 300s, HullBelow(1e-6f));
    Wait(3s);
    Compare(1, [&](size_t captain) { return captains_[captain].Gold(); });
  }

  void LoseTheServer() {
    // The wallets now hold the first reward, so the next comparison needs a new start.
    for (size_t i = 0; i < captains_.size(); ++i) before_[i] = captains_[i].Gold();
    MeetAdmiral();
    Until("the next admiral has lost a third", 200s, HullBelow(0.67f));
    server_.reset();
    std::puts("          the server is killed");
    for (Captain& captain : captains_) captain.LoseLine();
    // A share of 0: the fight was cut off, so nobody may have gained anything. The saves must also
    // hold the first reward by now, or the sums would not match.
    CompareSaved(0);
  }

  void Restart() {
    StartServer();
    MeetAdmiral();
    Until("the third admiral has lost a third", 200s, HullBelow(0.67f));
    float hull = 1;
    server_->Send(SIGUSR2);
    Until("the admiral explodes before the restart", 10s, [&] {
      const float now = captains_[0].AdmiralsHull();
      // Keeps the last share seen above 0, since the explosion itself leaves only 0 to read. Last
      // seen at 0.6, the captains are owed 0.4 of the reward.
      if (now > 0) hull = now;
      return now == 0;
    });
    // The saves are read only after the server has ended, when it can write no more.
    Until("the server ends", 120s, [&] { return server_->HasEnded(); });
    for (Captain& captain : captains_) captain.LoseLine();
    CompareSaved(1 - hull);
  }

  void CompareSaved(float share) {
    Program program({.dataFolder = Data(), .showsInterface = false});
    Compare(share, [&](size_t captain) {
      return PlayerSaveUtility::LoadLong(captains_[captain].account(), "Wallet_Gold");
    });
  }

  // Each is paid once, and all together what the damage was worth.
  template <class Gold>
  void Compare(float share, Gold goldOf) {
    constexpr int64_t kReward = 98'000;
    int64_t paid = 0;
    for (size_t i = 0; i < captains_.size(); ++i) {
      const int64_t part = goldOf(i) - before_[i];
      std::printf("          captain %zu is paid %lld gold\n", i + 1, static_cast<long long>(part));
      // Looks at each captain alone: with a share above 0 everyone must have gained, with 0 no
      // one. A right sum paid to only two of them thus still fails.
      if ((part > 0) != (share > 0)) isFair_ = false;
      paid += part;
    }
    const auto due = static_cast<double>(kReward) * share;
    if (std::abs(static_cast<double>(paid) - due) > due * 0.05 + 2) isFair_ = false;
    std::printf("          together %lld of %.0f: %s\n", static_cast<long long>(paid), due,
                isFair_ ? "fair" : "NOT FAIR");
  }

  const Path folder_;
  const int port_;
  std::vector<Captain> captains_;
  Captain* away_ = nullptr;
  std::optional<ChildProcess> server_;
  std::vector<int64_t> before_;
  bool isFair_ = true;
};

}  // namespace

int main(int count, char** words) try {
  if (count < 2) {
    std::puts("raid <folder> [port]");
    return 2;
  }
  const Path folder = words[1];
  const int port = count > 2 ? ParseInt(words[2]).value_or(47700) : 47700;
  // One more word after the port, whatever it says, makes this process the server instead of the
  // raid.
  if (count > 3) {
    Serve(folder, port, HearOrders);
    return 0;
  }
  std::filesystem::create_directories(folder / "server");
  // Ends with 0 when all was fair and with 1 when it was not; a wait that ran out of time is
  // thrown and also ends with 1.
  return Raid(folder, port).Sail() ? 0 : 1;
} catch (const std::exception& error) {
  std::fprintf(stderr, "raid: %s\n", error.what());
  return 1;
}
