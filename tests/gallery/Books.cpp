// What a captain reads, as one who has a lot to read sees it.
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Clock.h"
#include "gallery/Pages.h"
#include "game/accounts/view/CaptainProfileWindow.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/hud/CaptainGuideWindow.h"
#include "game/hud/LogbookWindowV2.h"
#include "support/OnScreen.h"
#include "support/RichCaptain.h"
#include "ui/UiControl.h"

// Fills the logbook with the same five notices at four times, the oldest first, and opens it only
// after some seconds at sea.
void ShowLogbook(Scene& scene) {
  ComeRich();
  auto& notices = *scene.First<RewardMessageUI>();
  Clock& clock = Clock::Current();
  for (const double hours : {-52, -29, -2, 0}) {
    const UtcTime now = clock.UtcNow();
    // Each offset counts from the true time, which is put back before the next round; otherwise
    // -29 hours would be added to the -52 before it.
    clock.SetUtc(now + std::chrono::seconds(static_cast<int64_t>(hours * 3600)));
    notices.ShowNpcReward("Crimson Corsairs", false, 1'250, 40, 90);
    // Sixteen wide letters show whether a long name still fits its line.
    notices.ShowKillReward("WWWWWWWWWWWWWWWW", 12);
    notices.ShowSimple(
        LocalizationManager::L("BONUSMAP_REWARDS_DONT_FIT", "Dalga ödülleri depona sığmıyor."));
    notices.ShowSimple(LocalizationManager::L("AUCTION_INVALID_BID_AMOUNT", ""));
    notices.ShowSimple("🚢 <b>WWWWWWWWWWWWWWWW</b> " +
                       LocalizationManager::L("MAP_TRANSITION_PVP_COMBAT_BLOCK", "Savaşta harita değişmez."));
    clock.SetUtc(now);
  }
  Sail(5);
  scene.First<LogbookWindowV2>()->Open();
}

void ShowProfile(Scene& scene) {
  ComeRich();
  auto& cannons = *OfOwnShip<PlayerCannonInventoryOnline>();
  // All cannons come off first, so the strongest are chosen for empty places.
  cannons.CmdUnequipAll();
  cannons.CmdEquipStrongest();
  auto& pirates = *OfOwnShip<PlayerPirateInventoryOnline>();
  pirates.CmdEquipStrongest();
  Sail(1);
  scene.First<CaptainProfileWindow>()->Open();
  Sail(1);
}

namespace {

// Each page of the guide comes through here. The page is the name of a button, which can be
// pressed only once the window is open, and the ammunition is handed over before that.
void ShowGuide(Scene& scene, std::string_view page) {
  ComeRich();
  auto& magazine = *OfOwnShip<PlayerAmmoInventoryOnline>();
  for (const char* ammo : {"iron_shot", "dragonfire", "snowball"}) magazine.ServerAddAmmo(ammo, 500);
  scene.First<CaptainGuideWindow>()->Open();
  OnScreen<UiButton>(page).Press();
  Sail(0.5);
}

}  // namespace

// With a single argument the call means this function, with a page name the helper above.
void ShowGuide(Scene& scene) {
  ShowGuide(scene, "Page0");
}
void ShowGuideCombat(Scene& scene) {
  ShowGuide(scene, "Page1");
}
void ShowGuideCannons(Scene& scene) {
  ShowGuide(scene, "Page4");
}
void ShowGuideSetup(Scene& scene) {
  ShowGuide(scene, "Page5");
}
