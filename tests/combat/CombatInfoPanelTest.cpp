#include <gmock/gmock.h>

#include "combat/Fight.h"
#include "common/maps/OwnShip.h"
#include "engine/Scene.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/hud/CombatInfoPanelUI.h"
#include "ui/UiControl.h"
#include "ui/UiLabel.h"

namespace {

// What the plates on Ali's screen say: "name role percent", from the top.
std::vector<std::string> Plates() {
  std::vector<std::string> plates;
  for (const auto& plate : Scene::Current().First<CombatInfoPanelUI>()->object().children()) {
    const auto text = [&plate](const char* name) { return plate->Find(name)->Get<UiLabel>()->text; };
    if (plate->IsActive()) plates.push_back(text("NameText") + " " + text("Role") + " " + text("Percent"));
  }
  return plates;
}

TEST_F(Fight, ThePlayScreenNamesTheTargetAndWhoAttacks) {
  const auto plates = [this] { return In(*ali, Plates); };
  const NetworkRef aim = NetworkRef::To(Stats(kVeli));
  In(*ali, [aim] {
    Network::Current().localPlayer()->object().Get<PlayerTargeting>()->SelectTarget(
        aim.Get()->object().Get<Combatant>());
  });
  world.Run(1s);
  EXPECT_THAT(plates(), testing::IsEmpty());  // nobody has fired

  In(world.server(), [&] { Stats(kVeli).ServerShowShot(Stats(kAli).identity(), "iron", 0.5f); });
  world.Run(3s);
  EXPECT_THAT(plates(), testing::ElementsAre("Veli SALDIRIYOR %100"));
  In(*ali, [aim] {
    auto& targeting = *OfOwnShip<PlayerTargeting>();
    targeting.SelectTarget(nullptr);
    const auto& shown = Scene::Current().First<CombatInfoPanelUI>()->object().children();
    shown.back()->Find("Background")->Get<UiButton>()->Press();
    EXPECT_EQ(targeting.CurrentTarget(), aim.Get()->object().Get<Combatant>());
  });
  world.Run(1s);
  EXPECT_THAT(plates(), testing::IsEmpty());

  In(world.server(), [&] {
    Stats(kVeli).currentHp = 501;
    Stats(kVeli).pendingDamage = 250;
    Stats(kAli).ServerShowShot(Stats(kVeli).identity(), "iron", 0.5f);
  });
  world.Run(1s);
  EXPECT_THAT(plates(), testing::ElementsAre("Veli HEDEF %26"));
  In(world.server(), [&] { Of<ShipMovement>(kVeli).ForceSetPosition(kMiddle + Vec2(16, 0)); });
  world.Run(1500ms);
  EXPECT_EQ(plates().size(), 1u);
  world.Run(1500ms);
  EXPECT_THAT(plates(), testing::IsEmpty());  // out of reach

  Place(kVeli, 3, kMiddle + Vec2(5, 0));
  In(world.server(), [&] { Stats(kVeli).ServerShowShot(Stats(kAli).identity(), "iron", 0.5f); });
  world.Run(1s);
  In(*ali, [aim] {
    auto& targeting = *OfOwnShip<PlayerTargeting>();
    targeting.SelectTarget(nullptr);
    targeting.Attack();
    EXPECT_EQ(targeting.CurrentTarget(), aim.Get()->object().Get<Combatant>()) << "who fired";
  });
}

TEST_F(Fight, TheTargetIsOnTheScreenWhileTheGunsAreLoaded) {
  constexpr int32_t kCan = 7;
  world.Arrive(kCan, "Can");
  Place(kCan, 3, kMiddle - Vec2(5, 0));
  In(world.server(), [] { Content().cannons.Find("gun")->reloadSeconds = 9; });
  world.Run(1s);
  const auto attack = [&](int32_t captain) {
    In(*ali, [aim = NetworkRef::To(Stats(captain))] {
      auto& targeting = *OfOwnShip<PlayerTargeting>();
      targeting.SelectTarget(aim.Get()->object().Get<Combatant>());
      targeting.Attack();
    });
  };
  attack(kVeli);
  world.Run(8s);
  EXPECT_THAT(In(*ali, Plates), testing::ElementsAre("Veli HEDEF %80"));
  attack(kCan);
  world.Run(500ms);
  EXPECT_THAT(In(*ali, Plates), testing::ElementsAre("Can HEDEF %100"));
}

}  // namespace
