// The shop: the offers of the three markets as cards, by category or by what the player searches for, and the
// chosen one with its price. The server decides and charges; this shows what it will ask for.
#pragma once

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
  static constexpr int kCats = 13;

  // With its entry in the menus.
  static MarketWindowV2& AddTo(Scene& scene);

  // ---- What the window knows, without a window
  static Cat CategoryOf(std::string_view itemId);
  // What the captain could buy now, this week's offers first.
  static std::vector<const MarketItemDefinition*> Items(Source source);
  // With the captain's discounts; nothing when it cannot be paid at all.
  static std::optional<int64_t> TotalPrice(const MarketItemDefinition& offer, int32_t amount);
  static std::string PriceText(const MarketItemDefinition& offer, int32_t amount);

 protected:
  TitlePair Title() const override { return {"Market", "Market"}; }
  Vec2 Size() const override { return {1040, 640}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override { SetSource(Source::Normal); }
  void Tick() override;

 private:
  void BuildDetail(UiRect& pane);
  void SetSource(Source source);
  void SetCat(Cat cat);
  void Rebuild();
  void AddCard(const MarketItemDefinition& offer);
  void Select(const MarketItemDefinition& offer);
  void SetAmount(int32_t amount);
  void ShowDetail();
  void Buy();
  // Null once the offer has gone.
  const MarketItemDefinition* Selected() const;

  Source source_ = Source::Normal;
  Cat cat_ = Cat::All;
  std::string selected_;
  int32_t amount_ = 1;
  double rebuildAt_ = 0;  // unscaled time; 0 without a reason
  std::vector<Ref<UiButton>> tabs_, cats_;
  Ref<UiTextField> search_;
  Ref<UiRect> grid_;
  Ref<UiLabel> empty_, name_, description_, price_, amountText_, wallet_;
  Ref<UiImage> icon_;
  Ref<UiButton> buy_;
};
