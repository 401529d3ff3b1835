// The ways to the hunt map and the bonus maps, and back: a quarter of a minute in which the ship must not
// fight.
#include <algorithm>

#include "common/Captain.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/CaptainsShip.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ServerNotice.h"
#include "engine/ProgramLocal.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/npc/NpcSpawner.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "net/Network.h"

// ---- The channel

Routine PlayerItemInventoryOnline::Channel(TalismanMode mode, int32_t bonusMapIndex,
                                           std::function<void()> arrive) {
  constexpr int32_t kSeconds = 15;
  channelMode_ = mode;
  if (connection())
    ToOwner<&PlayerItemInventoryOnline::TargetTalismanChannelShow>(kSeconds, mode, bonusMapIndex);
  for (int32_t left = kSeconds; left > 0;) {
    co_await GameSeconds{1};
    --left;
    if (connection()) ToOwner<&PlayerItemInventoryOnline::TargetTalismanChannelUpdate>(left);
  }
  if (connection()) ToOwner<&PlayerItemInventoryOnline::TargetTalismanChannelHide>();
  arrive();
}

void PlayerItemInventoryOnline::CancelChannel(std::string_view key, std::string_view turkish) {
  if (!channel_.IsRunning()) return;
  channel_.Stop();
  if (connection()) {
    ToOwner<&PlayerItemInventoryOnline::TargetTalismanChannelCancelled>(
        key.empty() ? std::string() : LocalizationManager::L(key, turkish));
  }
}

bool PlayerItemInventoryOnline::IsLeavingBonusMap() const {
  return channel_.IsRunning() && channelMode_ == TalismanMode::LeaveBonusMap;
}

void PlayerItemInventoryOnline::OnDamaged(const NetworkIdentity* attacker) {
  if (!attacker) return;
  if (attacker->object().Get<CaptainsShip>()) {
    CancelChannel("TALISMAN_CANCEL_ATTACKED_BY_PLAYER", "Birisi sana saldırdığı için aksiyon iptal edildi.");
  } else if (!IsLeavingBonusMap()) {  // its waves never pause
    CancelChannel("TALISMAN_CANCEL_ATTACKED_BY_NPC", "Bir düşman sana saldırdığı için aksiyon iptal edildi.");
  }
}

void PlayerItemInventoryOnline::OnHit(const Combatant& target) {
  if (target.kind() == Combatant::Kind::CaptainsShip) {
    CancelChannel("TALISMAN_CANCEL_ATTACKING_PLAYER",
                  "Başka bir oyuncuya saldırdığın için aksiyon iptal edildi.");
  } else if (!IsLeavingBonusMap()) {
    CancelChannel("TALISMAN_CANCEL_ATTACKING_NPC", "Bir düşmana saldırdığın için aksiyon iptal edildi.");
  }
}

// ---- There

bool PlayerItemInventoryOnline::IsOnSpecialMap() const {
  const auto* location = Sibling<MapLocationOnline>();
  return location && MapRulesOnline::IsSpecialMap(location->mapNumber, location->mapLayer);
}

void PlayerItemInventoryOnline::UseTalisman(const Item& item) {
  const auto* location = Sibling<MapLocationOnline>();
  if (channel_.IsRunning() || !MayUse(item) || !location ||
      location->IsOn(item.talismanTargetMapNumber, item.talismanTargetMapLayer))
    return;
  channel_ = Channel(TalismanMode::Plain, -1, [this, &item] { EnterHuntMap(item); });
}

void PlayerItemInventoryOnline::EnterHuntMap(const Item& item) {
  auto* movement = Sibling<ShipMovement>();
  if (!MayUse(item) || !movement || Captain::AccountToSave(object()) == 0) return;  // the ship may have sunk
  // It would lie in waters of war without its captain.
  if (const auto* keeper = Sibling<PlayerOfflineKeeper>(); keeper && keeper->isOffline) return;
  ServerRememberSeaMap(object());
  Spend(item, 0);
  const int32_t number = item.talismanTargetMapNumber, layer = item.talismanTargetMapLayer;
  movement->ServerPlaceOnMap(number, layer, MapGridLayout::Instance()->RandomPlace(number, layer));
  ServerNotice::ToOwner(identity(),
                        LocalizationManager::L("HUNT_MAP_TELEPORTED", "Av Haritasına ışınlandın!"));
}

void PlayerItemInventoryOnline::EnterBonusMap(int32_t map) {
  auto* runs = Sibling<PlayerBonusMapOnline>();
  if (channel_.IsRunning() || !runs) return;
  if (std::string refusal = runs->ServerCanEnter(map); !refusal.empty()) {
    if (connection()) runs->ToOwner<&PlayerBonusMapOnline::TargetMessage>(std::move(refusal));
    return;
  }
  channel_ = Channel(TalismanMode::EnterBonusMap, map, [runs, map] { runs->ServerEnter(map); });
}

// ---- And back

void PlayerItemInventoryOnline::CmdRequestLeaveHuntMap() {
  if (channel_.IsRunning() || !IsOnSpecialMap()) return;
  const bool isBonus = MapRulesOnline::IsBonusMap(Sibling<MapLocationOnline>()->mapNumber);
  channel_ =
      Channel(isBonus ? TalismanMode::LeaveBonusMap : TalismanMode::Plain, -1, [this] { LeaveSpecialMap(); });
}

void PlayerItemInventoryOnline::ServerReturnFromSpecialMapNow() {
  if (!ServerGuard()) return;
  CancelChannel({}, {});
  LeaveSpecialMap();
}

void PlayerItemInventoryOnline::LeaveSpecialMap() {
  if (!IsOnSpecialMap()) return;
  const auto* location = Sibling<MapLocationOnline>();
  const bool wasHunt = MapRulesOnline::IsHuntMap(location->mapNumber, location->mapLayer);
  const auto [number, layer] =
      ServerSeaMapFor(Captain::AccountToSave(object()), {location->mapNumber, location->mapLayer});
  Sibling<ShipMovement>()->ServerPlaceOnMap(number, layer,
                                            NpcSpawner::FindCalmPlace(number, layer, object()));
  if (!wasHunt) return;
  ServerNotice::ToOwner(identity(), LocalizationManager::L("HUNT_MAP_LEFT", "Av Haritasından ayrıldın!"));
}

// ---- On the client

Event<std::optional<int32_t>, const std::string&>& PlayerItemInventoryOnline::ChannelSeen() {
  static const ProgramLocal<Event<std::optional<int32_t>, const std::string&>> seen;
  return *seen;
}

void PlayerItemInventoryOnline::TargetTalismanChannelShow(int32_t seconds, TalismanMode mode,
                                                          int32_t bonusMapIndex) {
  std::string format;
  const bool leavesHunt = mode == TalismanMode::Plain && Sibling<MapLocationOnline>()->IsOn(0, 0);
  if (mode == TalismanMode::LeaveBonusMap || leavesHunt) {
    format = LocalizationManager::L("BONUSMAP_CHANNEL_LEAVE", "HARİTADAN ÇIKILIYOR: {0} SANİYE");
  } else if (mode == TalismanMode::EnterBonusMap) {
    format = PlayerBonusMapOnline::MapName(bonusMapIndex) + HudUi::Colon() +
             LocalizationManager::L("BONUSMAP_CHANNEL_ENTER", "IŞINLANMA {0} SANİYE");
  }
  ChannelSeen().Raise(seconds, format);
}

void PlayerItemInventoryOnline::TargetTalismanChannelCancelled(std::string reason) {
  TargetTalismanChannelHide();
  RewardMessageUI::Notify(reason);
}
