// The decks of a captain's ship, at most eight. Gold ones are bought in turn; once all eight were bought,
// elite ones, each in place of a gold one. Every deck makes the hull stronger and has room for more cannons.
#pragma once

#include <string>

#include "common/saving/PlayerModule.h"

struct DeckDefinition;
struct Goods;
struct Shelf;

class PlayerDeckOnline : public PlayerModule {
 public:
  static constexpr int32_t MaxDeckCount = 8;

  Synced<int32_t> ownedDeckCount{this};  // gold
  Synced<int32_t> eliteDeckCount{this};
  Synced<int32_t> purchasedGoldDeckCount{this};  // also those that have become elite

  // ---- Questions, on either side. Decks count from 1; 9 is none
  int32_t GetNextDeckIndex() const;
  int32_t GetNextEliteDeckIndex() const { return eliteDeckCount + 1; }
  bool CanBuyGoldDeck(int32_t deck) const { return deck <= MaxDeckCount && deck == GetNextDeckIndex(); }
  bool CanBuyEliteDeck(int32_t deck) const;
  bool CanBuy(const DeckDefinition& deck) const;
  // What the captain reads of one that he cannot buy. Empty for an elite one that he has.
  std::string WhyNot(const DeckDefinition& deck) const;
  // Null for who has them all.
  const DeckDefinition* NextDeck() const;
  int32_t GetTotalBonusCannons() const;
  int32_t GetTotalBonusHp() const;

  // ---- Server. False, and nothing changes, for a deck that is not the next one
  bool ServerTryBuyDeck(int32_t deck);
  bool ServerTryBuyEliteDeck(int32_t deck);
  Shelf ShelfFor(const Goods& goods);

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  void ServerApply();

  int32_t appliedHpBonus_ = 0;
};
