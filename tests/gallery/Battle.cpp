// Each kind of ammunition in a row of its own, at eight moments from the shot to the smoke after the hit.
#include "common/content/Catalogues.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "game/sea/BattleFx.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr int kMoments = 8;
constexpr float kBetweenMoments = 0.2f, kFlight = 0.8f;

struct Target : Combatant {
  Kind kind() const override { return Kind::NpcShip; }
  int32_t ServerTakeDamage(int32_t, NetworkIdentity*) override { return 0; }

  std::string ammoId;
  float fires = 0;  // in seconds
  void OnFrame() override {
    const float before = fires;
    fires -= Clock::Current().FrameStep();
    const Vec2 place = object().position().Flat();
    if (before > 0 && fires <= 0)
      RpcShot({.targetPlace = place + Vec2{3.6f, 0}, .ammoId = ammoId, .flightSeconds = kFlight});
    if (before > -kFlight && fires <= -kFlight)
      RpcImpact({.place = place + Vec2{3.6f, 0}, .damage = 240, .ammoId = ammoId});
  }
};

}  // namespace

void ShowBattle(Scene& scene) {
  ShowSea(scene);
  for (SpriteRenderer* ship : scene.All<SpriteRenderer>())
    if (ship->mode == SpriteMode::Simple) ship->object().Destroy();
  while (Object* name = scene.FindByName("Nameplate")) name->Destroy();
  scene.Add("BattleFx").Add<BattleFx>();
  float row = 0;
  for (const AmmoDefinition& ammo : Content().ammunition) {
    for (int moment = 0; moment < kMoments; ++moment) {
      scene.Build("Ship", [&](Object& object) {
        object.SetPosition(Vec2{-24 + 6.4f * static_cast<float>(moment), 20 - row * 4});
        object.Add<NetworkIdentity>();
        auto& target = object.Add<Target>();
        target.ammoId = ammo.ammoId;
        target.fires = 0.3f + kBetweenMoments * static_cast<float>(kMoments - 1 - moment);
        object.Add<SpriteRenderer>(Sprites::LoadOrStandIn("Ships/skin_3#0"), 20);
      });
    }
    ++row;
  }
}
