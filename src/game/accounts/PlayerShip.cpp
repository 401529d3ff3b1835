#include "game/accounts/PlayerShip.h"

#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/accounts/PlayerSpyOnline.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerBoardingOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerDizzyEffectOnline.h"
#include "game/combat/PlayerFreezeEffectOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerRepairmanJohnOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerSlowEffectOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/combat/ShipSkinBonusManager.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/combat/view/ShipSkinView.h"
#include "game/economy/MojoDataOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerEquipmentLoadoutOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerMarketBuyerOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/progression/PlayerBattleRankOnline.h"
#include "game/progression/PlayerDailyMissionsOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerRankOnline.h"
#include "game/progression/PlayerRankingRequestOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/PlayerWeeklyContractsOnline.h"
#include "game/sea/ClickToMoveHandler.h"
#include "game/sea/LocalPlayerVisuals.h"
#include "game/sea/NameplateStyle.h"
#include "game/sea/PlayerRepairVisual.h"
#include "game/sea/ShipAura.h"
#include "game/sea/ShipDistanceFade.h"
#include "game/sea/ShipGlowTrailFx.h"
#include "game/sea/ShipLocalPrediction.h"
#include "game/sea/ShipRemoteFollower.h"
#include "game/sea/ShipSpriteController.h"
#include "game/sea/ShipWake.h"
#include "game/sea/SpeedBoostFx.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "game/store/PlayerPremiumOnline.h"
#include "game/store/PlayerRedeemOnline.h"
#include "game/travel/MapTransitionOnline.h"
#include "net/NetworkIdentity.h"

void RegisterPlayerShip(Scene& scene) {
  scene.RegisterTemplate(std::string(kPlayerShipTemplate), [](Object& ship) {
    ship.Add<NetworkIdentity>();
    ship.Add<PlayerIdentityOnline>();
    ship.Add<PlayerShipProfileOnline>();
    ship.Add<PlayerSpyOnline>();
    ship.Add<PlayerStatsOnline>();
    ship.Add<PlayerCombatOnline>();
    ship.Add<PlayerRepairOnline>();
    ship.Add<PlayerRepairmanJohnOnline>();
    ship.Add<PlayerWalletOnline>();
    ship.Add<PlayerQuestOnline>();
    ship.Add<PlayerLevelOnline>();
    ship.Add<PlayerLoginBonusOnline>();
    ship.Add<PlayerWeeklyContractsOnline>();
    ship.Add<PlayerRankingStatsOnline>();
    ship.Add<PlayerRankOnline>();
    ship.Add<PlayerBattleRankOnline>();
    ship.Add<PlayerTrophyOnline>();
    ship.Add<PlayerDailyMissionsOnline>();
    ship.Add<PlayerRankingRequestOnline>();
    ship.Add<PlayerDeckOnline>();
    ship.Add<PlayerEquipmentLoadoutOnline>();
    ship.Add<PlayerCannonInventoryOnline>();
    ship.Add<PlayerShipInventoryOnline>();
    ship.Add<PlayerPirateInventoryOnline>();
    ship.Add<PlayerBoardingOnline>();
    ship.Add<ShipSkinBonusManager>();
    ship.Add<PlayerShipSkinOnline>();
    ship.Add<PlayerTimedBuffOnline>();
    ship.Add<PlayerAmmoInventoryOnline>();
    ship.Add<PlayerHarpoonOnline>();
    ship.Add<PlayerItemInventoryOnline>();
    ship.Add<PlayerStealthOnline>();
    ship.Add<PlayerPremiumOnline>();
    ship.Add<PlayerStarterPackOnline>();
    ship.Add<PlayerRedeemOnline>();
    ship.Add<PlayerMarketBuyerOnline>();
    ship.Add<MojoDataOnline>();
    ship.Add<PlayerWorkshopOnline>();
    ship.Add<PlayerBonusMapOnline>();
    ship.Add<PlayerSlowEffectOnline>();
    ship.Add<PlayerFreezeEffectOnline>();
    ship.Add<PlayerDizzyEffectOnline>();
    ship.Add<MapLocationOnline>();
    ship.Add<ShipNetworkSync>();
    ship.Add<ShipMovement>();
    ship.Add<MapTransitionOnline>();
    ship.Add<PlayerSessionSaveOnline>();
    ship.Add<PlayerOfflineKeeper>();
    ship.Add<PlayerAfkLogoutWatcher>();
    ship.Add<PlayerTargeting>();
    ship.Add<ClickToMoveHandler>();
    ship.Add<LocalPlayerVisuals>();
    if (!Program::Current().showsInterface) return;
    ship.Add<ShipLocalPrediction>();
    ship.Add<ShipRemoteFollower>();
    ship.Add<ShipSpriteController>("Ships/skin_1").size = 1.15f;  // beside enemies of the same build
    ship.Add<ShipSkinView>();
    ship.Add<ShipDistanceFade>();
    ship.Add<ShipAura>();
    ship.Add<SpeedBoostFx>();
    ship.Add<ShipGlowTrailFx>();
    ShipWake::AddTo(ship);
    NameplateStyle::AddTo(ship);
    PlayerRepairVisual::AddTo(ship);
  });
}
