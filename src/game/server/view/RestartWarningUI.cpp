#include "game/server/view/RestartWarningUI.h"

#include "common/localization/HudUi.h"
#include "common/localization/ServerTextTranslator.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/SleepsAtFirst.h"
#include "common/windows/UiKit.h"
#include "game/server/ServerRestartManager.h"
#include "ui/UiCanvas.h"

RestartWarningUI& RestartWarningUI::AddTo(UiRect& hud) {
  UiImage& panel = UiKit::Img("RestartWarning", hud, "win_bg", true);
  // Below the ship: whoever logs out because of it needs the panel above.
  panel.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {0, -204}, {480, 178});
  UiCanvas::PutAbove(panel.object(), ScreenOrder::RestartWarning);
  auto& warning = panel.object().Add<RestartWarningUI>();
  UiRect& bar = UiKit::Img("TitleBar", panel.rect(), "win_title").rect();
  bar.Put({0.5f, 1}, {0.5f, 1}, {0, -6}, {468, 34});
  UiLabel& title = UiKit::Txt("Title", bar, HudUi::L("Uyarı", "Warning"), 17, UiKit::Title, kCentred);
  title.style.bold = true;
  title.rect().Stretch();
  UiLabel& message =
      UiKit::Txt("Message", panel.rect(), "", 17, UiKit::Text, {TextSide::Center, TextHeight::Middle});
  message.style.wraps = true;
  message.style.minSize = 12;
  message.rect().Stretch(24, 62, 24, 44);
  warning.messageText_ = message;
  UiButton& ok = UiKit::Btn("OkButton", panel.rect(), HudUi::L("Tamam", "OK"), UiKit::Variant::Normal,
                            {warning, [&warning] { warning.Hide(); }});
  ok.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 16}, {160, 38});
  panel.object().SetActive(false);
  ServerRestartManager::WarningSeen().Subscribe(warning,
                                                [&warning](const std::string& text) { warning.Show(text); });
  return warning;
}

void RestartWarningUI::Show(std::string_view message) {
  messageText_->text = ServerTextTranslator::Translate(message);
  object().SetActive(true);
  SleepsAtFirst::Begin(object());
}
