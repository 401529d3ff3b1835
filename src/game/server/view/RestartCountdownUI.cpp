#include "game/server/view/RestartCountdownUI.h"

#include <algorithm>

#include "base/Format.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/HudElements.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ScreenOrder.h"
#include "game/server/ServerRestartManager.h"
#include "ui/UiCanvas.h"
#include "ui/UiImage.h"

RestartCountdownUI& RestartCountdownUI::AddTo(UiRect& hud) {
  UiImage& plate = HudUi::Img("RestartCountdown", hud, {}, {0, 0, 0, 0.72f});
  plate.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {0, 120}, {1100, 120});
  UiCanvas::PutAbove(plate.object(), ScreenOrder::RestartCountdown);
  UiLabel& text = HudUi::Txt("CountdownText", plate.rect(), "", 48, {1, 0.15f, 0.15f, 1},
                             {TextSide::Center, TextHeight::Middle});
  text.style.minSize = 24;
  text.style.evenDigits = true;
  text.rect().Stretch(24, 10, 24, 10);
  plate.object().Add<NoticesAbove>();
  auto& countdown = plate.object().Add<RestartCountdownUI>();
  countdown.countdownText_ = text;
  plate.object().SetActive(false);
  ServerRestartManager::CountdownSeen().Subscribe(countdown, [&countdown](std::optional<int32_t> seconds) {
    seconds ? countdown.Show(*seconds) : countdown.Hide();
  });
  return countdown;
}

void RestartCountdownUI::Show(int32_t seconds) {
  object().SetActive(true);
  const std::string format =
      LocalizationManager::L("RESTART_COUNTDOWN_FORMAT", "SUNUCU {0} SANİYE İÇİNDE YENİDEN BAŞLIYOR");
  countdownText_->text = FormatOrRaw(format, std::max(seconds, 0));
}
