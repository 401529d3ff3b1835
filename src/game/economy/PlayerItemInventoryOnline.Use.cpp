// What a captain uses on the own ship.
#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "common/Captain.h"
#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "engine/ProgramLocal.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/economy/ShipStock.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/social/DuelManager.h"
#include "game/social/GroupManager.h"
#include "net/Network.h"

namespace {

// They share one cooldown.
constexpr std::string_view kSpeedStones[] = {"speed_stone", "strong_speed_stone"};

bool IsSpeedStone(std::string_view itemId) {
  return std::ranges::find(kSpeedStones, itemId) != std::end(kSpeedStones);
}

}  // namespace

void PlayerItemInventoryOnline::OnServerStart() {
  if (auto* stats = Sibling<PlayerStatsOnline>()) {
    stats->serverDamaged.Subscribe(*this, [this](const NetworkIdentity* attacker) { OnDamaged(attacker); });
  }
  if (auto* guns = Sibling<PlayerCombatOnline>())
    guns->serverHitLanded.Subscribe(*this, [this](const Combatant& target, int32_t) { OnHit(target); });
}

void PlayerItemInventoryOnline::OnServerStop() {
  channel_.Stop();
}

Event<PlayerItemInventoryOnline&>& PlayerItemInventoryOnline::UseOrdered() {
  static const ProgramLocal<Event<PlayerItemInventoryOnline&>> ordered;
  return *ordered;
}

void PlayerItemInventoryOnline::CmdUseItem(std::string itemId) {
  UseOrdered().Raise(*this);
  const Item* item = ItemDatabase::GetItem(PlayerSaveUtility::CleanKey(itemId));
  if (!item) return;
  switch (UseOf(*item)) {
    case ItemUse::BonusMap:
    case ItemUse::MapPiece:
      return UseBonusMapItem(*item);
    case ItemUse::StealthLight:
      return UseStealthLight(*item);
    case ItemUse::Heal:
      return UseHealItem(*item);
    case ItemUse::Talisman:
      return UseTalisman(*item);
    case ItemUse::Scout:
      return UseScoutItem(*item);
    case ItemUse::Switch:
      return CmdToggleBuffItem(item->itemId);
    case ItemUse::Speed:
      return UseSpeedItem(*item);
    case ItemUse::Throw:  // at a target, by CmdUseProjectileItem
    case ItemUse::None:
      return;
  }
}

bool PlayerItemInventoryOnline::MayUse(const Item& item) const {
  const auto* stats = Sibling<PlayerStatsOnline>();
  return (!stats || !stats->isDead) && GetItemAmount(item.itemId) > 0 &&
         Clock::Current().NetworkTime() >= GetNextUseTime(item.itemId);
}

void PlayerItemInventoryOnline::Spend(const Item& item, double cooldownSeconds) {
  ShipStock(*this, "item", itemAmounts).Remove(item.itemId, item.displayName, 1, {TypeName(), "CmdUseItem"});
  if (cooldownSeconds > 0) nextUseTimes.Set(item.itemId, Clock::Current().NetworkTime() + cooldownSeconds);
  ServerSave();
}

// ---- Bonus maps. The run takes the map item, when it is won

void PlayerItemInventoryOnline::UseBonusMapItem(const Item& item) {
  const BonusMapDatabase& maps = ContentOf<BonusMapDatabase>();
  if (const int32_t map = maps.IndexOfMapItem(item.itemId); map >= 0) return EnterBonusMap(map);
  const int32_t map = maps.IndexOfPieceItem(item.itemId);
  ServerNotice::ToOwner(
      identity(),
      FormatOrRaw(
          LocalizationManager::L("BONUSMAP_PIECE_INFO", "{0}: {1}/{2} parça — tamamlanınca harita olur."),
          PlayerBonusMapOnline::MapName(map), GetItemAmount(item.itemId), maps.Get(map)->piecesRequired));
}

// ---- Hull and eyes

void PlayerItemInventoryOnline::UseHealItem(const Item& item) {
  auto* stats = Sibling<PlayerStatsOnline>();
  if (!stats || stats->IsDoomed() || stats->currentHp >= stats->maxHp || !MayUse(item)) return;
  Spend(item, item.healCooldown);
  stats->ServerHeal(item.healAmount);
}

void PlayerItemInventoryOnline::UseScoutItem(const Item& item) {
  constexpr double kUsually = 180;
  if (!MayUse(item)) return;
  const double now = Clock::Current().NetworkTime();
  scoutEndTime =
      std::max(now, scoutEndTime.Get()) + (item.durationSeconds > 0 ? item.durationSeconds : kUsually);
  if (const int32_t account = Captain::AccountToSave(object()); account > 0) {
    PlayerSaveUtility::SaveLong(account, "ScoutKnowledgeEnd",
                                Clock::UnixNow() + static_cast<int64_t>(std::ceil(scoutEndTime - now)));
  }
  Spend(item, item.cooldownSeconds);
}

void PlayerItemInventoryOnline::UseStealthLight(const Item& item) {
  auto* stealth = Sibling<PlayerStealthOnline>();
  if (!stealth || !MayUse(item)) return;
  // The light would end too early, and his friends would see whom he watches.
  if (stealth->invisibleActive && stealth->HiddenBy() == PlayerStealthOnline::By::Staff) return;
  if (const Captain captain = Captain::Of(object()); DuelManager::InDuel(captain.account))
    return GroupManager::Notice(captain.account, "DUEL_NO_INVISIBLE");
  Spend(item, item.cooldownSeconds);
  stealth->ServerHide(item.durationSeconds);
}

// ---- Speed

void PlayerItemInventoryOnline::UseSpeedItem(const Item& item) {
  if (!MayUse(item)) return;
  Spend(item, item.cooldownSeconds);
  if (IsSpeedStone(item.itemId)) {
    const double next = GetNextUseTime(item.itemId);
    for (const std::string_view stone : kSpeedStones) nextUseTimes.Set(std::string(stone), next);
  }
  boost_.Stop();
  boost_ = BoostSpeed(item.speedMultiplier, item.durationSeconds);
}

Routine PlayerItemInventoryOnline::BoostSpeed(float multiplier, double seconds) {
  auto* movement = Sibling<ShipMovement>();
  if (!movement) co_return;
  speedBoostActive = true;
  movement->speedMultiplier = multiplier;
  co_await GameSeconds{seconds};
  movement->speedMultiplier = 1;
  speedBoostActive = false;
}

// ---- Powder and shield: on until the captain switches them off, or none is left

void PlayerItemInventoryOnline::CmdToggleBuffItem(std::string itemId) {
  const Item* item = ItemDatabase::GetItem(PlayerSaveUtility::CleanKey(itemId));
  if (!item || GetItemAmount(item->itemId) < 1) return;
  if (item->isPowderBuff) powderEnabled = !powderEnabled;
  if (item->isShieldBuff) shieldEnabled = !shieldEnabled;
}

bool PlayerItemInventoryOnline::ServerConsumePowder() {
  return SpendBuff(powderEnabled, "powder");
}
bool PlayerItemInventoryOnline::ServerConsumeShield() {
  return SpendBuff(shieldEnabled, "shield");
}

// One for each volley and each hit: too many for a line in the trail, and for a save of their own.
bool PlayerItemInventoryOnline::SpendBuff(Synced<bool>& enabled, const std::string& itemId) {
  if (!ServerGuard() || !enabled) return false;
  const int32_t held = GetItemAmount(itemId);
  if (held > 1)
    itemAmounts.Set(itemId, held - 1);
  else
    itemAmounts.Remove(itemId);
  if (held < 2) enabled = false;
  return held > 0;
}
