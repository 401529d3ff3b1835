// The shop: the offers of the three markets as cards, by category or by what the player searches for, the
// chosen one with its price, and the auction. The server decides and charges; this shows what it will ask
// for.
//
// MarketWindowV2.cpp has the lists, .Detail.cpp the chosen offer and the purchase, .Coins.cpp what sells
// coins.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "common/windows/KitWindow.h"
#include "game/economy/PlayerMarketBuyerOnline.h"

struct MarketItemDefinition;

class MarketWindowV2 : public KitWindow {
 public:
  using Source = PlayerMarketBuyerOnline::Market;
  enum class Cat {
    All,
    Ammo,
    Harpoon,
    Cannon,
    Sail,
    Deck,
    Crew,
    Usable,
    Pack,
    Skin,
    Country,
    Premium,
    Other
  };
  using Offers = std::vector<const MarketItemDefinition*>;

  // With its entry in the menus.
  static MarketWindowV2& AddTo(Scene& scene);
  void SetSource(Source source, Cat cat = Cat::All);

  // ---- What the window knows, without a window
  static Cat CategoryOf(std::string_view itemId);
  // What the captain could buy now, this week's offers first.
  static Offers Items(Source source);
  // Decks are bought one after the other. True for all other goods.
  static bool IsNextDeck(std::string_view itemId);
  // New designs take the places of the first designs, those of countries after the others.
  static void PutNewDesignsFirst(Offers& offers);
  // Those that the captain has on the chosen offer.
  std::string Discounts() const;
  // With the captain's discounts; nothing when it cannot be paid at all.
  std::optional<int64_t> TotalPrice(const MarketItemDefinition& offer, int32_t amount) const;
  // Where there is room, what it would cost without discounts stands before it.
  std::string PriceText(const MarketItemDefinition& offer, int32_t amount, bool hasRoom = false) const;
  // How long it is on sale, or until it comes back; empty for what is always there.
  static std::string RotationNote(const MarketItemDefinition& offer);

 protected:
  TitlePair Title() const override { return {"Market", "Market"}; }
  Vec2 Size() const override { return {1040, 660}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void Tick() override;
  void ShowNow() override;

 private:
  void BuildCategories(UiRect& column);
  void BuildGrid(UiRect& well);
  void BuildDetail(UiRect& pane);
  void BuildAmount(UiRect& pane);
  void BuildCoinButtons(UiRect& body, UiRect& footer);
  void ShowCoinPackages();
  void SetCat(Cat cat);
  void ShowAuction(bool isShown);
  void Rebuild();
  void ShowCategories(std::map<Cat, int> counts);
  void AddCard(const MarketItemDefinition& offer);
  // Null once the offer has gone.
  const MarketItemDefinition* Selected() const;

  void Select(const std::string& itemId);
  void SetAmount(int32_t amount);
  void ShowDetail();
  void ShowBuyButton();
  // What the captain lacks for the chosen amount, in the offer's currency.
  int64_t MissingMoney(const MarketItemDefinition& offer) const;
  void Inspect();
  void AskBuy();

  Source source_ = Source::Normal;
  Cat cat_ = Cat::All;
  std::string selected_;
  int32_t amount_ = 1;
  double rebuildAt_ = 0;  // unscaled time; 0 without a reason
  int32_t shownWeek_ = -1;
  Offers onSale_;  // when the cards were made
  std::vector<Ref<UiButton>> tabs_, fewer_, more_;
  std::map<Cat, Ref<UiButton>> cats_;
  std::map<std::string, Ref<UiImage>> cards_;
  Ref<UiRect> browse_, auction_;
  Ref<UiTextField> search_;
  Ref<UiRect> grid_, topUp_, coinPlus_;
  Ref<UiLabel> empty_, name_, description_, price_, amountText_, wallet_, discount_;
  Ref<UiImage> icon_;
  Ref<UiButton> buy_, inspect_;
};
