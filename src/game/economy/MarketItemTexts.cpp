/*
 * Composes the names, descriptions, figures and warnings that the market shows, as rich text in
 * the captain's language, and decides which one-time offers are already owned. An offer is
 * recognised by its item id alone: Goods::ByForm reads its form, and the content databases are
 * asked for the rest. What depends on the captain comes from components of the own ship, which may
 * be missing; each use therefore has an answer for null. The skin functions take the elite table
 * and level as arguments, so they can describe a design for any level, while Description passes in
 * the captain's own.
 */
#include "game/economy/MarketItemTexts.h"

#include <algorithm>
#include <vector>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/CannonDefinition.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/DeckDefinition.h"
#include "common/content/Goods.h"
#include "common/content/HarpoonDefinition.h"
#include "common/content/MarketItemDefinition.h"
#include "common/content/PirateDefinition.h"
#include "common/content/SailDefinition.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/content/StarterPackDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ShipSkinNames.h"
#include "common/maps/OwnShip.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/MarketRules.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerStarterPackOnline.h"

namespace {

constexpr std::string_view kPale = "<color=#9FB4D6>", kGold = "<color=#FFD27A>";

// Takes the first text that isn't blank in the captain's language, then the one with an empty
// language code, then English. With rows for "" and "en", a Turkish captain thus reads the "" row.
// Empty when none fits, which lets Description go on to its other sources.
std::string LiveDescription(const MarketItemDefinition& offer) {
  const auto in = [&offer](std::string_view language) {
    const auto text = std::ranges::find_if(offer.liveDescriptions, [language](const MarketItemText& each) {
      return each.lang == language && !IsBlank(each.text);
    });
    return text == offer.liveDescriptions.end() ? std::string() : text->text;
  };
  const std::string own = in(kLanguageCodes[static_cast<size_t>(HudUi::Lang())]), others = in("");
  return !own.empty() ? own : !others.empty() ? others : in("en");
}

// One row per bonus, with a member pointer to its figure, so a further percentage needs a row here
// and no code in SkinBonuses. The sign is text because the figures are positive even where they
// lower something: a reduction of 5 reads "-5%".
struct PercentBonus {
  float ShipSkinDefinition::*value;
  std::string_view sign, shortTurkish, shortEnglish, turkish, english;
};
constexpr PercentBonus kPercents[] = {
    {&ShipSkinDefinition::bonusNpcDamagePercent, "+", "NPC hasarı", "NPC dmg", "NPC'ye hasar",
     "damage to NPCs"},
    {&ShipSkinDefinition::bonusPlayerDamagePercent, "+", "PvP hasarı", "PvP dmg", "oyunculara hasar",
     "damage to players"},
    {&ShipSkinDefinition::bonusDamageReductionPercent, "-", "alınan hasar", "dmg taken", "alınan hasar",
     "damage taken"},
    {&ShipSkinDefinition::bonusChestRewardPercent, "+", "sandık", "chest", "sandık ödülü", "chest rewards"},
    {&ShipSkinDefinition::bonusBpPercent, "+", "BP", "BP", "BP kazancı", "BP gain"}};

std::string Hp(int32_t hp) {
  return "+" + Grouped(hp);
}

}  // namespace

// A name key wins, with displayName as its fallback. Designs without a key go through their own
// name table, and other goods show displayName as it is.
std::string MarketItemTexts::Name(const MarketItemDefinition& offer) {
  if (!offer.nameKey.empty()) return L(offer.nameKey, offer.displayName);
  return SkinOf(offer) ? ShipSkinNames::Localized(offer.displayName) : offer.displayName;
}

// An offer of 50 cannonballs gets "(x50)", while a pack whose entry says 50 gets "(x1)". Premium
// days and amounts below 1 get no suffix.
std::string MarketItemTexts::NameWithAmount(const MarketItemDefinition& offer) {
  const auto goods = Goods::ByForm(offer.itemId);
  if (offer.amountPerPurchase < 1 || (goods && goods->kind == Goods::PremiumDays)) return Name(offer);
  // Whatever number an operator's file names for a crew, a deck, a design or a pack: one brings one.
  const bool isAlwaysOne = goods || StarterPackDatabase::GetPack(offer.itemId);
  return Name(offer) + Format(" <color=#FFD27A>(x{0})</color>", isAlwaysOne ? 1 : offer.amountPerPurchase);
}

// The sources are tried in order: a live text goes out as written, a special design is described
// from its figures, and anything else uses the offer's own texts. There the plain description is
// the fallback of the key, and the weekly limit is filled in last, so that it reaches a translated
// text too.
std::string MarketItemTexts::Description(const MarketItemDefinition& offer) {
  if (std::string live = LiveDescription(offer); !live.empty()) return live;
  const ShipSkinDefinition* skin = SkinOf(offer);
  if (skin && skin->skinCategory == ShipSkinCategory::Special)
    return SkinText(*skin, HpOfEliteDesigns(), EliteLevel());
  std::string own = HudUi::L(offer.description, offer.descriptionEnglish);
  return WithWeeklyLimit(offer.descriptionKey.empty() ? own : L(offer.descriptionKey, own), offer.itemId);
}

// With a limit of 10, "{0} a week" becomes "10 a week". Without a limit the text isn't formatted
// at all, so braces in it stay.
std::string MarketItemTexts::WithWeeklyLimit(const std::string& description, std::string_view itemId) {
  const int32_t limit = MarketPurchaseRules::WeeklyLimit(itemId);
  return limit > 0 ? FormatOrRaw(description, limit) : description;
}

// ---- Figures

std::string MarketItemTexts::Facts(const CannonDefinition& cannon) {
  std::string text =
      Format(L("UI_HIT_CHANCE_LABEL", "İsabet oranı: %{0}"), cannon.hitChancePercent) + "\n" +
      Format(L("UI_RANGE_LABEL", "Menzil: {0}"), Decimal(cannon.range)) + "\n" +
      Format(L("UI_RELOAD_TIME_LABEL", "Doldurma süresi: {0} sn"), Decimal(cannon.reloadSeconds));
  // Bonuses of 0 get no line; the three figures above are shown for any cannon.
  const auto add = [&text](int32_t bonus, std::string_view key, std::string_view turkish) {
    if (bonus != 0) text += "\n" + Format(L(key, turkish), bonus);
  };
  add(cannon.nonHollowAmmoDamageBonus, "UI_NORMAL_AMMO_BONUS_LABEL", "Normal gülle hasar bonusu: +{0}");
  add(cannon.hollowAmmoDamageBonus, "UI_HOLLOW_AMMO_BONUS_LABEL", "Delici gülle hasar bonusu: +{0}");
  add(cannon.elitePointPerCannonPerSalvo, "UI_ELITE_POINT_PER_SALVO_LABEL", "Salvo başı elit puanı: +{0}");
  add(cannon.experiencePerCannonPerSalvo, "UI_XP_PER_SALVO_LABEL", "Salvo başı tecrübe: +{0}");
  return text;
}
std::string MarketItemTexts::Facts(const SailDefinition& sail) {
  return Format(L("UI_SPEED_BONUS_LABEL", "Hız bonusu: +{0}"), Decimal(sail.flatSpeedBonus));
}
std::string MarketItemTexts::Facts(const PirateDefinition& pirate) {
  return Format(L("UI_BOARDING_POWER_LABEL", "Ele geçirme gücü: {0}"), pirate.boardingPower);
}
std::string MarketItemTexts::Facts(const AmmoDefinition& ammo) {
  return Format(L("UI_DAMAGE_LABEL", "Hasar: {0}"), ammo.damagePerCannon);
}
std::string MarketItemTexts::Facts(const HarpoonDefinition& harpoon) {
  return Format(L("UI_DAMAGE_LABEL", "Hasar: {0}"), harpoon.damage) + "\n" +
         Format(L("UI_RANGE_LABEL", "Menzil: {0}"), Decimal(harpoon.range));
}

// Asks one database after the other, and the first that knows the id decides. A pack comes last
// and has no figures, so its contents are listed instead.
std::string MarketItemTexts::Facts(const std::string& itemId) {
  const auto* cannon = CannonDatabase::GetCannon(itemId);
  const auto* sail = SailDatabase::GetSail(itemId);
  const auto* pirate = PirateDatabase::GetPirate(itemId);
  const auto* ammo = AmmoDatabase::GetAmmo(itemId);
  const auto* harpoon = ContentOf<Catalogue<HarpoonDefinition>>().Find(itemId);
  const auto* pack = StarterPackDatabase::GetPack(itemId);
  return cannon    ? Facts(*cannon)
         : sail    ? Facts(*sail)
         : pirate  ? Facts(*pirate)
         : ammo    ? Facts(*ammo)
         : harpoon ? Facts(*harpoon)
         : pack    ? ItemNameLocalizer::Localize(PlayerStarterPackOnline::ListOf(*pack))
                   : std::string();
}

// A deck that can't be bought yet is reported before the depots are asked. One depot that has no
// use for the item is enough for the second warning. Depots missing from the ship are skipped, so
// without a ship there is no warning.
std::string MarketItemTexts::Warning(const std::string& itemId) {
  const auto warn = [](const std::string& text) {
    // An empty reason stays empty, or callers would get bare colour tags and take them for a
    // warning.
    return text.empty() ? text : "<color=#FFB25E>" + text + "</color>";
  };
  const DeckDefinition* deck = ContentOf<Catalogue<DeckDefinition>>().Find(itemId);
  const auto* decks = OfOwnShip<PlayerDeckOnline>();
  if (deck && decks && !decks->CanBuy(*deck)) return warn(decks->WhyNot(*deck));
  const EquipmentDepot* depots[] = {OfOwnShip<PlayerCannonInventoryOnline>(),
                                    OfOwnShip<PlayerShipInventoryOnline>(),
                                    OfOwnShip<PlayerPirateInventoryOnline>()};
  const bool isUseless = std::ranges::any_of(
      depots, [&](const EquipmentDepot* depot) { return depot && depot->HasNoUseFor(itemId); });
  if (!isUseless) return {};
  return warn(HudUi::L("Gemin, en az bu kadar iyileriyle dolu. Bu yalnızca depoda durur.",
                       "Your ship is full of others at least as good. This would only lie in the depot."));
}

int32_t MarketItemTexts::EliteLevel() {
  const auto* stats = OfOwnShip<PlayerStatsOnline>();
  return stats ? stats->eliteLevel.Get() : 0;
}

// Keyed by level, and SkinHp relies on the map's order. A value is the whole bonus at that level,
// not a step to be added to the lower ones. Designs without a required level are left out; of two
// with the same level, the later one counts.
MarketItemTexts::EliteHp MarketItemTexts::HpOfEliteDesigns() {
  EliteHp eliteHp;
  for (const ShipSkinDefinition& skin : ContentOf<Catalogue<ShipSkinDefinition>>()) {
    if (skin.skinCategory == ShipSkinCategory::Elite && skin.requiredEliteLevel > 0)
      eliteHp[skin.requiredEliteLevel] = skin.bonusHp;
  }
  return eliteHp;
}

std::vector<std::string> MarketItemTexts::SkinBonuses(const ShipSkinDefinition& skin, bool isShort) {
  std::vector<std::string> texts;
  for (const PercentBonus& bonus : kPercents) {
    // A bonus of 0 or less counts as absent. SkinText needs this to tell a purely cosmetic design
    // by its empty text.
    if (skin.*bonus.value <= 0) continue;
    texts.push_back(std::string(bonus.sign) + HudUi::Percent(Decimal(skin.*bonus.value)) + " " +
                    (isShort ? HudUi::L(bonus.shortTurkish, bonus.shortEnglish)
                             : HudUi::L(bonus.turkish, bonus.english)));
  }
  return texts;
}

// Each line is added with its line break. The note depends on what came before: nothing at all
// means cosmetic only, bonuses without HP mean that Elite HP is kept, and with HP there is no note
// because SkinHp already explains how it adds up.
std::string MarketItemTexts::SkinText(const ShipSkinDefinition& skin, const EliteHp& eliteHp,
                                      int32_t eliteLevel) {
  std::string text = skin.bonusHp > 0 ? SkinHp(skin.bonusHp, eliteHp, eliteLevel) + "\n" : "";
  for (const std::string& bonus : SkinBonuses(skin)) text += std::string(kGold) + bonus + "</color>\n";
  const std::string note = text.empty()       ? HudUi::L("Sadece görünüm: elit canın aynen korunur",
                                                         "Cosmetic only: your Elite HP is kept")
                           : skin.bonusHp < 1 ? HudUi::L("Elit canı korunur", "Keeps Elite HP")
                                              : "";
  if (!note.empty()) return text + std::string(kPale) + note + "</color>";
  // Takes off the last line break. The text can't be empty here, since an empty one got a note and
  // returned above.
  text.pop_back();
  return text;
}

std::string MarketItemTexts::SkinHp(int32_t bonusHp, const EliteHp& eliteHp, int32_t eliteLevel) {
  const std::string hp = " " + HudUi::L("Can", "HP");
  const std::string text = std::string(kGold) + Hp(bonusHp) + hp + "</color> " + std::string(kPale) +
                           HudUi::L("(elit canının üstüne)", "(on top of Elite HP)") + "</color>";
  if (eliteHp.empty() || eliteLevel < 1) return text;
  // Finds the highest listed level that the captain has reached. With 1000 HP at level 5 and 2500
  // at level 10, level 7 finds 10 as the next one above and steps back to 1000; a design of 500
  // then shows 1500. At level 3 nothing lies below, so the elite part is 0.
  const auto above = eliteHp.upper_bound(eliteLevel);
  const int32_t own = above == eliteHp.begin() ? 0 : std::prev(above)->second;
  return text + "\n" +
         Format(HudUi::L("Senin gemin (Elit {0}): {1}", "Your ship (Elite {0}): {1}"), eliteLevel,
                Format("{0}<b>{1}{2}</b></color>", kGold, Hp(own + bonusHp), hp));
}

std::string MarketItemTexts::SkinHpTable(int32_t bonusHp, const EliteHp& eliteHp, int32_t eliteLevel) {
  std::string text = std::string(kPale) +
                     HudUi::L("Elit seviyesine göre toplam ek can", "Total bonus HP by Elite level") +
                     "</color>";
  // Rows come in rising order of level, each with the design's HP added. The gold row needs an
  // exact match: with rows for 5 and 10, a captain of level 7 sees none marked.
  for (const auto& [level, bonus] : eliteHp) {
    const std::string row = HudUi::L("Elit", "Elite") + Format(" {0}<pos=50%>", level) + Hp(bonus + bonusHp);
    text += "\n" + (level == eliteLevel ? Format("{0}<b>{1}</b></color>", kGold, row) : row);
  }
  return text;
}

const ShipSkinDefinition* MarketItemTexts::SkinOf(const MarketItemDefinition& offer) {
  const auto goods = Goods::ByForm(offer.itemId);
  return goods ? PlayerShipSkinOnline::GetSkin(goods->SkinId()) : nullptr;
}

// Asks by kind of goods, and the first kind that matches gives the final answer. A missing
// component counts as not owned, so without a ship no offer is hidden.
bool MarketItemTexts::IsOwnedOneTimeItem(const MarketItemDefinition& offer) {
  const auto* skins = OfOwnShip<PlayerShipSkinOnline>();
  const auto* packs = OfOwnShip<PlayerStarterPackOnline>();
  const auto* buffs = OfOwnShip<PlayerTimedBuffOnline>();
  const auto hasSkin = [skins](int32_t skinId) {
    return skinId > 0 && skins && skins->HasSpecialSkin(skinId);
  };
  if (packs && std::ranges::find(packs->redeemedPackIds, offer.itemId) != packs->redeemedPackIds.end())
    return true;
  if (const DeckDefinition* deck = ContentOf<Catalogue<DeckDefinition>>().Find(offer.itemId)) {
    const auto* decks = OfOwnShip<PlayerDeckOnline>();
    // Decks are counted, not listed: with two gold decks bought, indices 1 and 2 are owned and 3
    // is not. Elite decks have their own count.
    return decks && deck->deckIndex <= (deck->deckTier == DeckTier::Elite ? decks->eliteDeckCount
                                                                          : decks->purchasedGoldDeckCount)
                                           .Get();
  }
  if (offer.itemId == "gunner_support") return buffs && buffs->hasGunnerSupport;
  if (const ShipSkinDefinition* skin = SkinOf(offer)) return hasSkin(skin->skinId);
  const StarterPackDefinition* pack = StarterPackDatabase::GetPack(offer.itemId);
  // A pack not found among the redeemed ones still counts as owned if it is sold once and the
  // captain has its special design.
  return pack && pack->oneTimeOnly && hasSkin(pack->specialSkinId);
}
