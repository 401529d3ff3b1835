#include <gmock/gmock.h>

#include "StaffOrders.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "common/windows/KitWindow.h"
#include "engine/Input.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/ChatHistory.h"
#include "game/staff/view/AdminPanelUI.h"
#include "game/staff/view/StaffDesk.h"
#include "render/SpriteRenderer.h"
#include "support/OnScreen.h"
#include "ui/UiTextField.h"

using testing::HasSubstr;
using testing::StartsWith;

namespace {

template <class... Arguments>
auto AimedAtDeniz(std::tuple<Arguments...> arguments) {
  if constexpr (std::is_same_v<std::tuple_element_t<0, std::tuple<Arguments..., void>>, int32_t>)
    std::get<0>(arguments) = StaffOrders::kDeniz;
  return arguments;
}

}  // namespace

TEST_F(StaffOrders, AreObeyedFromNobodyWithoutTheRight) {
  int answers = 0;
  In(ali, [&answers] {
    const auto count = [&answers](const auto&...) { ++answers; };
    auto& own = *OfOwnShip<Staff>();
    Staff::Answers& heard = Staff::Heard();
    heard.found.Subscribe(own, count);
    heard.online.Subscribe(own, count);
    heard.onlineCount.Subscribe(own, count);
    heard.staff.Subscribe(own, count);
    heard.watching.Subscribe(own, count);
  });
  const auto recorded = [this](const char* kind) {
    return In(world.server(), [&] { return ServerAuditLog::Current().Latest(1000, {.kind = kind}).size(); });
  };
  for (const auto own : {CommandRule::Everybody, CommandRule::Moderators}) {
    In(world.server(), [&] { Staff::ServerSetStaffRole(kAli, static_cast<StaffRole>(own)); });
    world.Run(1s);
    const auto tryOut = [&]<auto Command>(const StaffCommand<Command>& command) {
      if (command.right == own && own == CommandRule::Moderators) return;  // he may
      In(ali, [] {
        const auto send = [](const auto&... arguments) {
          OfOwnShip<Staff>()->ToServer<Command>(arguments...);
        };
        std::apply(send, AimedAtDeniz(typename call_detail::Call<Command>::Sent()));
      });
    };
    std::apply([&](const auto&... commands) { (tryOut(commands), ...); }, StaffCommands());
    world.Run(1s);
  }
  EXPECT_GE(recorded("security.staff_denied"), 30U) << "then they are only counted";
  EXPECT_EQ(recorded("staff."), 0U);
  EXPECT_EQ(answers, 0);
}

TEST_F(StaffOrders, PunishOnlyCaptainsWhoAreThereAndEachInTurn) {
  const auto exists = [&](int32_t account) {
    return In(world.server(), [=] { return PlayerSaveUtility::SaveFileExists(account); });
  };
  EXPECT_THAT(Order<&Staff::CmdAdminUnmute>(99), HasSubstr("99"));
  for (const int32_t minutes : {0, 60}) {
    EXPECT_EQ(Order<&Staff::CmdAdminBan>(99, minutes, std::string("early")), "Player not found.");
    world.Run(1s);
  }
  EXPECT_EQ(Order<&Staff::CmdAdminMute>(99, 60, std::string("early")), "Player not found.");
  EXPECT_FALSE(exists(99)) << "whoever signs up and gets the number is free";

  world.Run(1s);
  const auto mutes = [&] {
    return In(world.server(), [] {
      return ServerAuditLog::Current().Latest(500, {.kind = "staff.mute", .accountId = 5}).size();
    });
  };
  In(deniz, [] {
    for (int minutes = 1; minutes <= 10; ++minutes)
      OfOwnShip<Staff>()->ToServer<&Staff::CmdAdminMute>(kAli, minutes, std::string("spam"));
  });
  world.Run(3500ms);
  EXPECT_EQ(mutes(), 4U);
  world.Run(10s);
  EXPECT_EQ(mutes(), 10U) << "none is lost";
}

TEST_F(StaffOrders, AreOverForWhoeverIsBanned) {
  const auto isBanned = [&] {
    return In(world.server(), [] { return Punishments::IsAccountBanned(kAli).has_value(); });
  };
  In(world.server(), [] {
    Staff::ServerSetStaffRole(kAli, StaffRole::Admin);
    Punishments::Ban(kAli, 60, "rogue", "console");
  });
  In(ali, [] { OfOwnShip<Staff>()->ToServer<&Staff::CmdAdminUnban>(kAli); });
  world.Run(500ms);
  EXPECT_TRUE(isBanned()) << "he still reads why";
  EXPECT_EQ(In(world.server(), [] { return Staff::RoleOf(kAli); }), StaffRole::Admin) << "once he may return";
}

TEST_F(StaffOrders, GiveAndTakeWhatThereIs) {
  In(world.server(), [&] {
    Of<PlayerStatsOnline>().ServerSetTotalXp(300);
    Of<PlayerLevelOnline>().ServerSetQuestXp(200);
    Of<PlayerItemInventoryOnline>().ServerAddItem("patch", 95'000);
  });
  constexpr auto kGive = &Staff::CmdAdminGiveCurrency, kTake = &Staff::CmdAdminTakeCurrency;
  constexpr auto kGiveItem = &Staff::CmdAdminGiveInventory, kTakeItem = &Staff::CmdAdminTakeInventory;
  EXPECT_EQ(Order<kGive>(kAli, " ALTIN ", 5'000'000'000), "Ali was given 5.000.000.000 gold.");
  EXPECT_EQ(Order<kGive>(kAli, "xp", 5'000'000'000), "At most 2.147.483.647 can be given at once.");
  EXPECT_EQ(Order<kGive>(kAli, "golds", 1), "Unknown currency: golds");
  EXPECT_EQ(Order<kGive>(99, "gold", 1), "The player is offline or was not found.");
  EXPECT_EQ(Order<kTake>(kAli, "inci", 7000), "Ali does not have enough pearls (asked for: 7.000).");
  EXPECT_EQ(Order<kTake>(kAli, "exp", 1000), "200 XP was taken from Ali. (The level stays.)");
  EXPECT_EQ(Order<kTake>(kAli, "exp", 1000), "Ali has no XP to take.");
  EXPECT_EQ(Of<PlayerStatsOnline>().totalXp, 100);

  EXPECT_EQ(Order<kGiveItem>(kAli, "patch", 1'000'000), "Ali was given patch x5.000.");
  EXPECT_EQ(Order<kGiveItem>(kAli, "patch", 1), "The captain has no room for it.");
  EXPECT_EQ(Order<kGiveItem>(kAli, "cannon_60", 3), "Ali was given cannon_60 x3.");
  EXPECT_EQ(Order<kGiveItem>(kAli, "starter_pack_1", 9), "Ali was given the starter pack 'Paket'.");
  EXPECT_THAT(Order<kGiveItem>(kAli, "starter_pack_1", 1), HasSubstr("did not get it again"));
  EXPECT_THAT(Order<kTakeItem>(kAli, "60LIK TOP", 5), HasSubstr("x3 was removed from Ali. Left: 0."));
  EXPECT_THAT(Order<kTakeItem>(kAli, "60LIK TOP", 5), HasSubstr("nothing was removed"));

  const auto trail =
      In(world.server(), [] { return ServerAuditLog::Current().Latest(100, {.kind = "money.gold"}); });
  EXPECT_THAT(trail.at(0).dataJson, HasSubstr(R"("src":"staff")"));
  EXPECT_EQ(trail.at(0).actor, "staff:Deniz");
}

TEST_F(StaffOrders, ChangeWhatACaptainIs) {
  EXPECT_EQ(Order<&Staff::CmdAdminApplyBuff>(kAli, "fuse_boy", 5000), "Ali got fuse_boy for 3650 days.");
  EXPECT_EQ(Order<&Staff::CmdAdminApplyBuff>(kAli, "speed", 1), "Unknown buff: speed");
  EXPECT_THAT(Order<&Staff::CmdAdminRenamePlayer>(kAli, " Veli "), HasSubstr("Veli"));
  EXPECT_THAT(Order<&Staff::CmdAdminRenamePlayer>(kAli, "V"), HasSubstr("3-16"));
  EXPECT_THAT(Order<&Staff::CmdAdminMaxLevel>(kAli), StartsWith("Veli is now level"));
  EXPECT_THAT(Order<&Staff::CmdAdminSetBonusMapDailyLimit>(1500), HasSubstr("999 a day in total"));
  In(world.server(), [&] { Of<PlayerStatsOnline>().ServerTakeDamage(100'000); });
  world.Run(1s);
  ASSERT_TRUE(Of<PlayerStatsOnline>().isDead);
  EXPECT_NE(Order<&Staff::CmdAdminRespawn>(kAli), "");
  EXPECT_FALSE(Of<PlayerStatsOnline>().isDead);
}

TEST_F(StaffOrders, MoveShipsToPlacesThatThereAre) {
  const auto mapOf = [&](int32_t account) {
    return world.ShipOf(account)->object().Get<MapLocationOnline>()->MapCode();
  };
  const auto wayBackOf = [&](int32_t account) {
    return In(world.server(), [&] { return PlayerSaveUtility::LoadInt(account, "PreHuntMapNumber"); });
  };
  for (const auto& [number, layer] : {std::pair{13, 1}, {5, 3}, {21, 1}, {-1, 1}})
    EXPECT_EQ(Order<&Staff::CmdAdminSendPlayerToMap>(kAli, number, layer), "Invalid map.");
  EXPECT_THAT(Order<&Staff::CmdAdminSendPlayerToMap>(kAli, 4, 2), HasSubstr("4/2"));
  EXPECT_EQ(mapOf(kAli), "4/2");
  EXPECT_NE(Order<&Staff::CmdAdminSendPlayerToMap>(kAli, 0, 0), "");
  EXPECT_EQ(wayBackOf(kAli), 4);
  Order<&Staff::CmdAdminTeleportSelfToMap>(3, 1);
  EXPECT_NE(Order<&Staff::CmdAdminTeleportToPlayer>(kAli), "");
  EXPECT_EQ(mapOf(kDeniz), "0/0");
  EXPECT_EQ(wayBackOf(kDeniz), 3);
  EXPECT_NE(Order<&Staff::CmdAdminSendToHarbor>(0), "");
  EXPECT_EQ(mapOf(kDeniz), "1/1");
  const Vec2 place = Own<ShipMovement>().basePos;
  Order<&Staff::CmdAdminTeleportSelfToPoint>(Vec2{NAN, 5});
  EXPECT_EQ(Own<ShipMovement>().basePos.Get(), place);
  Order<&Staff::CmdAdminSetSelfSpeed>(NAN);
  EXPECT_EQ(Own<ShipMovement>().speedMultiplier, 1);
}

TEST_F(StaffOrders, AreNotForTheLastCaptainOnceAnotherIsSearched) {
  const auto search = [this](const char* number) {
    In(deniz, [number] {
      OnScreen<UiTextField>("SearchInput").Set(number);
      OnScreen<UiButton>("SearchButton").onClick.Raise();
    });
  };
  In(deniz, [] { Scene::Current().First<AdminPanelUI>()->Open(); });
  search("5");
  world.Run(200ms);
  EXPECT_EQ(In(deniz, [] { return AdminSelectedPlayer::Instance->playerName; }), "Ali");
  world.network.line.delay = 0.5;
  search("1");
  In(deniz, [] { OnScreen<UiButton>("InvisibleOn").onClick.Raise(); });
  world.Run(2s);
  EXPECT_FALSE(PlayerStealthOnline::IsHidden(world.ShipOf(kAli)->object()));
}

TEST_F(StaffOrders, WatchACaptainWhereverHeSails) {
  const auto sees = [&](uint32_t netId) { return In(deniz, [&] { return Network::Current().Find(netId); }); };
  const uint32_t netId = world.ShipOf(kAli)->netId();
  Order<&Staff::CmdAdminSetInvisible>(kAli, true);
  Order<&Staff::CmdAdminSetSelfSpeed>(4);
  Order<&Staff::CmdAdminSpectate>(kAli);
  In(world.server(), [&] { Of<ShipMovement>().ServerPlaceOnMap(3, 1, {500, 300}); });
  world.Run(3s);
  EXPECT_TRUE(sees(netId)) << "though he has hidden his ship";
  EXPECT_TRUE(Own<PlayerStealthOnline>().invisibleActive);
  EXPECT_TRUE(Own<PlayerStatsOnline>().adminGodMode);

  In(world.server(), [&] { Staff::ServerSetStaffRole(kDeniz, StaffRole::Player); });
  EXPECT_TRUE(Own<Staff>().IsAdmin()) << "for good";
  const auto queueOfOwnShip = [&] {
    return In(deniz, [] { return OfOwnShip<Staff>()->object().GetBelow<SpriteRenderer>()->queue; });
  };
  EXPECT_LT(queueOfOwnShip(), 0) << "beneath the one that he watches";
  In(deniz, [] { Input::Current().PressKey("Escape"); });
  world.Run(100ms);
  In(deniz, [] { Input::Current().ReleaseKey("Escape"); });
  EXPECT_EQ(In(deniz, [] { return KitWindow::OpenCount(); }), 0) << "the key does one thing";
  EXPECT_EQ(queueOfOwnShip(), 0);
  world.Run(3s);
  EXPECT_FALSE(sees(netId));
  EXPECT_FALSE(Own<PlayerStealthOnline>().invisibleActive);
  EXPECT_FALSE(Own<PlayerStatsOnline>().adminGodMode);

  // Who is no administrator any more keeps nothing of it.
  Program& can = world.Arrive(7, "Can");
  const auto powers = [&] {
    const Object& ship = world.ShipOf(7)->object();
    return std::tuple(ship.Get<PlayerStatsOnline>()->adminGodMode.Get(),
                      ship.Get<PlayerStealthOnline>()->invisibleActive.Get(),
                      ship.Get<ShipMovement>()->speedMultiplier.Get(),
                      ship.Get<PlayerShipSkinOnline>()->selectedSkinId.Get());
  };
  In(world.server(), [] {
    Content().skins.Add({.skinId = 900, .skinName = "Hayalet", .skinCategory = ShipSkinCategory::Admin});
  });
  EXPECT_EQ(Order<&Staff::CmdAdminSetStaffRole>(7, 5), "Account 7 now has the role Admin.");
  In(can, [] {
    OfOwnShip<Staff>()->ToServer<&Staff::CmdAdminSetSelfSpeed>(8.0f);
    OfOwnShip<Staff>()->ToServer<&Staff::CmdAdminSetSelfGod>(true);
    OfOwnShip<Staff>()->ToServer<&Staff::CmdAdminSetInvisible>(7, true);
    OfOwnShip<PlayerShipSkinOnline>()->ToServer<&PlayerShipSkinOnline::CmdSelectSkin>(900);
  });
  world.Run(1s);
  EXPECT_EQ(powers(), std::tuple(true, true, 8.0f, 900));
  Order<&Staff::CmdAdminSetStaffRole>(7, 1);
  EXPECT_EQ(powers(), std::tuple(false, false, 1.0f, 1));
  EXPECT_EQ(Order<&Staff::CmdAdminSetStaffRole>(77, 2), "Player not found.") << "a slip of the finger";

  // Who signs in anew while he watches has his own ship, and others see it.
  Order<&Staff::CmdAdminSpectate>(kAli);
  In(deniz, [] { Network::Current().Stop(); });
  world.Run(3s);
  EXPECT_TRUE(Own<PlayerStealthOnline>().invisibleActive) << "nor is he betrayed while his line is broken";
  world.Arrive(kDeniz, "Deniz");
  EXPECT_FALSE(Own<PlayerStealthOnline>().invisibleActive);
}

TEST_F(StaffOrders, BringBossesByNameStrengthAndTitle) {
  const struct {
    const char *order, *reply;
  } cases[] = {
      {" LISTE ", "Bosses/NPCs (2): Admiral, Admiral Bone"},
      {"admiral", "Admiral has come (1/1), HP 1.000"},
      {"admiral 2,5  Old <b>Terror", "Old bTerror has come (1/1), HP 2.500"},
      {"admiral Old Terror", "Old Terror has come (1/1), HP 1.000"},
      {"admiral nan", "nan has come (1/1), HP 1.000"},
      {"admiral BONE 2", "Bone has come (1/1), HP 2.000"},
      {"admiral 500", "Admiral has come (1/1), HP 50.000"},
      {"kraken", "Not found: kraken"},
  };
  for (const auto& [order, reply] : cases) {
    In(world.server(), [&] { Own<Staff>().ServerAdminBossCommand(order); });
    world.Run(200ms);
    EXPECT_THAT(answer, StartsWith(reply));
  }
}
