#include "game/hud/TalismanChannelCountdownUI.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/windows/HudBanner.h"
#include "common/windows/HudElements.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ScreenOrder.h"
#include "game/economy/PlayerItemInventoryOnline.h"

TalismanChannelCountdownUI& TalismanChannelCountdownUI::AddTo(UiRect& hud) {
  UiRect& rect = UiRect::Add(hud, "TalismanCountdown").Put({0.5f, 0.5f}, {0.5f, 0.5f}, {0, 170}, {900, 50});
  UiCanvas::PutAbove(rect.object(), ScreenOrder::TalismanCountdown);
  UiLabel& text = HudUi::Txt("CountdownText", rect, "", 25, {});
  HudBanner::StyleText(&text, 25, {1, 0.95f, 0.84f, 1});
  text.rect().Stretch();
  rect.object().Add<NoticesAbove>();
  auto& countdown = rect.object().Add<TalismanChannelCountdownUI>();
  countdown.countdownText_ = text;
  rect.object().SetActive(false);
  PlayerItemInventoryOnline::ChannelSeen().Subscribe(
      countdown, [&countdown](std::optional<int32_t> seconds, const std::string& format) {
        if (!seconds)
          countdown.Hide();
        else if (countdown.object().IsActive())
          countdown.UpdateSeconds(*seconds);
        else
          countdown.Show(*seconds, format);
      });
  return countdown;
}

void TalismanChannelCountdownUI::Show(int32_t seconds, std::string format) {
  activeFormat_ = format.empty()
                      ? HudUi::L("AV HARİTASINA IŞINLANIYOR: {0} SANİYE", "TO THE HUNT MAP IN {0} s")
                      : std::move(format);
  object().SetActive(true);
  UpdateSeconds(seconds);
  HudBanner::Pop(&countdownText_->rect(), 1.25f);
}

void TalismanChannelCountdownUI::UpdateSeconds(int32_t seconds) {
  UiLabel& text = *countdownText_;
  text.text = FormatOrRaw(activeFormat_, std::max(seconds, 0));
  const bool isRed = ContainsIgnoreCase(text.text, "Kırmızı") || ContainsIgnoreCase(text.text, "Red");
  HudBanner::Plate(&text, isRed ? HudBanner::RedAccent : HudBanner::GoldAccent);
  // Each second gives a small pulse, unless a larger one still runs.
  if (text.object().localScale().x <= 1.001f) HudBanner::Pop(&text.rect(), 1.07f);
}
