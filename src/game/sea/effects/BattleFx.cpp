#include "game/sea/effects/BattleFx.h"

#include <algorithm>
#include <cmath>

#include "base/Random.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/Databases.h"
#include "common/content/UsableItemDefinition.h"
#include "common/windows/UIAudioManager.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "engine/Sounds.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/sea/effects/DamagePopup.h"
#include "game/sea/effects/KrakenSlamFx.h"
#include "game/sea/effects/KrakenSplash.h"
#include "game/sea/effects/Particles.h"
#include "game/sea/effects/ProjectileVisuals.h"
#include "net/Network.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr int kOrder = 60;            // over ships, under their names
constexpr float kFarthestHeard = 40;  // units

constexpr ParticleKind kBlast = {
    .picture = Mote::Explosion, .life = {0.55f, 0.7f}, .size = {1.7f, 2.1f}, .scatter = 0.5f};
constexpr ParticleKind kSparks = {.picture = Mote::Ember,
                                  .life = {0.4f, 0.8f},
                                  .size = {0.22f},
                                  .scatter = 0.6f,
                                  .speed = 2.5f,
                                  .height = 0.4f,
                                  .rise = {2, 4},
                                  .gravity = 9,
                                  .color = {1, 0.85f, 0.5f, 1}};
constexpr ParticleKind kDarkSmoke = {.life = {0.8f, 1.4f},
                                     .size = {0.6f, 0.9f},
                                     .endSize = 2.4f,
                                     .scatter = 0.6f,
                                     .speed = 0.3f,
                                     .height = 0.5f,
                                     .rise = {0.7f},
                                     .angle = {0, 6.28f},
                                     .color = {0.5f, 0.48f, 0.49f, 0.4f}};
constexpr ParticleKind kExplosion = {.picture = Mote::Explosion, .life = {0.9f}, .size = {4.5f}};

// Monsters don't burn.
constexpr ParticleKind kFlash = {.picture = Mote::Star,
                                 .life = {0.25f},
                                 .size = {1.6f},
                                 .endSize = 1.5f,
                                 .height = 0.6f,
                                 .color = {1, 0.95f, 0.8f, 1}};
constexpr ParticleKind kMonsterDrops = {.life = {0.5f, 0.9f},
                                        .size = {0.12f, 0.24f},
                                        .scatter = 0.4f,
                                        .speed = 2,
                                        .height = 0.2f,
                                        .rise = {2, 4},
                                        .gravity = 9,
                                        .color = {0.85f, 0.95f, 1, 0.9f}};
constexpr ParticleKind kLaurels = {.picture = Mote::Star,
                                   .life = {1, 1.8f},
                                   .size = {0.35f, 0.6f},
                                   .scatter = 1.2f,
                                   .speed = 0.8f,
                                   .height = 0.8f,
                                   .rise = {1.2f, 2.4f},
                                   .gravity = 1,
                                   .color = {1, 0.85f, 0.3f, 1},
                                   .otherColor = {1, 0.97f, 0.75f, 1},
                                   .spin = {-3, 3}};

// A hull burns below this share of its HP, and in one more place below each of the others.
constexpr float kBurnsBelow[] = {0.6f, 0.35f, 0.15f};
constexpr Vec2 kBurningSpots[] = {{0.1f, 0.05f}, {-0.5f, -0.1f}, {0.6f, -0.15f}};
constexpr ParticleKind kFlame = {.picture = Mote::Fire,
                                 .life = {0.35f, 0.6f},
                                 .size = {0.35f, 0.6f},
                                 .endSize = 0.3f,
                                 .scatter = 0.14f,
                                 .speed = 0.1f,
                                 .height = 0.35f,
                                 .rise = {0.9f, 1.5f},
                                 .angle = {-0.25f, 0.25f},
                                 .color = {1, 0.8f, 0.4f, 0.9f},
                                 .otherColor = {1, 0.4f, 0.1f, 0.8f}};
constexpr ParticleKind kBurningSmoke = {.life = {1.4f, 2.2f},
                                        .size = {0.3f, 0.45f},
                                        .endSize = 2.6f,
                                        .scatter = 0.1f,
                                        .speed = 0.15f,
                                        .height = 0.7f,
                                        .rise = {0.7f, 1.1f},
                                        .angle = {0, 6.28f},
                                        .color = {0.2f, 0.19f, 0.2f, 0.5f},
                                        .otherColor = {0.42f, 0.4f, 0.39f, 0.4f}};
constexpr ParticleKind kEmbers = {.picture = Mote::Ember,
                                  .life = {0.8f, 1.5f},
                                  .size = {0.06f, 0.14f},
                                  .scatter = 0.2f,
                                  .speed = 0.4f,
                                  .height = 0.5f,
                                  .rise = {0.6f, 1.4f},
                                  .color = {1, 0.85f, 0.4f, 1},
                                  .otherColor = {1, 0.5f, 0.15f, 1}};

// Stands on a ship whose shots sound higher and higher: each ship begins at the first pitch.
struct ShotPitch : Component {
  size_t next = 0;
};

// The player may want to hear no other guns than his own.
bool IsHeard(const Combatant& shooter) {
  return shooter.IsOwner() || UIAudioManager::OtherShots.IsOn();
}

Vec2 PlaceOf(const Component& part) {
  return part.object().position().Flat();
}

}  // namespace

void BattleFx::OnCreate() {
  particles_ = &object().Add<Particles>();
  particles_->sortingOrder = kOrder - 1;  // whoever is shot at wants to see the balls
  projectiles_ = &object().Add<ProjectileVisuals>();
  projectiles_->sortingOrder = kOrder;
  Combatant::ShotSeen().Subscribe(
      *this, [this](Combatant& shooter, const Combatant::Shot& shot) { ShowShot(shooter, shot); });
  Combatant::ImpactSeen().Subscribe(
      *this, [this](Combatant& shooter, const Combatant::Impact& impact) { ShowImpact(shooter, impact); });
  Combatant::HitSeen().Subscribe(*this, [this](Combatant& ship) { ShowHit(ship); });
  PlayerCombatOnline::VictorySeen().Subscribe(*this, [this](PlayerCombatOnline& ship) { ShowVictory(ship); });
  Combatant::HealSeen().Subscribe(*this, [this](Combatant& ship, int32_t amount) {
    if (!ProjectileVisuals::IsOutOfSight(PlaceOf(ship)))
      DamagePopup::SpawnHeal(scene(), PlaceOf(ship), amount);
  });
  Combatant::ExplosionSeen().Subscribe(*this, [this](Combatant& ship) { Explode(ship); });
}

// ---- What the server tells

void BattleFx::ShowShot(const Combatant& shooter, const Combatant::Shot& shot) {
  if (shot.weapon == Combatant::Weapon::Tentacle) return KrakenSlamFx::Spawn(shooter, shot, *particles_);
  projectiles_->Launch(shooter, shot);
  if (!IsHeard(shooter)) return;
  const AmmoDefinition* ammo = AmmoDatabase::GetAmmo(shot.ammoId);
  const char* clip = shot.weapon == Combatant::Weapon::Thrown      ? "SFX/harpoon_throw"
                     : shot.weapon == Combatant::Weapon::Broadside ? "SFX/cannon_large"
                                                                   : "SFX/cannon_medium";
  if (ammo && !ammo->customFireSound.empty()) clip = ammo->customFireSound.c_str();
  const UsableItemDefinition* item = ItemDatabase::GetItem(shot.ammoId);
  if (item && !item->customFireSound.empty()) clip = item->customFireSound.c_str();
  float pitch = Random::Current().Range(0.92f, 1.08f);
  if (ammo && !ammo->firePitchSteps.empty()) {
    const size_t step = shooter.object().GetOrAdd<ShotPitch>().next++;
    pitch = std::clamp(ammo->firePitchSteps[step % ammo->firePitchSteps.size()], 0.5f, 2.0f);
  }
  Play(clip, PlaceOf(shooter), pitch);
}

void BattleFx::ShowImpact(const Combatant& shooter, const Combatant::Impact& impact) {
  if (impact.damage > 0 && !impact.ammoId.empty()) {
    const AmmoDefinition* ammo = AmmoDatabase::GetAmmo(impact.ammoId);
    const char* clip = HarpoonDatabase::Get(impact.ammoId) ? "SFX/harpoon_hit" : "SFX/impact_wood";
    if (ammo && !ammo->customImpactSound.empty()) clip = ammo->customImpactSound.c_str();
    if (ItemDatabase::GetItem(impact.ammoId)) clip = "SFX/explosion";
    const auto burst = [clip = std::string(clip), place = impact.place] {
      Play(clip, place, Random::Current().Range(0.9f, 1.1f));
    };
    if (IsHeard(shooter)) burst();
    // A volley of rockets bursts one after the other, and one hears half of them.
    if (IsHeard(shooter) && ammo && ammo->fireworkShell && shooter.kind() == Combatant::Kind::CaptainsShip)
      for (const double later : {0.12, 0.24, 0.36}) After(later, burst);
  }
  // Whoever wants to hear no others still hears what he has sunk.
  if (impact.sankTarget && shooter.IsOwner() && !UIAudioManager::OtherShots.IsOn())
    Play("SFX/explosion", impact.place);
  if (!shooter.IsOwner() && ProjectileVisuals::IsOutOfSight(impact.place)) return;
  if (impact.critical) BurstOfFire(impact.place, 10);
  DamagePopup::Spawn(scene(), impact);
}

void BattleFx::ShowHit(const Combatant& target) {
  const Vec2 place = PlaceOf(target);
  if (ProjectileVisuals::IsOutOfSight(place)) return;
  if (target.kind() != Combatant::Kind::SeaMonster) return BurstOfFire(place, 6);
  particles_->Emit(kFlash, place, 1);
  particles_->Emit(kMonsterDrops, place, 16);
}

void BattleFx::ShowVictory(const Component& winner) {
  if (ProjectileVisuals::IsOutOfSight(PlaceOf(winner))) return;
  particles_->Emit(kLaurels, PlaceOf(winner), 20);
  particles_->Emit(kSparks, PlaceOf(winner), 16);
}

void BattleFx::BurstOfFire(Vec2 place, float strength) {
  particles_->Emit(kBlast, place, strength / 5);
  particles_->Emit(kSparks, place, strength);
  particles_->Emit(kDarkSmoke, place, strength / 3, {.delay = 0.2f});
}

void BattleFx::Explode(const Combatant& ship) {
  const Vec2 place = PlaceOf(ship);
  const bool isMonster = ship.kind() == Combatant::Kind::SeaMonster;
  if (isMonster)
    Play("SFX/splash", place, 0.8f);
  else if (IsHeard(ship))
    Play("SFX/explosion", place);
  if (ProjectileVisuals::IsOutOfSight(place)) return;
  if (isMonster) return KrakenSplash::Burst(*particles_, place, 1.2f, true);
  particles_->Emit(kExplosion, place, 1);
  particles_->Emit(kSparks, place, 14);
  particles_->Emit(kDarkSmoke, place, 6, {.delay = 0.2f});
}

void BattleFx::Burn(const Combatant& ship, float seconds) {
  const float hull =
      static_cast<float>(ship.currentHp) / static_cast<float>(std::max<int32_t>(ship.maxHp, 1));
  const auto* picture = ship.object().Get<SpriteRenderer>();
  if (ship.kind() == Combatant::Kind::SeaMonster || hull <= 0 || hull > kBurnsBelow[0] || !picture) return;
  // A ship that fades into the distance takes its fire along.
  const float strength = seconds * picture->opacity, damage = 1 - hull / kBurnsBelow[0];
  for (size_t spot = 0; spot < std::size(kBurnsBelow) && hull <= kBurnsBelow[spot]; ++spot) {
    const Vec2 place = PlaceOf(ship) + kBurningSpots[spot];
    particles_->Emit(kFlame, place, strength * (18 + 14 * damage));
    particles_->Emit(kBurningSmoke, place, strength * (4 + 5 * damage));
    particles_->Emit(kEmbers, place, strength * (4 + 6 * damage));
  }
}

void BattleFx::Play(std::string clip, Vec2 place, float pitch) {
  const NetworkIdentity* own = Network::Current().localPlayer();
  const float away = own ? Distance(PlaceOf(*own), place) : 0;
  constexpr float kLoudest = 0.5f;  // many guns fire at once
  const float volume = kLoudest * UIAudioManager::EffectsVolume() * std::max(0.0f, 1 - away / kFarthestHeard);
  if (volume > 0.01f) Sounds::Current().Play(std::move(clip), volume, pitch);
}

// ---- Each frame

void BattleFx::OnAfterFrame() {
  const float step = Clock::Current().FrameStep();
  for (const Combatant* ship : scene().All<Combatant>()) Burn(*ship, step);
}
