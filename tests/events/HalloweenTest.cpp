#include <thread>

#include "base/Log.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/NewsDot.h"
#include "events/EventDay.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/events/EventMinionBrain.h"
#include "game/events/HalloweenEventManager.h"
#include "game/events/PlayerEventPuzzleOnline.h"
#include "game/events/ServerEventSwitches.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/EventQuestManager.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/staff/AdminSystem.h"
#include "support/OnScreen.h"
#include "ui/UiControl.h"

using testing::HasSubstr;

namespace {

struct Halloween : EventDay {
  Halloween() : EventDay("2026-10-30 12:30") { Switch(true); }
  void Switch(bool on) {
    In(world.server(),
       [on] { ServerEventSwitches::ServerSetHalloweenRuntime(on, [](const std::string&) {}); });
    world.Run(2s);
  }
  std::string_view Claim(int32_t account) {
    return In(world.server(), [&] { return Of<PlayerEventPuzzleOnline>(account).ServerTryClaim(); });
  }
};

}  // namespace

TEST_F(Halloween, PumpkinsBringThePuzzleAndItTheShip) {
  const auto pumpkins = [this] { return Afloat("Hollow Lantern"); };
  const auto pieces = [this](int32_t account) { return Of<PlayerEventPuzzleOnline>(account).PieceTotal(); };
  EXPECT_TRUE(pumpkins().empty()) << "they come every three hours";
  GoOnTo("2026-10-30 15:00");
  EXPECT_THAT(CaptainWorld::ScreenOf(*veli), HasSubstr("Bonus Pumpkin"));
  ASSERT_EQ(pumpkins().size(), 3u);
  for (NpcIdentityOnline* pumpkin : pumpkins()) {
    Hit(*pumpkin, pumpkin->maxHp - 1, kVeli);
    Hit(*pumpkin, 1, kAli);
  }
  EXPECT_EQ(pieces(kAli), 3);
  EXPECT_EQ(pieces(kVeli), 0) << "the last hit counts";
  EXPECT_EQ(Claim(kAli), "incomplete");
  GoOnTo("2026-10-30 18:00");
  for (int hunted = 0; hunted < 2; ++hunted) Hit(*pumpkins()[0], 1'000'000, kAli);
  EXPECT_EQ(pieces(kAli), 4);
  const auto setPrize = [this](int32_t skin) {
    In(world.server(), [skin] { HalloweenEventManager::Instance()->rewardSpecialSkinId = skin; });
  };
  setPrize(0);
  EXPECT_EQ(Claim(kAli), "no_reward_configured") << "the pieces wait for the operators' choice";
  setPrize(117);
  EXPECT_EQ(Claim(kAli), "ok");
  EXPECT_EQ(Claim(kAli), "already_claimed");
  EXPECT_TRUE(Of<PlayerShipSkinOnline>(kAli).HasSpecialSkin(117));
  GoOnTo("2026-10-31 08:45");
  EXPECT_EQ(pumpkins().size(), 4u) << "one is left from 18:00";
  GoOnTo("2026-10-31 09:00");
  EXPECT_EQ(pumpkins().size(), 4u) << "the server goes down for its daily restart";
  In(world.server(), [] {
    EXPECT_EQ(PlayerSaveUtility::LoadInt(kAli, "EventPuzzle_halloween2026_Pieces"), 15) << "as always";
  });
  StartAnew("2027-06-30 12:00");
  EXPECT_EQ(pieces(kAli), 4) << "some leave Halloween on for long";
  GoOnTo("2027-07-01 12:00");
  StartAnew("2027-07-01 12:05");
  EXPECT_EQ(pieces(kAli), 0) << "each year has a puzzle of its own";
  EXPECT_EQ(Claim(kAli), "incomplete");
}

TEST_F(Halloween, FiftyRavenmawsBringAnAdmiralWithHisCrew) {
  Place(kAli, 3, 1);
  Place(kVeli, 3, 1, {5, 0});
  Sink("Dreadfang", 50, kAli);
  ASSERT_EQ(Afloat("Nightmare").size(), 1u);
  NpcIdentityOnline& admiral = *Afloat("Nightmare")[0];
  Hit(admiral, 59'000, kAli);
  EXPECT_TRUE(Afloat("Skull").empty());
  Hit(admiral, 2'000, kAli);
  const auto crew = Afloat("Skull");
  EXPECT_THAT(crew.size(), testing::AllOf(testing::Ge(6u), testing::Le(7u)));
  world.Run(5s);
  std::set<const NetworkIdentity*> hunted;
  for (const NpcIdentityOnline* minion : crew)
    hunted.insert(minion->object().Get<EventMinionBrain>()->Target());
  EXPECT_EQ(hunted.size(), 2u) << "they go for all captains near him";
  Hit(*crew[0], 1'000'000, kAli);
  Hit(admiral, 10'000, kAli);
  EXPECT_EQ(Afloat("Skull").size(), crew.size() - 1) << "he calls only once";
  Hit(admiral, 1'000'000, kAli);
  EXPECT_TRUE(Afloat("Skull").empty());
}

TEST_F(Halloween, ItsCrewLeavesOnlookersInSafeWatersInPeace) {
  Place(kAli, 2, 1);
  Place(kVeli, 2, 1, {5, 0});
  Sink("Dreadfang", 50, kAli);
  Hit(*Afloat("Nightmare")[0], 61'000, kAli);
  world.Run(5s);
  const auto target = [](const NpcIdentityOnline* minion) {
    return minion->object().Get<EventMinionBrain>()->Target();
  };
  const auto crew = Afloat("Skull");
  const auto &hunter = Of<PlayerStatsOnline>(kAli), &onlooker = Of<PlayerStatsOnline>(kVeli);
  EXPECT_THAT(crew, testing::Each(testing::ResultOf(target, &hunter.identity())));
  Place(kAli, 3, 1);
  world.Run(5s);
  EXPECT_EQ(onlooker.currentHp, onlooker.maxHp) << "though nobody else is there";
  Hit(*crew[0], 1, kVeli);
  world.Run(1s);
  EXPECT_EQ(target(crew[0]), &onlooker.identity()) << "it defends itself";
  EXPECT_EQ(target(crew[1]), nullptr);
}

TEST_F(Halloween, EndsWhenStaffSwitchItOff) {
  const auto quests = [this] {
    return In(world.server(), [] { return EventQuestManager::Instance()->todaysEventQuestIds.Get(); });
  };
  EXPECT_EQ(quests(), "halloween_crew;halloween_bone");
  GoOnTo("2026-10-30 15:00");
  Place(kAli, 2, 1);
  world.Run(10s);
  EXPECT_FALSE(Afloat("Dreadfang").empty()) << "they sail where captains are";
  Switch(false);
  EXPECT_EQ(quests(), "event_quest1;event_quest2");
  for (const char* kind : {"Dreadfang", "Hollow Lantern"}) EXPECT_TRUE(Afloat(kind).empty()) << kind;
  GoOnTo("2026-10-30 18:00");
  EXPECT_TRUE(Afloat("Hollow Lantern").empty());
  In(world.server(), [this] {
    Of<AdminSystem>(kAli).role = StaffRole::Admin;
    Of<AdminSystem>(kAli).ServerAdminBossCommand("Nightmare");
  });
  EXPECT_FALSE(Afloat("Nightmare").empty());
  Switch(false);
  EXPECT_TRUE(Afloat("Nightmare").empty()) << "staff call some without the event";
}

TEST_F(Halloween, GoesOnWhenStaffSwitchItOnTwice) {
  GoOnTo("2026-10-31 12:00");
  Place(kAli, 2, 1);
  auto& quests = Of<PlayerQuestOnline>(kAli);
  In(world.server(), [&quests] { quests.CmdAcceptQuest("halloween_feathers"); });
  Sink("Dreadfang", 30, kAli);
  Switch(true);
  ASSERT_TRUE(quests.IsQuestActive("halloween_feathers"));
  EXPECT_EQ(*quests.activeQuests.Find("halloween_feathers"), "30");
}

TEST_F(Halloween, PaysForTheDamageDoneWhenItEnds) {
  Place(kAli, 5, 1);
  Sink("Captain_Bone", 50, kAli);
  NpcIdentityOnline& admiral = *Afloat("Mariantur")[0];
  Hit(admiral, admiral.maxHp / 2, kAli);
  const int64_t gold = Of<PlayerWalletOnline>(kAli).gold, itsGold = admiral.rewardGold;
  Switch(false);
  Switch(false);
  EXPECT_EQ(Of<PlayerWalletOnline>(kAli).gold, gold + itsGold / 2);
}

TEST_F(Halloween, WhoHasAllPiecesFetchesTheShipAfterwards) {
  const auto winPieces = [this](int32_t account, int count) {
    In(world.server(), [&] {
      for (; count > 0; --count) Of<PlayerEventPuzzleOnline>(account).ServerGrantMissingPiece();
    });
  };
  const auto openPuzzle = [this](Program& client) {
    world.Run(1s);
    return In(client, [] { return TopBarDrawers::Press("EventPuzzleButton"); });
  };
  const auto isCalledThere = [](Program& client) {
    return In(client, [] {
      const Object* entry = Scene::Current().FindByName("EventPuzzleButton", Object::Which::All);
      return entry->GetBelow<NewsDot>(Object::Which::All)->IsNeeded();
    });
  };
  winPieces(kAli, 4);
  winPieces(kVeli, 3);
  Switch(false);
  StartAnew("2026-11-02 12:00");
  EXPECT_FALSE(openPuzzle(*veli) || isCalledThere(*veli));
  ASSERT_TRUE(openPuzzle(*ali) && isCalledThere(*ali));
  world.Run(1s);
  EXPECT_THAT(CaptainWorld::ScreenOf(*ali), Not(HasSubstr("Pumpkin"))) << "no more of them come";
  In(*ali, [] { OnScreen<UiButton>("ClaimButton").Press(); });
  world.Run(1s);
  EXPECT_TRUE(Of<PlayerShipSkinOnline>(kAli).HasSpecialSkin(117));
  EXPECT_FALSE(openPuzzle(*ali));
}

TEST_F(Halloween, TellsWhyTheNextStartWillUndoTheSwitch) {
  const Path blocked =
      (world.server().dataFolder / ServerEventSwitches::FileName).string() + ".tmp";  // the writer's
  std::filesystem::create_directories(blocked / "by somebody");
  std::string said;
  In(world.server(), [&said] {
    ServerEventSwitches::ServerSetHalloweenRuntime(false, [&said](const std::string& why) { said = why; });
  });
  for (int i = 0; i < 300 && said.empty(); ++i) {
    std::this_thread::sleep_for(10ms);
    world.Run(100ms);
  }
  EXPECT_FALSE(said.empty());
  std::filesystem::remove_all(blocked);
}

TEST(EventSwitches, SwitchOnAndNameTheLinesThatTheyDoNotUnderstand) {
  const TemporaryFolder data;
  WriteFile(data.path() / ServerEventSwitches::FileName,
            "# mine\nfredom = off\nmarduk\nfreedom = on\nhalloween_puzzle_skin_id = 7\n");
  const LogRecorder log;
  Program server({.dataFolder = data.path(), .showsInterface = false});
  In(server, [] {
    Content().roamingShips.Add({.saveKey = "freedom", .eventActive = false});
    Content().halloween->eventId = "second_puzzle";
    Content().halloween->rewardSpecialSkinId = 117;
    Content().skins.Add({.skinId = 7, .skinCategory = ShipSkinCategory::Elite});
    ServerEventSwitches::Boot();
    EXPECT_EQ(Content().halloween->eventId, "second_puzzle") << "designers may begin another one";
    EXPECT_TRUE(Content().roamingShips.Find("freedom")->eventActive);
    EXPECT_EQ(Content().halloween->rewardSpecialSkinId, 0) << "nobody can win an elite design";
  });
  EXPECT_TRUE(log.Has("'fredom = off'") && log.Has("'marduk'") && log.Has("'halloween_puzzle_skin_id = 7'"));
  EXPECT_FALSE(log.Has("'# mine'") || log.Has("'freedom = on'"));
}

TEST(EventSwitches, AreWrittenByOperators) {
  const std::string text =
      "# Events\nHALLOWEEN = Evet  # till Sunday\nfreedom=0\n = on\nmarduk\nfreedom = on\nmoon = full";
  using Found = std::map<std::string, std::string>;
  EXPECT_EQ(ServerEventSwitches::Read(text),
            (Found{{"halloween", "Evet"}, {"freedom", "on"}, {"moon", "full"}}));
  EXPECT_EQ(ServerEventSwitches::WithSetting(text, "halloween", "off"),
            "# Events\nhalloween = off\nfreedom=0\n = on\nmarduk\nfreedom = on\nmoon = full\n");
  EXPECT_EQ(ServerEventSwitches::WithSetting("", "halloween", "on"), "halloween = on\n");
}
