// The Mojo cauldron: how many draws at once and what they cost, the prizes that came out of it, the captain's
// pieces of bonus maps, and the odds.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "common/windows/KitWindow.h"

// How much of a prize there was, as the server writes it: "x12", "1.500" or "7 Gün". Two of one form add up.
struct PrizeCount {
  std::string before, after;
  int64_t value = 0;

  static std::optional<PrizeCount> Read(std::string_view text);
  bool IsLike(const PrizeCount& other) const { return before == other.before && after == other.after; }
  std::string Text() const;
};

class MojoWindowV2 : public KitWindow {
 public:
  // With its entry in the menus.
  static MojoWindowV2& AddTo(Scene& scene);

  // ---- What the window knows, without a window
  static std::string CostText(int32_t mojo, int32_t draws);
  // Whole percents that make 100 together, the largest remainders rounded up.
  static std::vector<int32_t> PercentsOf(const std::vector<int64_t>& weights);
  static std::string Odds();
  static std::string OddsOfEach();

  struct Prize {
    std::string name, icon, amount;  // the amount as it came; `count` when it can be added to
    std::optional<PrizeCount> count;
  };
  // Adds a line of the server's report to those of before.
  static void Collect(std::vector<Prize>& earned, std::string_view line);

 protected:
  TitlePair Title() const override { return {"Mojo · Aruba Kazanı", "Mojo · Aruba Cauldron"}; }
  Vec2 Size() const override { return {1080, 640}; }
  void BuildContent(UiRect& body) override;
  void ShowNow() override;

 private:
  struct MapRow {
    Ref<UiLabel> pieces, maps;
    Ref<UiRect> progress;
  };
  void BuildCauldron(UiRect& card);
  void BuildEarned(UiRect& well);
  void BuildMaps(UiRect& card);
  MapRow BuildMap(UiRect& card, int32_t map, float down);
  void SetDraws(int32_t draws);
  void ShowUseLabel();
  void Use();
  void ShowEarned();
  void ShowMaps();

  int32_t draws_ = 1;
  std::vector<Prize> earned_;
  double payPearlsUntil_ = 0;  // unscaled time; until then the next press pays with pearls
  int32_t lastMojo_ = -1;
  std::vector<Ref<UiButton>> counts_;
  std::vector<MapRow> maps_;
  Ref<UiLabel> mojo_, pearl_, cost_, useLabel_, nothingYet_;
  Ref<UiRect> grid_;
};
