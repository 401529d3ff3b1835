#include "game/hud/TopCurrencyUI.h"

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/windows/HudElements.h"
#include "common/windows/TooltipUI.h"
#include "game/economy/PlayerWalletOnline.h"
#include "net/Network.h"
#include "ui/UiImage.h"

namespace {

// Where each currency has its chip; also the names of their pictures.
constexpr std::array<std::string_view, 3> kCurrencies = {"gold", "pearl", "coin"};

}  // namespace

TopCurrencyUI& TopCurrencyUI::AddTo(UiRect& bar) {
  Object& object = bar.object().Build("Currencies", [](Object& made) {
    UiRect& all = made.Add<UiRect>().Put({0, 0.5f}, {0, 0.5f}, {12, 1}, {436, 30});
    auto& display = made.Add<TopCurrencyUI>();
    for (size_t i = 0; i < kCurrencies.size(); ++i) {
      UiImage& chip = HudUi::Img("CurrencyChip" + std::to_string(i), all, "chip", {}, true, true);
      chip.rect().Put({0, 0.5f}, {0, 0.5f}, {148 * static_cast<float>(i), 0}, {140, 30});
      UiImage& icon = HudUi::Img("Icon", chip.rect(), kCurrencies[i], {});
      icon.rect().Put({0, 0.5f}, {0.5f, 0.5f}, {17, 0}, {22, 22});
      UiLabel& text = HudUi::Txt("Text", chip.rect(), "0", 15, HudUi::Gold);
      text.rect().Stretch(33, 0, 8, 0);
      display.chips_[i] = {text, chip.object().Add<ItemTooltipTrigger>()};
    }
  });
  return *object.Get<TopCurrencyUI>();
}

void TopCurrencyUI::OnFrame() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  const auto* wallet = ship ? ship->object().Get<PlayerWalletOnline>() : nullptr;
  if (wallet) SetCurrencies(wallet->gold, wallet->pearl, wallet->coin);
}

void TopCurrencyUI::SetCurrencies(int64_t gold, int64_t pearl, int64_t coin) {
  const std::array amounts = {gold, pearl, coin};
  if (amounts == amounts_) return;
  amounts_ = amounts;
  ShowLanguage();
}

void TopCurrencyUI::ShowLanguage() {
  const std::array titles = {HudUi::L("Altın", "Gold"), HudUi::L("İnci", "Pearls"), std::string("Coin")};
  for (size_t i = 0; i < chips_.size(); ++i) {
    chips_[i].text->text = FormatNumber(amounts_[i]);
    chips_[i].hint->SetContent(titles[i], Grouped(amounts_[i]));
  }
}

std::string TopCurrencyUI::FormatNumber(int64_t value) {
  struct Unit {
    int64_t size;
    std::string_view sign;
  };
  for (const Unit unit : {Unit{1'000'000'000'000, " T"}, Unit{1'000'000'000, " B"}, Unit{1'000'000, " M"}}) {
    if (value < unit.size) continue;
    const double share = static_cast<double>(value) / static_cast<double>(unit.size);
    return ::FormatNumber(share, "0.##").append(unit.sign);
  }
  return Grouped(value);
}
