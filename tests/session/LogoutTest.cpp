#include <gtest/gtest.h>

#include "common/maps/ShipMovement.h"
#include "common/saving/ServerAuditLog.h"
#include "game/hud/TopPanelUI.h"
#include "game/store/PlayerPremiumOnline.h"
#include "support/CaptainWorld.h"

namespace {

struct Logout : CaptainWorld {
  Program& ali = Arrive(5);
  TopPanelUI& panel = *In(ali, [this] { return ali.scene.First<TopPanelUI>(); });

  Logout() { Run(1s); }

  void Ask() {
    In(ali, [this] { panel.StartLogoutCountdown(); });
  }
  // What the panel says in its large letters, or its message; nothing while it is hidden.
  std::string Shown() {
    return In(ali, [this] {
      const Object& shown = *panel.scene().FindByName("LogoutCountdownPanel", Object::Which::All);
      if (!shown.IsActive()) return std::string();
      return shown.Find("CountdownText")->Get<UiLabel>()->text +
             shown.Find("MessageText")->Get<UiLabel>()->text;
    });
  }
};

}  // namespace

TEST(Logout, CountsDownThenEndsTheProgram) {
  Logout world;
  world.Ask();
  EXPECT_EQ(world.Shown(), "30");
  world.Run(29500ms);
  EXPECT_EQ(world.Shown(), "1");
  world.Run(1s);
  EXPECT_FALSE(world.ShipOf(5)) << "the server takes a ship at rest from the sea at once";
  EXPECT_FALSE(world.ali.IsQuitting());
  EXPECT_FALSE(In(world.ali, [&] { return world.panel.scene().FindByName("CancelLogoutButton"); }));
  world.Run(1s);
  EXPECT_TRUE(world.ali.IsQuitting());
}

TEST(Logout, LeavesTheSeaAlsoWhenTheProgramWasHeldUp) {
  for (const auto pause : {4s, 15s}) {
    Logout world;
    world.Ask();
    world.Run(20s);
    world.heldUp = &world.ali;
    world.Run(pause);
    world.heldUp = nullptr;
    world.Run(100ms);
    const bool beginsAgain = pause > 5s;
    EXPECT_EQ(world.Shown(), beginsAgain ? "30" : "6");
    world.Run(31s);
    EXPECT_TRUE(world.ali.IsQuitting());
    EXPECT_FALSE(world.ShipOf(5));
  }
}

TEST(Logout, EndsTheProgramOnceTheServerHasHeardOfIt) {
  Logout world;
  world.Ask();
  world.Run(29900ms);
  world.network.line.delay = 3;
  world.Run(2500ms);
  EXPECT_FALSE(world.ali.IsQuitting()) << "the order would be lost, and his ship lie at sea";
  world.Run(4s);
  EXPECT_TRUE(world.ali.IsQuitting());
  EXPECT_FALSE(world.ShipOf(5));
}

TEST(Logout, WaitsForAServerThatIsSilent) {
  Logout world;
  world.Ask();
  world.Run(24s);
  world.heldUp = &world.server();
  world.Run(9s);
  EXPECT_EQ(world.Shown(), "0");
  EXPECT_FALSE(world.ali.IsQuitting()) << "his ship would lie at sea";
  world.heldUp = nullptr;
  world.Run(2s);
  EXPECT_TRUE(world.ali.IsQuitting());
  EXPECT_FALSE(world.ShipOf(5));
}

TEST(Logout, LeavesTheSeaAlsoWhenItsBeginningCameLate) {
  for (const bool isPremium : {false, true}) {
    Logout world;
    In(world.server(),
       [&] { world.ShipOf(5)->object().Get<PlayerPremiumOnline>()->AddPremiumDays(isPremium ? 1 : 0); });
    world.Run(1s);
    world.network.line.delay = 4;
    world.Ask();
    world.Run(100ms);
    world.network.line.delay = 0;
    world.Run(isPremium ? 11s : 31s);
    world.Ask();  // because it seems to hang
    world.Run(5s);
    EXPECT_TRUE(world.ali.IsQuitting());
    EXPECT_FALSE(world.ShipOf(5));
  }
}

TEST(Logout, StandsInTheTrailHoweverTheSessionEnds) {
  CaptainWorld world;
  Program& ali = world.Arrive(5);
  world.Arrive(6, "Eve");
  world.Run(130s);
  world.Drop(ali);
  world.Run(60s);
  In(world.server(), [] {
    Network::Current().Stop();
    const ServerAuditLog& trail = ServerAuditLog::Current();
    const auto lastOf = [&trail](int32_t account) { return trail.ForAccount(account).at(0).message; };
    EXPECT_EQ(lastOf(5), "Oyundan çıktı (2 dk oynadı).");
    EXPECT_EQ(lastOf(6), "Oyundan çıktı (3 dk oynadı).");
  });
}

TEST(Logout, EndsWhenTheShipMoves) {
  Logout world;
  world.Ask();
  world.Run(20s);
  In(world.server(), [&] { world.ShipOf(5)->object().Get<ShipMovement>()->ForceSetPosition({56, 60}); });
  world.Run(200ms);
  EXPECT_EQ(world.Shown(), "Hareket ettiğin için çıkış iptal edildi.");
  world.Ask();  // while the warning is still there
  world.Run(5500ms);
  EXPECT_EQ(world.Shown(), "25") << "the end of the warning must not hide the countdown";
  world.Run(20s);
  EXPECT_FALSE(world.ali.IsQuitting());
}

TEST(Logout, ComesByItselfForAnIdleCaptain) {
  Logout world;
  world.Run(290s);
  EXPECT_EQ(world.Shown(), "");
  world.Run(50s);
  EXPECT_TRUE(world.ali.IsQuitting());
}
