#include "game/sea/effects/ShotLook.h"

#include <algorithm>

#include "base/Text.h"
#include "common/content/AmmoDefinition.h"
#include "game/sea/effects/BombShellFx.h"
#include "game/sea/effects/FireFx.h"
#include "game/sea/effects/FireworkFx.h"

namespace {

// ---- Iron

constexpr ShotLook::Trail kPowderSmoke[] = {{{.life = {0.38f},
                                              .size = {0.1f},
                                              .endSize = 2.4f,
                                              .rise = {0.12f},
                                              .angle = {0, 6.28f},
                                              .color = {0.94f, 0.94f, 0.92f, 0.32f}},
                                             {.unit = 6}}};
constexpr ParticleKind kWood = {.picture = Mote::Square,
                                .life = {0.5f, 0.9f},
                                .size = {0.04f, 0.08f},
                                .speed = 1.4f,
                                .height = 0.25f,
                                .rise = {0.8f, 2},
                                .gravity = 3,
                                .angle = {0, 6.28f},
                                .color = {0.45f, 0.28f, 0.15f, 1},
                                .otherColor = {0.78f, 0.56f, 0.34f, 1},
                                .spin = {-9, 9}};
constexpr ParticleKind kIronSparks = {.picture = Mote::Ember,
                                      .life = {0.3f, 0.6f},
                                      .size = {0.08f, 0.13f},
                                      .speed = 1.6f,
                                      .height = 0.25f,
                                      .rise = {0.5f, 2},
                                      .gravity = 3,
                                      .color = {1, 0.85f, 0.4f, 1},
                                      .otherColor = {1, 0.45f, 0.1f, 1}};
constexpr ParticleKind kDust = {.life = {0.5f, 0.8f},
                                .size = {0.18f, 0.28f},
                                .endSize = 2.4f,
                                .scatter = 0.15f,
                                .speed = 0.3f,
                                .height = 0.25f,
                                .rise = {0.2f, 0.4f},
                                .angle = {0, 6.28f},
                                .color = {0.5f, 0.47f, 0.45f, 0.55f},
                                .otherColor = {0.7f, 0.68f, 0.66f, 0.5f}};
constexpr ParticleKind kIronBlast = {
    .picture = Mote::Explosion, .life = {0.5f, 0.65f}, .size = {0.9f, 1.1f}, .height = 0.1f};
constexpr ShotLook::Burst kIronLanding[] = {{kIronBlast}, {kDust, 3}, {kWood, 12}, {kIronSparks, 5}};
constexpr ShotLook::Burst kHollowLanding[] = {{kDust, 2}, {kWood, 8}, {kIronSparks, 2}};

constexpr ShotLook kIron = {.shell = "Plain", .trail = kPowderSmoke, .landing = kIronLanding},
                   kHollow = {.shell = "Hollow", .trail = kPowderSmoke, .landing = kHollowLanding};

// Its name tells what a ball is filled with.
const ShotLook& LookOfBall(const AmmoDefinition& ammo) {
  const auto isCalled = [&](std::string_view part) { return ContainsIgnoreCase(ammo.ammoId, part); };
  if (ammo.isHollowAmmo || isCalled("hollow") || isCalled("oyuk")) return kHollow;
  return isCalled("explos") || isCalled("patlay") ? BombShellFx::Look(BombShellStyle::None) : kIron;
}

// ---- Thrown by hand

constexpr ShotLook::Burst kHarpoonLanding[] = {{kWood, 10}, {kIronSparks, 3}};
constexpr ShotLook kHarpoons[] = {{"hunting_harpoon", {}, kPowderSmoke, kHarpoonLanding, true},
                                  {"corsairharpoon", {}, kPowderSmoke, kHarpoonLanding, true},
                                  {"barbed_harpoon", {}, kPowderSmoke, kHarpoonLanding, true},
                                  {"leviathan_harpoon", {}, kPowderSmoke, kHarpoonLanding, true}};

constexpr ShotLook::Light kTipGlow[] = {{{1, 0.85f, 0.5f, 0.9f}, 0.5f}};
constexpr ShotLook kThrown = {.lights = kTipGlow, .trail = kPowderSmoke, .landing = kIronLanding};

}  // namespace

const ShotLook& ShotLook::Of(const AmmoDefinition* ammo, int shot) {
  if (!ammo) return kIron;
  if (ammo->fireworkShell) return FireworkFx::Look(shot);
  if (ammo->bombShell != BombShellStyle::None) return BombShellFx::Look(ammo->bombShell);
  if (ammo->iceShell) return BombShellFx::Look(BombShellStyle::Ice);
  if (ammo->dragonFire) return FireFx::Dragon();
  return LookOfBall(*ammo);
}

bool ShotLook::IsPainted(const AmmoDefinition& ammo) {
  return ammo.render3DCannonball || !IsBall(ammo);
}

bool ShotLook::IsBall(const AmmoDefinition& ammo) {
  return !ammo.fireworkShell && ammo.bombShell == BombShellStyle::None && !ammo.iceShell && !ammo.dragonFire;
}

const ShotLook& ShotLook::OfHarpoon(std::string_view harpoonId) {
  const auto* found = std::ranges::find(kHarpoons, harpoonId, &ShotLook::shell);
  return found == std::end(kHarpoons) ? kHarpoons[0] : *found;
}

const ShotLook& ShotLook::OfItem(std::string_view itemId) {
  if (itemId == "hell_fire") return FireFx::HellFire();
  return itemId == "riders_fire" ? FireFx::Riders() : kThrown;
}
