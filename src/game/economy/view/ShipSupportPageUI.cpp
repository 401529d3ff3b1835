#include "game/economy/view/ShipSupportPageUI.h"

#include <algorithm>

#include "base/Format.h"
#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/hud/ActiveBuffUI.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/store/PlayerPremiumOnline.h"

namespace {

// Nothing below a second.
void AddTimed(std::vector<ShipSupportPageUI::Support>& supports, std::string icon, std::string name,
              int64_t seconds) {
  if (seconds > 0)
    supports.push_back({std::move(icon), std::move(name),
                        HudUi::L("Kalan süre: ", "Time left: ") + ActiveBuffUI::FormatLeft(seconds)});
}

// He waits while the gun loader works.
void AddFuseBoy(std::vector<ShipSupportPageUI::Support>& supports, const PlayerTimedBuffOnline& buffs) {
  const std::string icon = "Icons/fuse_boy", name = L("MARKET_FUSE_BOY", "Fitilci Çocuk");
  const int64_t wait = std::max<int64_t>(0, buffs.GetGunLoaderRemainingSeconds());
  const int64_t work = buffs.GetFuseBoyRemainingSeconds() - wait;
  if (wait == 0 || work <= 0) return AddTimed(supports, icon, name, work);
  supports.push_back({icon, name,
                      Format(HudUi::L("Başlamasına: {0} · Süresi: {1}", "Starts in: {0} · Works for: {1}"),
                             ActiveBuffUI::FormatLeft(wait), ActiveBuffUI::FormatLeft(work))});
}

void AddMapPrizes(std::vector<ShipSupportPageUI::Support>& supports) {
  using Prize = BonusMapDatabase::PrizeType;
  const auto* runs = OfOwnShip<PlayerBonusMapOnline>();
  const auto& database = ContentOf<BonusMapDatabase>();
  if (!runs) return;
  const int64_t now = Clock::UnixNow();
  for (int32_t map = 0; map < std::min(database.Count(), PlayerBonusMapOnline::MaxMaps); ++map) {
    const BonusMapDatabase::MapDef& definition = *database.Get(map);
    const auto state = runs->StateOf(map);
    const float damage = PlayerBonusMapOnline::PrizeValue(definition, Prize::Damage),
                hull = PlayerBonusMapOnline::PrizeValue(definition, Prize::HullHp);
    AddTimed(supports, database.damageIcon,
             PlayerBonusMapOnline::MapName(map) + " · +" + HudUi::Percent(Decimal(damage)) + " " +
                 HudUi::L("Hasar", "Damage"),
             state.damageEnd - now);
    AddTimed(supports, definition.hullIcon,
             PlayerBonusMapOnline::MapName(map) + " · +" + Grouped(static_cast<int64_t>(hull)) + " " +
                 HudUi::L("Can", "HP"),
             state.hullEnd - now);
  }
}

}  // namespace

std::vector<ShipSupportPageUI::Support> ShipSupportPageUI::Active() {
  const auto* buffs = OfOwnShip<PlayerTimedBuffOnline>();
  if (!buffs) return {};
  std::vector<Support> supports;
  const auto* premium = OfOwnShip<PlayerPremiumOnline>();
  AddTimed(supports, "Icons/premium_30", "Premium", premium ? premium->RemainingSeconds() : 0);
  AddTimed(supports, "Icons/crystal_blessing", L("MARKET_CRYSTAL_BLESSING", "Kristal Nimeti"),
           buffs->GetCrystalBlessingRemainingSeconds());
  if (buffs->hasGunnerSupport)
    supports.push_back({"Icons/gunner_support", L("MARKET_GUNNER_SUPPORT", "Topçu Desteği"),
                        HudUi::L("Kalıcı (süresiz)", "Permanent")});
  AddTimed(supports, "Icons/repairman_john", L("MARKET_REPAIRMAN_JOHN", "Tamirci John"),
           buffs->GetRepairmanJohnRemainingSeconds());
  AddTimed(supports, "Icons/mojo_deck", HudUi::L("Mojo Güvertesi", "Mojo Deck"),
           buffs->GetMojoDeckRemainingSeconds());
  AddFuseBoy(supports, *buffs);
  AddTimed(supports, "Icons/gun_loader", L("MARKET_GUN_LOADER", "Top Doldurucu"),
           buffs->GetGunLoaderRemainingSeconds());
  AddMapPrizes(supports);
  const auto* items = OfOwnShip<PlayerItemInventoryOnline>();
  const UsableItemDefinition* key = ItemDatabase::GetItem("chest_key");
  if (const int32_t keys = items && key ? items->GetItemAmount(key->itemId) : 0; keys > 0)
    supports.push_back({key->icon, L(key->nameKey, key->displayName),
                        Format(HudUi::L("Adet: {0}", "Qty: {0}"), Grouped(keys))});
  return supports;
}

void ShipSupportPageUI::Build(UiRect& page, UiRect&) {
  UiLabel& hint =
      UiKit::Txt("Hint", page,
                 HudUi::L("Gemine etki eden güverte, mürettebat ve takviyeler. Süresi dolan destek "
                          "kendiliğinden kalkar.",
                          "Decks, crew and boosts affecting your ship. Expired supports are removed "
                          "automatically."),
                 14, UiKit::Sub);
  hint.style.minSize = 10;
  KitWindow::Box(hint.rect(), 8, 0, -8, 28);
  UiRect& well = UiKit::Img("Well", page, "well").rect();
  KitWindow::Box(well, 0, 34, 0, 0);
  UiScroll& scroll = UiKit::Scroll("Supports", well);
  scroll.rect().Stretch(8, 8, 6, 8);
  KitWindow::Cells(*scroll.content, 3, {314, 96}, 10);
  grid_ = scroll.content;
  UiLabel& nothing =
      UiKit::Txt("Nothing", well, HudUi::L("Şu an etkin bir destek yok.", "No active supports right now."),
                 17, UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  nothing.rect().Stretch();
  nothing_ = nothing;
}

void ShipSupportPageUI::Refresh() {
  const std::vector<Support> supports = Active();
  std::string state;
  for (const Support& support : supports) state += support.name + support.time;
  if (!grid_->object().children().empty() && state == shown_) return;
  shown_ = state;
  grid_->object().DestroyChildren();
  nothing_->object().SetActive(supports.empty());
  for (const Support& support : supports) {
    UiRect& card = UiKit::Img("Support", *grid_, "card").rect();
    UiRect& well = UiKit::Img("Well", card, "well").rect();
    well.Put({0, 0.5f}, {0, 0.5f}, {10, 0}, {76, 76});
    UiImage& icon = UiKit::Img("Icon", well);
    icon.keepsAspect = true;
    icon.sprite = Sprites::Load(support.icon);
    icon.rect().Stretch(5, 5, 5, 5);
    UiLabel& name = UiKit::Txt("Name", card, support.name, 17, UiKit::Title);
    name.style.bold = true;
    name.style.minSize = 11;
    KitWindow::Box(name.rect(), 98, 16, -10, 32);
    UiLabel& time = UiKit::Txt("Time", card, support.time, 15, UiKit::Sub);
    time.style.minSize = 10;
    KitWindow::Box(time.rect(), 98, 50, -10, 26);
  }
}
