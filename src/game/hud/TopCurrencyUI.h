// The captain's gold, pearls and coins on the top bar: short as numbers go there, and in full under the
// pointer. It follows the wallet by itself.
#pragma once

#include <array>
#include <string>

#include "common/localization/FollowsLanguage.h"
#include "ui/UiLabel.h"

class ItemTooltipTrigger;

class TopCurrencyUI : public FollowsLanguage {
 public:
  static TopCurrencyUI& AddTo(UiRect& bar);

  void SetCurrencies(int64_t gold, int64_t pearl, int64_t coin);
  // 999.999, then 1 M, 1.23 B, 4 T.
  static std::string FormatNumber(int64_t value);

  void OnFrame() override;
  void ShowLanguage() override;

 private:
  struct Chip {
    Ref<UiLabel> text;
    Ref<ItemTooltipTrigger> hint;
  };
  std::array<Chip, 3> chips_;
  std::array<int64_t, 3> amounts_{};
};
