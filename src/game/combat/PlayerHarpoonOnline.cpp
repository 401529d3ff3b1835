#include "game/combat/PlayerHarpoonOnline.h"

#include <algorithm>

#include "base/Numbers.h"
#include "common/content/Catalogue.h"
#include "common/content/HarpoonDefinition.h"
#include "common/localization/HudUi.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapLocationOnline.h"
#include "common/saving/SavedStock.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/combat/CombatRange.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/EquipmentDepot.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/economy/Shelf.h"
#include "game/economy/ShipStock.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/progression/TrophyBonusManager.h"
#include "net/Network.h"

void PlayerHarpoonOnline::OnServerStart() {
  if (auto* stats = Sibling<PlayerStatsOnline>())
    stats->serverDied.Subscribe(*this, [this] { StopHarpoonServer(); });
}

// ---- The stock

void PlayerHarpoonOnline::Load(int32_t accountId) {
  SavedStock::Load(accountId, "Harpoon_", ContentOf<Catalogue<HarpoonDefinition>>(), inventory);
  if (!ContentOf<Catalogue<HarpoonDefinition>>().IsEmpty())
    selectedHarpoonId = ContentOf<Catalogue<HarpoonDefinition>>()[0].harpoonId;
  SavedStock::LoadChoice(accountId, "SelectedHarpoon", selectedHarpoonId);
}

void PlayerHarpoonOnline::Save(int32_t accountId) {
  SavedStock::Save(accountId, "Harpoon_", ContentOf<Catalogue<HarpoonDefinition>>(), inventory);
  SavedStock::SaveChoice(accountId, "SelectedHarpoon", selectedHarpoonId);
}

int32_t PlayerHarpoonOnline::GetCount(const std::string& harpoonId) const {
  return ShipStock::CountOf(inventory, harpoonId);
}

bool PlayerHarpoonOnline::CanSelectHarpoon(const std::string& harpoonId) const {
  return ContentOf<Catalogue<HarpoonDefinition>>().Has(harpoonId) && GetCount(harpoonId) > 0;
}

const HarpoonDefinition* PlayerHarpoonOnline::Selected() const {
  return ContentOf<Catalogue<HarpoonDefinition>>().Find(selectedHarpoonId.Get());
}

bool PlayerHarpoonOnline::ServerSelectHarpoon(const std::string& harpoonId) {
  if (!ServerGuard() || !CanSelectHarpoon(harpoonId)) return false;
  selectedHarpoonId = harpoonId;
  return true;
}

bool PlayerHarpoonOnline::ServerAddHarpoon(const std::string& harpoonId, int32_t amount, Caller caller) {
  const HarpoonDefinition* harpoon = ContentOf<Catalogue<HarpoonDefinition>>().Find(harpoonId);
  if (!ServerGuard() || amount < 1) return false;
  if (!harpoon) {
    LogWarning("[Harpoon] ServerAddHarpoon: '{}' HarpoonDatabase'de bulunamadı — zıpkın verilemedi.",
               harpoonId);
    return false;
  }
  ServerLoadFirst();
  ShipStock(*this, "harpoon", inventory).Add(harpoonId, harpoon->displayName, amount, caller);
  ServerSave();
  return true;
}

Shelf PlayerHarpoonOnline::ShelfFor(const Goods& goods) {
  return {Shelf::RoomBelow(EquipmentDepot::MostOfAKind, GetCount(goods.id)),
          [this, id = goods.id](int64_t amount, Caller caller) {
            ServerAddHarpoon(id, static_cast<int32_t>(amount), caller);
          }};
}

Shelf PlayerHarpoonOnline::ShelfAshore(int32_t accountId, const Goods& goods) {
  return Shelf::OfSavedStock(accountId, goods, "Harpoon_", EquipmentDepot::MostOfAKind);
}

bool PlayerHarpoonOnline::ServerRemoveHarpoon(const std::string& harpoonId, int32_t amount, Caller caller) {
  if (!ServerGuard()) return false;
  const HarpoonDefinition* harpoon = ContentOf<Catalogue<HarpoonDefinition>>().Find(harpoonId);
  const std::string_view name = harpoon ? std::string_view(harpoon->displayName) : std::string_view();
  ServerLoadFirst();
  if (ShipStock(*this, "harpoon", inventory).Remove(harpoonId, name, amount, caller) < 1) return false;
  ServerSave();
  return true;
}

// ---- What one can do

float PlayerHarpoonOnline::HarpoonRange(const HarpoonDefinition& harpoon) const {
  return harpoon.range * (1 + PlayerCastleOnline::Get(object(), CastleStat::HarpoonRangePercent) / 100);
}

float PlayerHarpoonOnline::HarpoonCooldown(const HarpoonDefinition& harpoon) const {
  constexpr float kLeast = 0.4f;
  const float less = PlayerCastleOnline::Get(object(), CastleStat::HarpoonReloadSeconds);
  return std::max(harpoon.cooldownSeconds * kLeast, harpoon.cooldownSeconds - std::max(less, 0.0f));
}

float PlayerHarpoonOnline::GetCooldownRemaining() const {
  const double left = nextFireTime - Clock::Current().NetworkTime();
  return Selected() ? static_cast<float>(std::max(left, 0.0)) : 0;
}

float PlayerHarpoonOnline::GetCooldownFill01() const {
  const HarpoonDefinition* harpoon = Selected();
  return harpoon ? Clamp01(GetCooldownRemaining() / std::max(0.1f, HarpoonCooldown(*harpoon))) : 0;
}

// ---- The hunt

void PlayerHarpoonOnline::CmdFireHarpoon(NetworkRef target) {
  if (auto* cannons = Sibling<PlayerCombatOnline>(); cannons && HarborZone::Contains(object()))
    return cannons->ServerTellHarborNoFire();
  const NetworkIdentity* identity = target.SeenBy(connection());
  if (auto* monster = identity ? identity->object().Get<Combatant>() : nullptr) ServerFireAt(*monster);
}

void PlayerHarpoonOnline::ServerFireAt(Combatant& monster) {
  if (!ServerGuard() || autoFiring || Clock::Current().NetworkTime() < nextFireTime || !MayThrow()) return;
  if (monster.kind() != Combatant::Kind::SeaMonster || monster.EffectiveRemainingHp() < 1) return;
  if (GetCount(selectedHarpoonId) < 1) return TellOfNoHarpoon();
  if (auto* cannons = Sibling<PlayerCombatOnline>()) cannons->ServerForceStopAttack();
  autoTarget = NetworkRef::To(monster);
  autoFiring = true;
  fireLoop_ = FireLoop(monster);
}

void PlayerHarpoonOnline::TellOfNoHarpoon() {
  const bool hasOthers = std::ranges::any_of(inventory, [](const auto& kind) { return kind.value > 0; });
  ServerNotice::ToOwner(
      identity(), hasOthers ? HudUi::Pack("Seçili zıpkından hiç yok. Başka bir zıpkın seç.",
                                          "You have none of the chosen harpoons. Choose another kind.")
                            : HudUi::Pack("Seçili zıpkından hiç yok. Marketten zıpkın al.",
                                          "You have none of the chosen harpoons. Buy some in the market."));
}

void PlayerHarpoonOnline::StopHarpoonServer() {
  if (!ServerGuard()) return;
  autoFiring = false;
  autoTarget = NetworkRef{};
  fireLoop_.Stop();
}

bool PlayerHarpoonOnline::MayThrow() const {
  const auto* stats = Sibling<PlayerStatsOnline>();
  const auto* keeper = Sibling<PlayerOfflineKeeper>();
  return stats && stats->IsAfloat() && !(keeper && keeper->isOffline) && !HarborZone::Contains(object());
}

// Null when none can be thrown at it now.
const HarpoonDefinition* PlayerHarpoonOnline::HarpoonFor(const Combatant* monster) const {
  const HarpoonDefinition* harpoon = Selected();
  if (!harpoon || GetCount(harpoon->harpoonId) < 1 || !monster || monster->EffectiveRemainingHp() < 1)
    return nullptr;
  const auto* location = Sibling<MapLocationOnline>();
  if (!location->IsSameMap(monster->object().Get<MapLocationOnline>())) return nullptr;
  const float distance =
      CombatRange::Distance(object().position().Flat(), monster->object().position().Flat());
  return distance <= HarpoonRange(*harpoon) ? harpoon : nullptr;
}

Routine PlayerHarpoonOnline::FireLoop(Ref<Combatant> monster) {
  while (const HarpoonDefinition* harpoon = MayThrow() ? HarpoonFor(monster.Get()) : nullptr) {
    const double cooldown = HarpoonCooldown(*harpoon);
    nextFireTime = Clock::Current().NetworkTime() + cooldown;
    if (auto* repair = Sibling<PlayerRepairOnline>()) repair->ServerCancelRepair();
    inventory.Set(harpoon->harpoonId, GetCount(harpoon->harpoonId) - 1);
    Throw(monster, *harpoon);
    co_await GameSeconds{cooldown};
  }
  const bool isHuntOver = !MayThrow() || !monster || monster->EffectiveRemainingHp() < 1;
  if (!isHuntOver && GetCount(selectedHarpoonId) < 1) TellOfNoHarpoon();
  autoFiring = false;
  autoTarget = NetworkRef{};
}

Routine PlayerHarpoonOnline::Throw(Ref<Combatant> monster, const HarpoonDefinition& harpoon) {
  auto& stats = *Sibling<PlayerStatsOnline>();
  const bool givesAway = PlayerStealthOnline::IsHidden(object());  // whoever hides later stays hidden
  const uint32_t shot = inFlight_.Fire(*monster, harpoon.damage);
  stats.ServerShowShot(monster->identity(), harpoon.harpoonId, harpoon.projectileFlyDuration,
                       Combatant::Weapon::Thrown);
  co_await GameSeconds{harpoon.projectileFlyDuration};
  inFlight_.Land(shot);
  if (!monster || monster->currentHp < 1) co_return;

  const int64_t boosted =
      TrophyBonusManager::Boost(object(), TrophyStat::MonsterDamagePercent, harpoon.damage);
  const float castle = PlayerCastleOnline::Get(object(), CastleStat::HarpoonDamagePercent);
  const auto damage = static_cast<int32_t>(ScaleHalfEven(boosted, 1 + std::max(castle, 0.0f) / 100));
  const Vec2 place = monster->object().position().Flat();
  monster->ServerPlayImpactVisuals();
  const int32_t lost = monster->ServerTakeDamage(damage, &identity());
  if (givesAway) Sibling<PlayerStealthOnline>()->ServerBreakInvisible();
  if (auto* guns = Sibling<PlayerCombatOnline>()) guns->serverHitLanded.Raise(*monster, damage);
  stats.ServerShowImpact({.place = place, .damage = lost, .ammoId = harpoon.harpoonId});
}
