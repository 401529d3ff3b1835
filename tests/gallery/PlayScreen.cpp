// The play screen with everything on: a captain who owns a lot is in the middle of a fight.
#include "common/content/Catalogues.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/KitWindow.h"
#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerSlowEffectOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/hud/HotbarPanelUI.h"
#include "game/hud/HudConfigManager.h"
#include "game/hud/TopBarDrawers.h"
#include "game/npc/NpcSpawner.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/social/ChatHistory.h"
#include "game/store/PlayerPremiumOnline.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"

namespace {

// Whatever runs for or against a ship.
void SwitchEverythingOn() {
  auto& items = *OfOwnShip<PlayerItemInventoryOnline>();
  for (const UsableItemDefinition& item : Content().items) items.ServerAddItem(item.itemId, 2500);
  for (const AmmoDefinition& ammo : Content().ammunition)
    OfOwnShip<PlayerAmmoInventoryOnline>()->ServerAddAmmo(ammo.ammoId, 9'850);
  for (const char* buff : {"powder", "shield"}) items.CmdToggleBuffItem(buff);
  for (const char* item : {"speed_stone", "scouts_knowledge"}) items.CmdUseItem(item);
  OfOwnShip<PlayerPremiumOnline>()->AddPremiumDays(7);
  OfOwnShip<PlayerTimedBuffOnline>()->ServerAddCrystalBlessingDays(3);
  OfOwnShip<PlayerSlowEffectOnline>()->ServerApplySlow(0.5f, 60);
  for (int32_t deck = 1; deck <= 5; ++deck) OfOwnShip<PlayerDeckOnline>()->ServerTryBuyDeck(deck);
  OfOwnShip<PlayerWalletOnline>()->ServerAddGold(1'284'500);
  OfOwnShip<PlayerWalletOnline>()->ServerAddPearl(999'999);
  OfOwnShip<PlayerLevelOnline>()->ServerAddQuestXp(1'240);
  OfOwnShip<PlayerRankingStatsOnline>()->battlePoint = 15;
  OfOwnShip<PlayerQuestOnline>()->ServerTryAcceptQuest("lv1_quest1");
  OfOwnShip<PlayerCannonInventoryOnline>()->ServerAddCannonToDepot("cannon_60", 20);
  OfOwnShip<PlayerCannonInventoryOnline>()->CmdEquipStrongest();
}

void FillHotbar(Scene& scene) {
  constexpr std::pair<HotbarAction, const char*> kSlots[] = {
      {HotbarAction::Ammo, "hollow_shot"}, {HotbarAction::Ammo, "iron_shot"},
      {HotbarAction::Ammo, "explosive"},   {HotbarAction::Harpoon, "corsairharpoon"},
      {HotbarAction::BuffItem, "powder"},  {HotbarAction::Item, "speed_stone"},
      {HotbarAction::Item, "hull_patch"}};
  const auto slots = scene.All<HotbarSlot>();
  for (size_t i = 0; i < std::size(kSlots); ++i) slots[i]->Assign(kSlots[i].first, kSlots[i].second);
}

}  // namespace

static void StartFight(Scene& scene) {
  ComeToSea("Fırtınakıran Süleyman");
  for (KitWindow* window : scene.All<KitWindow>()) window->Close();
  SwitchEverythingOn();
  FillHotbar(scene);
  const Vec2 place = {70, 40};
  auto& ship = *OfOwnShip<ShipMovement>();
  ship.ServerPlaceOnMap(1, 1, place);
  Enemy* target = nullptr;
  for (const char* npc : {"Red Korsar", "Bilge Rats", "Gallows Crew", "Red Korsar"}) {
    target = &NpcSpawner::Instance()->ServerAdminSpawnBoss(*Content().npcs.Find(npc), place, 1, 1, "", 30);
    target->ServerTakeDamage(target->maxHp / 3, &ship.identity());
  }
  Sail(1);
  auto& targeting = *OfOwnShip<PlayerTargeting>();
  targeting.SelectTarget(target);
  targeting.Attack();
  Sail(3);
}

void ShowPlayScreen(Scene& scene) {
  StartFight(scene);
}

void ShowBoostList(Scene& scene) {
  StartFight(scene);
  OnScreen<UiButton>("BuffPanelButton").Press();
}

void ShowArrangedScreen(Scene& scene) {
  StartFight(scene);
  HudConfigManager::Instance()->StartConfiguring();
}

// The chat during it, with all kinds of lines.
void ShowChat(Scene& scene) {
  StartFight(scene);
  TopBarDrawers::Press("ChatButton");
  ChatHistory& chat = ChatHistory::Current();
  const auto say = [&chat](ChatSender who, const std::string& text) {
    chat.AddMessage(std::move(who), text, ChatChannel::General);
  };
  for (int i = 0; i < 8; ++i) say({.name = "Ioana"}, "Țineți insula, vin și eu cu flota");
  say({.name = "Şimşek Ömer", .guildTag = "ABC"}, "3/2 haritasında grup arıyorum, iki kişi eksik");
  say({.name = "WWWWWWWWWWWWWWWW", .guildTag = "WWWW", .accountId = 123456},
      "Wer verkauft Feuerkugeln? Ich zahle gut, auch für größere Mengen, und komme bis an den Rand der "
      "Karte.");
  say({.name = "Élodie"}, std::string(60, 'A') + "</color><size=99>");
  say({.name = "Deniz", .role = StaffRole::Moderator}, "Lütfen saygılı olalım.");
  chat.AddSystemMessage("<color=#FF5555>Çok hızlı yazıyorsun, biraz yavaşla.</color>");
  chat.AddWhisperMessage(ChatHistory::Line::WhisperReceived, {.name = "Kara Sakal"}, "Neredesin?");
  chat.AddMessage({.name = "Jörg"}, "Hallo", ChatChannel::Global);
  Sail(1);
}
