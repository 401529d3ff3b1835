#include "OwnSea.h"
#include "common/content/LevelRequirements.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerBoardingOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerEquipmentLoadoutOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/progression/PlayerDailyMissionsOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/PvpDeeds.h"
#include "game/progression/TrophyBonusManager.h"

namespace {

// Does whatever trophies and missions ask for, as the game reports it.
class Deeds : public OwnSea {
 protected:
  Deeds() {
    RegisterEnemies(program.scene);
    program.scene.Add("PvpDeeds").Add<PvpDeeds>();
    other_ = SignIn(8);
    Run(1);
  }

  void Do(const std::string& key, int32_t count) {
    const auto is = [&key](std::string_view prefix) { return key.starts_with(prefix); };
    const size_t colon = key.find(':');
    const std::string name = colon == key.npos ? "" : key.substr(colon + 1);
    const bool isMonster = key.ends_with("_monster");
    if (is("sink") || is("kill")) {
      for (int i = 0; i < count; ++i) Launch(name, isMonster).ServerTakeDamage(INT32_MAX, Self());
    } else if (is("hit") && key != TrophyProgressKeys::HitTower) {
      Enemy& enemy = Launch(name, isMonster);
      enemy.maxHp = INT32_MAX;
      enemy.currentHp = INT32_MAX;
      if (auto* npc = enemy.object().Get<NpcIdentityOnline>())
        npc->isEventNpc = key == TrophyProgressKeys::HitEventAdmiral;
      for (int i = 0; i < count; ++i) enemy.ServerTakeDamage(1, Self());
      enemy.object().Destroy();
    } else if (is("pvp_kill")) {
      for (int i = 0; i < count; ++i) {
        if (i % 2 == 0) NextDay();
        Of<PlayerCombatOnline>().ServerOnPlayerKilledByMe(*other_->Get<PlayerStatsOnline>());
      }
    } else if (is("boarding")) {
      const bool isDefence = key == TrophyProgressKeys::BoardingDefend;
      Object &boarder = isDefence ? *other_ : *ship, &victim = isDefence ? *ship : *other_;
      constexpr int64_t kGold = 1'000'000;
      const int64_t times = key == TrophyProgressKeys::BoardingGold ? count / kGold : count;
      for (int64_t i = 0; i < times; ++i) {
        if (i % PvpDeeds::CountsPerPairPerDay == 0) NextDay();
        PlayerBoardingOnline::CaptainBoarded().Raise({boarder, victim, isDefence ? 0 : kGold, !isDefence});
      }
    } else if (is("level")) {
      auto& level = Of<PlayerLevelOnline>();
      level.ServerAddQuestXp(INT32_MAX);
      while (level.currentLevel < count) ASSERT_TRUE(level.ServerTryLevelUp());
      other_->Get<PlayerLevelOnline>()->currentLevel = level.currentLevel.Get();
    } else if (is("battle_rank")) {
      PlayerTrophyOnline::ServerAtLeast(*ship, key, count);
    } else {
      for (int i = 0; i < count; ++i) PlayerTrophyOnline::ServerAdd(*ship, key, 1);
    }
  }
  void NextDay() { program.clock.SetUtc(program.clock.UtcNow() + std::chrono::hours(24)); }
  Object* SecondShip() { return other_; }
  size_t Events(std::string_view kind) {
    return ServerAuditLog::Current().Latest(1000, {.kind = std::string(kind)}).size();
  }

 private:
  NetworkIdentity* Self() { return ship->Get<NetworkIdentity>(); }
  // By that name; any for none.
  Enemy& Launch(std::string_view name, bool isMonster) {
    name = TrophyProgressKeys::NameOfStable(name);
    const Catalogues& all = Content();
    const auto npc = std::ranges::find_if(
        all.npcs, [&](const NpcTemplate& each) { return name.empty() || each.npcName == name; });
    const MonsterTemplate& monster = all.monsters.Has(name) ? *all.monsters.Find(name) : all.monsters[0];
    Enemy& enemy = isMonster || npc == all.npcs.end()
                       ? static_cast<Enemy&>(MakeSeaMonster(program.scene, monster, {}))
                       : MakeNpcShip(program.scene, *npc, {});
    Network::Current().Spawn(enemy.object());
    return enemy;
  }

  Object* other_ = nullptr;
};

TEST_F(Deeds, WinEveryTrophyOnce) {
  auto& trophies = Of<PlayerTrophyOnline>();
  Of<PlayerWalletOnline>().ServerAddGold(1'000'000'000);
  Of<PlayerWalletOnline>().ServerAddPearl(1'000'000'000);
  std::map<std::string, const TrophyDefinition*> shown;  // one on each shelf
  for (const TrophyDefinition& trophy : Content().trophies) {
    SCOPED_TRACE(trophy.trophyId);
    // Some deeds count for several trophies, so this one may be won already.
    for (const TrophyRequirement& deed : trophy.unlockRequirements) {
      if (!trophies.IsTrophyUnlocked(trophy.trophyId)) Do(deed.requirementKey, deed.requiredCount);
    }
    ASSERT_EQ(trophies.GetTrophyLevel(trophy.trophyId), 1);
    trophies.CmdUpgradeSlot(trophy.shelfId, 0, 0);  // the second trophy of a shelf takes the first one's slot
    trophies.CmdAssignTrophyToSlot(trophy.shelfId, 0, trophy.trophyId);
    shown[trophy.shelfId] = &trophy;
    float bonus = 0;
    for (const auto& [shelf, each] : shown)
      bonus += each->statKey == trophy.statKey ? each->levels[0].bonusValue : 0;
    EXPECT_EQ(TrophyBonusManager::GetBonusPercent(*ship, trophy.statKey), bonus);
  }
  EXPECT_EQ(Events("trophy.unlock"), Content().trophies.Size());
  EXPECT_EQ(trophies.ServerAdminCompleteAllTrophies(), 0);
}

TEST_F(Deeds, CompleteEveryDailyMissionOnce) {
  const auto owned = [&](const QuestReward& reward) -> int64_t {
    switch (reward.rewardType) {
      case QuestRewardType::Pearl:
        return Of<PlayerWalletOnline>().pearl;
      case QuestRewardType::Item:
        return Of<PlayerItemInventoryOnline>().GetItemAmount(reward.rewardId);
      case QuestRewardType::Ammo:
        return Of<PlayerAmmoInventoryOnline>().GetAmmoAmount(reward.rewardId);
      case QuestRewardType::Harpoon:
        return Of<PlayerHarpoonOnline>().GetCount(reward.rewardId);
      default:
        ADD_FAILURE() << "no mission pays that yet";
        return 0;
    }
  };
  const auto claim = [&](const std::vector<QuestReward>& rewards, auto order) {
    std::vector<int64_t> before;
    for (const QuestReward& reward : rewards) before.push_back(owned(reward));
    order();
    order();
    for (size_t i = 0; i < rewards.size(); ++i)
      EXPECT_EQ(owned(rewards[i]), before[i] + rewards[i].amount) << rewards[i].rewardId;
  };
  auto& missions = Of<PlayerDailyMissionsOnline>();
  const DailyMissionDefinition& all = *Content().dailyMissions;
  std::set<std::string> done;
  for (int day = 0; done.size() < all.pool.size(); ++day) {
    ASSERT_LT(day, 200);
    NextDay();
    Run(15);
    for (const auto* mission : missions.Missions()) {
      SCOPED_TRACE(mission->id);
      if (!missions.IsComplete(*mission)) missions.CmdClaim(mission->id);  // too early
      Do(mission->requirementKey, mission->count);
      ASSERT_TRUE(missions.IsComplete(*mission));
      if (done.insert(mission->id).second) claim(mission->rewards, [&] { missions.CmdClaim(mission->id); });
    }
    if (day == 0) claim(all.allCompleteBonus, [&] { missions.CmdClaimBonus(); });
  }
}

TEST_F(Deeds, CountForTheDayOnWhichTheyAreDone) {
  const auto morning = std::chrono::floor<std::chrono::days>(program.clock.UtcNow()) +
                       std::chrono::hours(24 + 9) - std::chrono::seconds(2);
  program.clock.SetUtc(morning);  // two seconds before the restart hour
  Run(15);
  auto& missions = Of<PlayerDailyMissionsOnline>();
  const auto yesterday = missions.Missions();
  for (const auto* mission : yesterday) Do(mission->requirementKey, mission->count);
  missions.CmdClaim(yesterday[0]->id);
  const std::string day = missions.dayKey;
  SignInAgain();
  auto& again = Of<PlayerDailyMissionsOnline>();
  EXPECT_EQ(again.ClaimableCount(), 5) << "four missions and the bonus";

  program.clock.SetUtc(morning + std::chrono::seconds(3));
  const int64_t pearls = Of<PlayerWalletOnline>().pearl;
  for (const auto* mission : yesterday) again.CmdClaim(mission->id);
  again.CmdClaimBonus();
  EXPECT_NE(again.dayKey.Get(), day);
  EXPECT_EQ(Of<PlayerWalletOnline>().pearl, pearls);
  EXPECT_EQ(again.ClaimableCount(), 0);
  Do(again.Missions()[0]->requirementKey, 1);
  SignInAgain();
  EXPECT_EQ(Of<PlayerDailyMissionsOnline>().progress.begin()->value, 1);

  const std::string today = Of<PlayerDailyMissionsOnline>().dayKey;
  program.clock.SetUtc(morning);  // the clock is put back
  SignInAgain();
  EXPECT_EQ(Of<PlayerDailyMissionsOnline>().dayKey.Get(), today) << "no day pays twice";
  EXPECT_EQ(Of<PlayerDailyMissionsOnline>().progress.begin()->value, 1);
}

TEST_F(Deeds, OutliveALogoutRightAfterThem) {
  Do("hit:Gloomtide", 1);
  SignInAgain();
  EXPECT_EQ(*Of<PlayerTrophyOnline>().trophyProgress.Find("t_deep_net"), "0,0,1");
}

// What two captains could arrange.
TEST_F(Deeds, OfAPairCountThreeTimesADay) {
  Do("level", 6);
  for (int i = 0; i < 5; ++i) PlayerBoardingOnline::CaptainBoarded().Raise({*ship, *SecondShip(), 10, true});
  const auto wins = [&] {
    return Of<PlayerTrophyOnline>().GetRequirementProgress(*Content().trophies.Find("t_boarding_hook"))[0];
  };
  EXPECT_EQ(wins(), 3);
  NextDay();
  SecondShip()->Get<PlayerLevelOnline>()->currentLevel = 4;
  PlayerBoardingOnline::CaptainBoarded().Raise({*ship, *SecondShip(), 10, true});
  EXPECT_EQ(wins(), 3) << "much weaker ones are no match";
}

class Trophies : public Deeds {
 protected:
  void Win() {
    Of<PlayerTrophyOnline>().ServerAdminCompleteAllTrophies();
    Of<PlayerWalletOnline>().ServerAddGold(100'000'000);
  }
};

TEST_F(Trophies, StandInSlotsThatAreGoodEnough) {
  auto& trophies = Of<PlayerTrophyOnline>();
  auto& wallet = Of<PlayerWalletOnline>();
  const int32_t hull = Of<PlayerStatsOnline>().maxHp;
  const TrophyShelfDefinition& shelf = *Content().trophyShelves.Find("shelf_1");
  trophies.CmdUpgradeSlot("shelf_1", 0, 0);
  EXPECT_EQ(trophies.GetSlotLevel("shelf_1", 0), 0) << "too poor";
  Win();
  const int64_t gold = wallet.gold;
  trophies.CmdUpgradeSlot("shelf_1", 0, 0);
  trophies.CmdUpgradeSlot("shelf_1", 0, 0);  // the button pressed twice
  EXPECT_EQ(wallet.gold, gold - shelf.slots[0].goldCost);
  trophies.CmdUpgradeSlot("shelf_1", 1, 0);
  EXPECT_EQ(wallet.gold, gold - shelf.slots[0].goldCost) << "pearls are missing, and no gold is taken";

  trophies.CmdAssignTrophyToSlot("shelf_1", 0, "t_war_drum");  // of another shelf
  trophies.CmdAssignTrophyToSlot("shelf_1", 1, "t_frozen_heart");
  EXPECT_EQ(trophies.slotAssignments.Size(), 0u);
  trophies.CmdAssignTrophyToSlot("shelf_1", 0, "t_frozen_heart");
  const auto& levels = Content().trophies.Find("t_frozen_heart")->levels;
  EXPECT_EQ(Of<PlayerStatsOnline>().maxHp, hull + static_cast<int32_t>(levels[0].bonusValue));

  wallet.ServerAddPearl(1'000'000);
  trophies.CmdUpgradeTrophy("t_frozen_heart", 3);
  EXPECT_EQ(trophies.GetTrophyLevel("t_frozen_heart"), 1) << "its slot comes first";
  trophies.CmdUpgradeSlot("shelf_1", 0, 1);
  trophies.CmdUpgradeSlot("shelf_1", 0, 2);
  const int64_t pearls = wallet.pearl;
  trophies.CmdUpgradeTrophy("t_frozen_heart", 3);
  EXPECT_EQ(wallet.pearl, pearls - levels[1].pearlCost - levels[2].pearlCost);
  EXPECT_EQ(Of<PlayerStatsOnline>().maxHp, hull + static_cast<int32_t>(levels[2].bonusValue));

  SignInAgain();
  EXPECT_EQ(Of<PlayerStatsOnline>().maxHp, hull + static_cast<int32_t>(levels[2].bonusValue));
  EXPECT_EQ(Of<PlayerTrophyOnline>().GetTrophyInSlot("shelf_1", 0), "t_frozen_heart");
}

TEST_F(Trophies, BelongToASavedSetup) {
  Win();
  auto& trophies = Of<PlayerTrophyOnline>();
  trophies.CmdUpgradeSlot("shelf_1", 0, 0);
  trophies.CmdAssignTrophyToSlot("shelf_1", 0, "t_deep_net");
  Of<PlayerEquipmentLoadoutOnline>().CmdSave(0);
  trophies.CmdAssignTrophyToSlot("shelf_1", 0, "t_molten_scale");
  Of<PlayerEquipmentLoadoutOnline>().CmdApply(0);
  EXPECT_EQ(trophies.GetTrophyInSlot("shelf_1", 0), "t_deep_net");

  for (const std::vector<std::string>& bad :
       std::vector<std::vector<std::string>>{{"shelf_1|0|t_deep_net", "shelf_1|0|t_molten_scale"},
                                             {"shelf_1|0|t_deep_net", "shelf_1|00|t_molten_scale"},
                                             {"shelf_1|1|t_deep_net"},
                                             {"shelf_1|0|t_war_drum"},
                                             {"shelf_1|-1|t_deep_net"},
                                             {"t_deep_net"}})
    EXPECT_FALSE(trophies.ServerCanApplyAssignments(bad)) << bad.back();
}

TEST_F(Trophies, KeepTheirCountersWhenTheyAskForOtherDeeds) {
  const auto load = [&](std::string_view progress, std::string_view keys) {
    ship->Destroy();
    Run(2);
    PlayerSaveUtility::SaveString(7, "Trophy_Progress", progress);
    PlayerSaveUtility::SaveString(7, "Trophy_ProgressKeys", keys);
    ship = SignIn(7);
    return *Of<PlayerTrophyOnline>().trophyProgress.Find("t_deep_net");
  };
  // Duskwave Orca, Jadeshell Turtle, Gloomtide
  EXPECT_EQ(load("t_deep_net=7,8,9;", ""), "7,8,9") << "the monsters before them";
  EXPECT_EQ(load("t_deep_net=7,8,5000;", "t_deep_net=hit:Gloomtide|hit:Red Korsar|hit:Mossback;"),
            "0,1000,7");
  EXPECT_EQ(Events("trophy.layout"), 1u);
}

}  // namespace
