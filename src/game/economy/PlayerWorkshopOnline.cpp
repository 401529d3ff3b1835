/*
 * Makes a better cannon out of depot cannons, gold and materials, and collects those materials.
 * CmdCraft finds the recipe and asks BlockReason; only on "ok" does Craft run, within one common
 * save. The code then goes to the client, where TargetResult turns it into words. ServerForward
 * fills the three material counters, which Load and Save keep with the account.
 */
#include "game/economy/PlayerWorkshopOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/Catalogue.h"
#include "common/content/MarketItemDefinition.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/content/WorkshopDefinition.h"
#include "common/localization/HudUi.h"
#include "common/maps/MapLocationOnline.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/UIAudioManager.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/ShipStock.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "net/Network.h"

// ---- May it?

std::string_view PlayerWorkshopOnline::BlockReason(const WorkshopRecipe* recipe) const {
  // The first check that fails gives the answer, so their order decides what the captain reads:
  // short of both gold and materials, he hears only of the gold.
  const auto* location = Sibling<MapLocationOnline>();
  const auto* stats = Sibling<PlayerStatsOnline>();
  const auto* guns = Sibling<PlayerCombatOnline>();
  const auto* harpoons = Sibling<PlayerHarpoonOnline>();
  const auto* level = Sibling<PlayerLevelOnline>();
  const auto* cannons = Sibling<PlayerCannonInventoryOnline>();
  const auto* wallet = Sibling<PlayerWalletOnline>();
  // These are needed by the checks below and by Craft, which uses the cannons and the wallet
  // without asking again. A missing location or level is answered further down, as a wrong map or
  // too low a level.
  if (!recipe || !stats || !guns || !harpoons || !cannons || !wallet) return "not_ready";
  // Until all modules are loaded, the counts compared below may not be those of the account.
  if (IsServer() && !AreAllLoaded(object())) return "not_ready";
  if (!location || location->mapNumber < 1 || location->mapNumber > LastMap) return "safe_map";
  if (!stats->IsAfloat() || stats->IsUnderAttack() || guns->autoAttacking || harpoons->autoFiring)
    return "combat";
  if (!level || level->currentLevel < recipe->minimumLevel) return "level";
  if (wallet->gold < recipe->gold) return "gold";
  if (scrap < recipe->scrap || wood < recipe->wood || cloth < recipe->cloth) return "materials";
  // Only cannons in the depot count, because Craft takes them from there.
  if (ShipStock::CountOf(cannons->depotCannons, recipe->inputCannon) < recipe->inputCount) return "depot";
  // Reaching the limit exactly is still allowed.
  if (cannons->OwnedOf(recipe->outputCannon) + recipe->outputCount > EquipmentDepot::MostOfAKind)
    return "capacity";
  return "ok";
}

std::string PlayerWorkshopOnline::Reason(std::string_view code) {
  struct Text {
    std::string_view code, turkish, english;
  };
  // The codes must be spelled as BlockReason returns them. "not_ready" has no row and gets the
  // general sentence below, as does an unknown code.
  constexpr Text kTexts[] = {
      {"ok", "Üretime hazır.", "Ready to craft."},
      {"safe_map", "1 veya 2 numaralı PvE haritasında üret.", "Craft on PvE map 1 or 2."},
      {"combat", "Ölüm veya savaş sırasında kullanılamaz.", "Unavailable during combat or while sunk."},
      {"level", "Seviyen yetersiz.", "Level requirement not met."},
      {"gold", "Altın yetersiz.", "Not enough gold."},
      {"materials", "Malzemeler yetersiz.", "Not enough materials."},
      {"depot", "Gereken topları depoya çıkar.", "Move the required cannons into the depot."},
      {"capacity", "Depo üst sınırına ulaşıldı.", "Depot capacity reached."}};
  const auto* text = std::ranges::find(kTexts, code, &Text::code);
  return text == std::end(kTexts) ? HudUi::L("Oyuncu veya tarif hazır değil.", "Player or recipe not ready.")
                                  : HudUi::L(text->turkish, text->english);
}

// ---- At work

void PlayerWorkshopOnline::CmdCraft(std::string recipeId) {
  // The id comes from the client. When no recipe is found, BlockReason answers the null with
  // "not_ready".
  const WorkshopRecipe* recipe = ContentOf<Catalogue<WorkshopRecipe>>().Find(recipeId);
  const std::string_view reason = BlockReason(recipe);
  // Craft changes the wallet, the materials and the depot, each with its own save; held together,
  // the disk never keeps the price without the cannon.
  if (reason == "ok") PlayerSaveUtility::SaveTogether([&] { Craft(*recipe); });
  if (connection()) ToOwner<&PlayerWorkshopOnline::TargetResult>(std::string(reason));
}

// Everything has been checked.
void PlayerWorkshopOnline::Craft(const WorkshopRecipe& recipe) {
  const Caller caller = {TypeName(), "ServerCraft"};
  auto& cannons = *Sibling<PlayerCannonInventoryOnline>();
  // Gold goes first because the spend can still refuse, and then nothing else has been touched. A
  // recipe without gold must skip it, since ServerSpendGold returns false for anything below 1.
  if (recipe.gold > 0 && !Sibling<PlayerWalletOnline>()->ServerSpendGold(recipe.gold, caller)) return;
  // No clamp is needed in these three lines: BlockReason has found at least as much of each
  // material.
  scrap = scrap - recipe.scrap;
  wood = wood - recipe.wood;
  cloth = cloth - recipe.cloth;
  ServerSave();
  cannons.ServerRemoveCannonFromDepot(recipe.inputCannon, recipe.inputCount, caller);
  cannons.ServerAddCannonToDepot(recipe.outputCannon, recipe.outputCount, caller);
  // Quests may be absent, unlike the modules that BlockReason insists on.
  if (auto* quests = Sibling<PlayerQuestOnline>()) quests->ServerNotifyProgress("workshop_craft", 1);
  ActivityLog::Event(this, "workshop.craft",
                     Format("{0} gold={1} input={2} output={3}", recipe.id, recipe.gold, recipe.inputCount,
                            recipe.outputCount));
}

void PlayerWorkshopOnline::TargetResult(std::string code) {
  // Success has its own words here, since Reason("ok") only says that crafting is possible.
  if (code == "ok") UIAudioManager::Play("SFX/hammer");
  RewardMessageUI::Notify(code == "ok" ? HudUi::L("Üretim tamamlandı; yeni top depoya eklendi.",
                                                  "Craft complete; new cannon added to the depot.")
                                       : Reason(code));
}

void PlayerWorkshopOnline::ServerForward(const Object& captain, std::string_view key, int32_t amount) {
  auto* workshop = captain.Get<PlayerWorkshopOnline>();
  // Load assigns the counters outright, so anything added before it would be lost.
  if (!workshop || !workshop->IsLoaded() || amount < 1) return;
  // One pointer lets the three materials share the cap and the save; other keys are passed over.
  // With 999,995 scrap, 10 more end at 1,000,000, and the saturating sum can't wrap before the cap
  // applies.
  Synced<int32_t>* material = key == TrophyProgressKeys::SinkNpc         ? &workshop->scrap
                              : key == TrophyProgressKeys::KillMonster   ? &workshop->wood
                              : key == TrophyProgressKeys::GlitterPickup ? &workshop->cloth
                                                                         : nullptr;
  if (!material) return;
  *material = std::min(MaterialCap, SaturatingAdd(material->Get(), amount));
  workshop->ServerSave();
}

// ---- With the account

void PlayerWorkshopOnline::Load(int32_t accountId) {
  // Saved numbers are brought into range: -5 loads as 0, and 1,200,000 as 1,000,000.
  const auto load = [&](std::string_view category) {
    return std::clamp(PlayerSaveUtility::LoadInt(accountId, category), 0, MaterialCap);
  };
  scrap = load("Workshop_Scrap");
  wood = load("Workshop_Wood");
  cloth = load("Workshop_Cloth");
}

void PlayerWorkshopOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveInt(accountId, "Workshop_Scrap", scrap);
  PlayerSaveUtility::SaveInt(accountId, "Workshop_Wood", wood);
  PlayerSaveUtility::SaveInt(accountId, "Workshop_Cloth", cloth);
}
