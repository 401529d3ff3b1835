#include "game/progression/view/NextGoal.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/Catalogues.h"
#include "common/content/Databases.h"
#include "common/content/DeckDefinition.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/HudUi.h"
#include "common/localization/ShipSkinNames.h"
#include "common/maps/OwnShip.h"
#include "engine/Scene.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/ShipSkinBonusManager.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/economy/view/ShipPanelUI.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/TrophyText.h"

namespace {

float ShareOf(int64_t done, int64_t all) {
  return all > 0 ? Clamp01(static_cast<float>(static_cast<double>(done) / static_cast<double>(all))) : 0;
}

const MarketItemDefinition* NextDeckOffer(const PlayerDeckOnline& decks) {
  const DeckDefinition* next = decks.NextDeck();
  if (!next) return nullptr;
  return (next->deckTier == DeckTier::Gold ? Content().market : Content().blackMarket)
      .Find(next->marketItemId);
}

template <MarketWindowV2::Source Source, MarketWindowV2::Cat Cat>
void ShowOffers() {
  auto& market = *Scene::Current().First<MarketWindowV2>();
  market.Open();
  market.SetSource(Source, Cat);
}

void ShowDepot() {
  auto& ship = *Scene::Current().First<ShipPanelUI>();
  ship.Open();
  ship.ShowPage(ShipPanelUI::Page::Depot);
}

float ShareByLevel(const PlayerTrophyOnline& own, const TrophyDefinition& trophy) {
  const std::vector<int32_t> counts = own.GetRequirementProgress(trophy);
  float share = 0;
  for (size_t i = 0; i < counts.size(); ++i) {
    const auto& requirement = trophy.unlockRequirements[i];
    const std::string_view key = requirement.requirementKey;
    if (key == TrophyProgressKeys::Level || key == TrophyProgressKeys::BattleRank)
      share += ShareOf(counts[i], requirement.requiredCount) / static_cast<float>(counts.size());
  }
  return share;
}

}  // namespace

std::string NextGoal::Text() const {
  if (isCounted) return what;
  // Rounded down: only what is reached is whole.
  return what + "  ·  " + HudUi::Percent(std::to_string(static_cast<int>(share * 100)));
}

void NextGoal::Open() const {
  if (openPage) return openPage();
  TopBarDrawers::Press(window);
}

std::optional<NextGoal> NextGoal::Cannons() {
  const auto* cannons = OfOwnShip<PlayerCannonInventoryOnline>();
  if (!cannons || cannons->TotalEquipped() >= cannons->MostEquipped()) return std::nullopt;
  NextGoal goal = {.what = Format(HudUi::L("Top yuvaları: {0} / {1}", "Cannon slots: {0} / {1}"),
                                  cannons->TotalEquipped(), cannons->MostEquipped()),
                   .share = ShareOf(cannons->TotalEquipped(), cannons->MostEquipped()),
                   .openPage = ShowOffers<MarketWindowV2::Source::Normal, MarketWindowV2::Cat::Cannon>,
                   .isCounted = true};
  if (cannons->depotCannons.Size() > 0) goal.openPage = ShowDepot;
  return goal;
}

std::optional<NextGoal> NextGoal::Ship() {
  const auto* stats = OfOwnShip<PlayerStatsOnline>();
  if (!stats || stats->eliteLevel >= PlayerStatsOnline::MaxEliteLevel) return std::nullopt;
  const ShipSkinDefinition* ship = BestEliteSkin(stats->GetNextEliteLevel());
  if (!ship) return std::nullopt;
  const int32_t from = PlayerStatsOnline::GetRequiredPointForLevel(stats->eliteLevel);
  return NextGoal{
      Format(HudUi::L("Sonraki gemi: {0}", "Next ship: {0}"), ShipSkinNames::Localized(ship->skinName)),
      ShareOf(stats->elitePoint - from, stats->GetNextEliteRequirement() - from), "ShipPanelButton"};
}

std::optional<NextGoal> NextGoal::Deck() {
  const auto* decks = OfOwnShip<PlayerDeckOnline>();
  const auto* purse = OfOwnShip<PlayerWalletOnline>();
  const MarketItemDefinition* offer = decks && purse ? NextDeckOffer(*decks) : nullptr;
  if (!offer || offer->outOfStock) return std::nullopt;
  const bool isGold = offer->currencyType == MarketCurrencyType::Gold;
  const int64_t saved = isGold ? purse->gold : purse->pearl;
  const std::string price = Grouped(std::min<int64_t>(saved, offer->price)) + " / " + Grouped(offer->price) +
                            " " + (isGold ? HudUi::L("Altın", "Gold") : HudUi::L("İnci", "Pearls"));
  return NextGoal{.what = Format(HudUi::L("Sonraki güverte: {0}", "Next deck: {0}"), price),
                  .share = ShareOf(saved, offer->price),
                  .openPage = isGold ? ShowOffers<MarketWindowV2::Source::Normal, MarketWindowV2::Cat::Deck>
                                     : ShowOffers<MarketWindowV2::Source::Black, MarketWindowV2::Cat::Deck>,
                  .isCounted = true};
}

std::optional<NextGoal> NextGoal::BattleRank() {
  const auto* ranking = OfOwnShip<PlayerRankingStatsOnline>();
  const BattleRankDefinition* next =
      ranking ? BattleRankDatabase::GetNextRank(ranking->battlePoint) : nullptr;
  if (!next) return std::nullopt;
  return NextGoal{Format(HudUi::L("Sonraki savaş rütbesi: {0}", "Next battle rank: {0}"), next->Name()),
                  ShareOf(ranking->battlePoint, next->requiredBattlePoint), "RankingButton"};
}

std::optional<NextGoal> NextGoal::Trophy() {
  const auto* own = OfOwnShip<PlayerTrophyOnline>();
  std::optional<NextGoal> closest;
  if (!own) return closest;
  for (const TrophyDefinition& trophy : ContentOf<Catalogue<TrophyDefinition>>()) {
    if (own->IsTrophyUnlocked(trophy.trophyId)) continue;
    NextGoal goal = {Format(HudUi::L("Sonraki kupa: {0}", "Next trophy: {0}"), TrophyText::Name(trophy)),
                     own->GetProgress(trophy), "TrophyButton", ShareByLevel(*own, trophy)};
    if (!closest || goal.IsCloserThan(*closest)) closest = std::move(goal);
  }
  return closest;
}

std::optional<NextGoal> NextGoal::Closest() {
  std::optional<NextGoal> closest = Cannons();
  if (closest) return closest;
  for (const auto& find : {Ship, Deck, BattleRank, Trophy}) {
    if (auto goal = find(); goal && (!closest || goal->IsCloserThan(*closest))) closest = std::move(goal);
  }
  return closest;
}
