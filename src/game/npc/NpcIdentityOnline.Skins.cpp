// The looks and the ammunition that sinking some ships brings.
#include <algorithm>

#include "base/Format.h"
#include "base/Random.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/Catalogue.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/npc/NpcIdentityOnline.h"

void NpcIdentityOnline::ServerGiveEventAdmiralRewardSkin(NetworkIdentity* finalHitter) {
  const int32_t skinId = Template().eventRewardSkinId;
  if (skinId < 1) return;
  NetworkIdentity* top = shares().Top();
  ServerGiveRewardSkinTo(finalHitter, skinId, "son vuruşu yaptığın için");
  if (top != finalHitter) ServerGiveRewardSkinTo(top, skinId, "en çok hasarı verdiğin için");
}

void NpcIdentityOnline::ServerGiveRewardSkinTo(NetworkIdentity* captain, int32_t skinId,
                                               std::string_view reason) {
  auto* skins = captain ? captain->object().Get<PlayerShipSkinOnline>() : nullptr;
  if (!skins || skins->HasSpecialSkin(skinId)) return;
  skins->ServerUnlockSpecialSkin(skinId);
  ServerNotice::ToOwner(*captain, Format("{0} — {1} özel gemi tasarımı kazandın!", FighterName(), reason));

  const std::string name = Captain::Of(captain->object()).name;
  const ShipSkinDefinition* skin = PlayerShipSkinOnline::GetSkin(skinId);
  ServerNotice::ToObservers(identity(),
                            Format("{0} kişisi {1} tasarımını kazandı!", IsBlank(name) ? "Bir kaptan" : name,
                                   skin ? skin->skinName : Format("#{0}", skinId)));
}

void NpcIdentityOnline::ServerGiveHuntTieredSkinReward(NetworkIdentity* finalHitter) {
  constexpr std::string_view kHits = "AmatsuFinalHitCount";
  auto* skins = finalHitter ? finalHitter->object().Get<PlayerShipSkinOnline>() : nullptr;
  const int32_t account = finalHitter ? Captain::AccountToSave(finalHitter->object()) : 0;
  if (account < 1) return;
  const int32_t hits = PlayerSaveUtility::LoadInt(account, kHits) + 1;
  PlayerSaveUtility::SaveInt(account, kHits, hits);
  PlayerSaveUtility::Flush(account);

  const NpcTemplate& npc = Template();
  const int32_t skinId = hits == 1                            ? npc.huntSkinTier1Id
                         : hits == npc.huntSkinTier2Threshold ? npc.huntSkinTier2Id
                         : hits == npc.huntSkinTier3Threshold ? npc.huntSkinTier3Id
                                                              : 0;
  if (skinId < 1 || !skins) return;
  skins->ServerUnlockSpecialSkin(skinId);
  ServerNotice::ToOwner(*finalHitter,
                        Format("Solar Tyrant'ı {0}. kez son vurdun — yeni bir gemi tasarımı kazandın!", hits));
}

// Shared rewards mean drops for all.
void NpcIdentityOnline::ServerGiveDropsToVictors(NetworkIdentity* killer) {
  bool killerHasShare = false;
  if (useDamageShareReward) {
    for (const auto& share : shares().Present()) {
      if (!share.ship) continue;
      killerHasShare |= share.ship.Get() == killer;
      ServerGiveDrops(*share.ship);
    }
  }
  if (killer && !killerHasShare) ServerGiveDrops(*killer);
}

void NpcIdentityOnline::ServerGiveDrops(NetworkIdentity& captain) {
  const NpcTemplate& npc = Template();
  int32_t amount = npc.dropAmmoAmount;
  if (npc.dropSkinId > 0 && Random::Current().Chance(npc.dropSkinChance)) {
    const auto* skins = captain.object().Get<PlayerShipSkinOnline>();
    if (skins && !skins->HasSpecialSkin(npc.dropSkinId))
      ServerGiveRewardSkinTo(&captain, npc.dropSkinId, "şansın yaver gitti");
    else
      amount *= 3;
  }
  auto* ammunition = captain.object().Get<PlayerAmmoInventoryOnline>();
  if (ammunition && amount > 0 && ContentOf<Catalogue<AmmoDefinition>>().Has(npc.dropAmmoId))
    ammunition->ServerAddAmmo(npc.dropAmmoId, amount);
}
