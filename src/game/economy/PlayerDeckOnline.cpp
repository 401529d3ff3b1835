/*
 * Derives the next deck, the refusals and the bonuses from three synced counts. ShelfFor wraps a
 * purchase for the shop; the purchase checks the counts again, changes them, applies the hull
 * bonus and saves. The counts must change before ServerApply, which sums the bonuses from them.
 */
#include "game/economy/PlayerDeckOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/DeckDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/Shelf.h"
#include "net/Network.h"

namespace {

// Over the decks that the ship has, the lowest of each tier first.
int32_t SumOf(int32_t DeckDefinition::*bonus, const PlayerDeckOnline& ship) {
  // Ownership is a count and not a list, so a deck is owned when its index is within the count of
  // its tier. With 7 gold and 1 elite, gold 1 to 7 and elite 1 are summed; gold 8 no longer is.
  int32_t sum = 0;
  for (const DeckDefinition& deck : ContentOf<Catalogue<DeckDefinition>>()) {
    const int32_t owned = deck.deckTier == DeckTier::Elite ? ship.eliteDeckCount : ship.ownedDeckCount;
    if (deck.deckIndex <= owned) sum += deck.*bonus;
  }
  return sum;
}

}  // namespace

// Counts from the decks ever bought, since the gold count falls with each elite one. After 3
// purchases the answer is 4; with eight decks on the ship it is 9, which CanBuyGoldDeck refuses.
int32_t PlayerDeckOnline::GetNextDeckIndex() const {
  return ownedDeckCount + eliteDeckCount >= MaxDeckCount ? MaxDeckCount + 1 : purchasedGoldDeckCount + 1;
}

bool PlayerDeckOnline::CanBuyEliteDeck(int32_t deck) const {
  // An elite deck takes the place of a gold one, so at least one gold deck must be left.
  return deck <= MaxDeckCount && deck == GetNextEliteDeckIndex() && purchasedGoldDeckCount >= MaxDeckCount &&
         ownedDeckCount > 0;
}

bool PlayerDeckOnline::CanBuy(const DeckDefinition& deck) const {
  return deck.deckTier == DeckTier::Elite ? CanBuyEliteDeck(deck.deckIndex) : CanBuyGoldDeck(deck.deckIndex);
}

const DeckDefinition* PlayerDeckOnline::NextDeck() const {
  const auto& decks = ContentOf<Catalogue<DeckDefinition>>();
  // Gold needs fewer than eight gold purchases and elite needs all eight, so the two tiers are
  // never on offer together.
  const auto next = std::ranges::find_if(decks, [this](const DeckDefinition& deck) { return CanBuy(deck); });
  return next == decks.end() ? nullptr : &*next;
}

// Has a meaning only for a deck that CanBuy refuses: the next gold deck would also get the text
// for an unavailable one. With 3 gold bought, asking for gold 5 names gold 4 as the one to buy
// first.
std::string PlayerDeckOnline::WhyNot(const DeckDefinition& deck) const {
  const bool isElite = deck.deckTier == DeckTier::Elite;
  if (isElite && purchasedGoldDeckCount < MaxDeckCount)
    return L("MARKET_ELITE_DECK_REQUIRES_8_GOLD",
             "Elit güverte için önce 8 altın güverteye sahip olmalısınız.");
  const DeckDefinition* next = NextDeck();
  if (next && next->deckTier == deck.deckTier && next->deckIndex < deck.deckIndex)
    return FormatOrRaw(L("MARKET_DECK_IN_TURN", "Önce satın al: {0}."),
                       L("MARKET_" + ToUpper(next->marketItemId), next->displayName));
  return isElite ? std::string() : L("MARKET_GOLD_DECK_UNAVAILABLE", "Bu altın güverte şu anda alınamaz.");
}

int32_t PlayerDeckOnline::GetTotalBonusCannons() const {
  return SumOf(&DeckDefinition::bonusCannons, *this);
}

int32_t PlayerDeckOnline::GetTotalBonusHp() const {
  return SumOf(&DeckDefinition::bonusHp, *this);
}

// ---- Buying

bool PlayerDeckOnline::ServerTryBuyDeck(int32_t deck) {
  if (!ServerGuard() || !CanBuyGoldDeck(deck)) return false;
  purchasedGoldDeckCount = deck;
  ownedDeckCount = ownedDeckCount + 1;
  ServerApply();
  ServerSave();
  return true;
}

bool PlayerDeckOnline::ServerTryBuyEliteDeck(int32_t deck) {
  if (!ServerGuard() || !CanBuyEliteDeck(deck)) return false;
  // Eight gold become 7 gold and 1 elite. The total stays at eight and purchasedGoldDeckCount is
  // left alone, so the gold deck given up cannot be bought again.
  eliteDeckCount = deck;
  ownedDeckCount = ownedDeckCount - 1;
  ServerApply();
  ServerSave();
  return true;
}

Shelf PlayerDeckOnline::ShelfFor(const Goods& goods) {
  // The id must name a deck of the catalogue. Room and refusal are taken from the counts of this
  // moment, while the purchase in add tests them again. It ignores the amount and buys one deck.
  const DeckDefinition& deck = *ContentOf<Catalogue<DeckDefinition>>().Find(goods.id);
  const int32_t index = deck.deckIndex;
  if (deck.deckTier == DeckTier::Elite) {
    return {.room = CanBuy(deck),
            .add = [this, index](int64_t, Caller) { ServerTryBuyEliteDeck(index); },
            .refusal = WhyNot(deck),
            .success = FormatOrRaw(L("MARKET_ELITE_DECK_BOUGHT",
                                     "Elit Güverte {0} satın alındı! 1 altın güverte elit güverteye dönüştü. "
                                     "(+5.000 HP, +4 top slotu)"),
                                   index)};
  }
  return {
      .room = CanBuy(deck),
      .add = [this, index](int64_t, Caller) { ServerTryBuyDeck(index); },
      .refusal = WhyNot(deck),
      .success = FormatOrRaw(
          L("MARKET_GOLD_DECK_BOUGHT", "Altın Güverte {0} satın alındı! (+5.000 HP, +6 top slotu)"), index)};
}

void PlayerDeckOnline::ServerApply() {
  auto* stats = Sibling<PlayerStatsOnline>();
  if (!stats) return;
  const int32_t bonus = GetTotalBonusHp();
  // Adds only the difference to what was applied before: going from 10,000 to 15,000 adds 5,000,
  // and a repeated call adds 0. Without stats the method returns earlier, so the bonus stays due.
  stats->ServerAddMaxHp(bonus - std::exchange(appliedHpBonus_, bonus));
}

// ---- With the account

void PlayerDeckOnline::Load(int32_t accountId) {
  const auto read = [&](std::string_view category, int32_t otherwise, int32_t most) {
    return std::clamp(PlayerSaveUtility::LoadInt(accountId, category, otherwise), 0, most);
  };
  // Elite is read first because it limits the gold: a saved 3 elite and 7 gold become 3 and 5.
  eliteDeckCount = read("EliteDeckCount", 0, MaxDeckCount);
  ownedDeckCount = read("GoldDeckCount", 0, MaxDeckCount - eliteDeckCount);
  const int32_t owned = ownedDeckCount + eliteDeckCount;
  // An account without this entry is taken to have bought just what it owns. The count is never
  // below the decks on the ship, or GetNextDeckIndex would offer one again.
  purchasedGoldDeckCount = std::max(owned, read("GoldDeckPurchasedCount", owned, MaxDeckCount));
  ServerApply();
}

void PlayerDeckOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveInt(accountId, "GoldDeckCount", ownedDeckCount);
  PlayerSaveUtility::SaveInt(accountId, "EliteDeckCount", eliteDeckCount);
  PlayerSaveUtility::SaveInt(accountId, "GoldDeckPurchasedCount", purchasedGoldDeckCount);
}
