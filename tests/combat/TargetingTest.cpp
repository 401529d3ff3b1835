#include "combat/Fight.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "game/combat/PlayerTargeting.h"
#include "game/economy/PlayerStealthOnline.h"
#include "render/Camera.h"

namespace {

TEST_F(Fight, ACaptainAimsAndFiresByKeys) {
  const auto press = [this](const char* key) {
    In(*ali, [key] { Input::Current().PressKey(key); });
    world.Run(20ms);
    In(*ali, [key] {
      Input::Current().ReleaseKey(key);
      Input::Current().EndFrame();
    });
  };
  In(*ali, [] {
    Object& camera = Scene::Current().Add("Camera");
    camera.SetPosition(kMiddle);
    camera.Add<Camera>().size = 15;
  });
  press("F");
  world.Run(3s);
  EXPECT_EQ(Stats(kVeli).currentHp, 1000);  // at nobody

  press("Tab");
  press("F");
  world.Run(3s);
  EXPECT_LT(Stats(kVeli).currentHp, 1000);
  In(*ali, [] {
    const auto* targeting = Network::Current().localPlayer()->object().Get<PlayerTargeting>();
    EXPECT_EQ(targeting->CurrentTarget()->FighterName(), "Veli");
    EXPECT_TRUE(targeting->IsAttacking());
  });
}

TEST_F(Fight, AHiddenShipCannotBeChosen) {
  In(*ali, [] {
    Object& camera = Scene::Current().Add("Camera");
    camera.SetPosition(kMiddle);
    camera.Add<Camera>().size = 15;
  });
  const auto chosen = [this] {
    return In(*ali, [] {
      auto* targeting = Network::Current().localPlayer()->object().Get<PlayerTargeting>();
      targeting->SelectTarget(nullptr);
      targeting->CycleTarget(1);
      return targeting->CurrentTarget() != nullptr;
    });
  };
  EXPECT_TRUE(chosen());
  In(world.server(), [this] { Of<PlayerStealthOnline>(kVeli).ServerHide(60); });
  world.Run(200ms);
  EXPECT_FALSE(chosen());
}

}  // namespace
