// The ship panel's page of designs: those that come with elite levels, and the special ones that the captain
// owns. A click puts one on and shows it on the ship.
#pragma once

#include <array>
#include <string>

#include "common/content/ShipSkinDefinition.h"
#include "common/windows/PageTabs.h"

class EliteBar;
class PlayerShipSkinOnline;

class ShipDesignPageUI : public WindowPage {
 public:
  // The first of a design's bonuses, for its card; empty for none.
  static std::string ShortBonus(const ShipSkinDefinition& skin);
  // All of them, and how one gets it.
  static std::string Description(const ShipSkinDefinition& skin, int32_t eliteLevel);

  void Build(UiRect& page, UiRect& window);
  void Refresh() override;
  void OnEnable() override { wanted_ = kNone; }

 private:
  void ShowCategory(ShipSkinCategory category);
  void AddCard(const PlayerShipSkinOnline& skins, const ShipSkinDefinition& skin, int32_t eliteLevel);

  ShipSkinCategory category_ = ShipSkinCategory::Elite;
  std::array<Ref<UiButton>, 2> tabs_;
  Ref<EliteBar> elite_;
  Ref<UiRect> grid_;
  std::string shown_;
  static constexpr int32_t kNone = -1;
  int32_t wanted_ = kNone;  // until the ship wears it: a refusal leaves the page as it is
};
