#include "game/store/view/RedeemPanelUI.h"

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "common/windows/KeepWriting.h"
#include "common/windows/LogbookPanelUI.h"
#include "common/windows/MobileControls.h"
#include "common/windows/RestsUntilAnswered.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/store/PlayerRedeemOnline.h"

void RedeemPanelUI::OpenIn(Scene& scene) {
  auto* window = scene.First<RedeemPanelUI>();
  if (!window) window = &scene.Add("RedeemPanel").Add<RedeemPanelUI>();
  window->Open();
}

void RedeemPanelUI::OnFrame() {
  KitWindow::OnFrame();
  auto* captain = OfOwnShip<PlayerRedeemOnline>();
  if (captain == captain_.Get()) return;
  captain_ = captain;
  if (captain) {
    captain->answered.Subscribe(
        *this, [this](bool isGiven, const std::string& message) { ShowResult(isGiven, message); });
  }
}

void RedeemPanelUI::BuildContent(UiRect& body) {
  UiTextField& code = UiTextField::Add(body, "Code");
  UiKit::StyleInput(&code);
  Box(code.rect(), 0, 6, -164, 46);
  code.limit = 64;
  code.label->style.size = code.placeholder->style.size = 17;
  code.placeholder->text = HudUi::L("Kodu yaz…", "Type the code…");
  code_ = code;
  UiButton& redeem = UiKit::Btn("Redeem", body, HudUi::L("Kod Kullan", "Redeem Code"),
                                UiKit::Variant::Success, {*this, [this] { Redeem(); }}, 16);
  redeem.rect().Put({1, 1}, {1, 1}, {0, -6}, {156, 46});
  RestsUntilAnswered::On(redeem);
  code.onSubmit.Subscribe(*this, [&redeem](const std::string&) { RestsUntilAnswered::PressIfAwake(redeem); });
  KeepWriting(code, redeem);
  redeem_ = redeem;
  UiRect& well = Panel("Answer", body).rect();
  Box(well, 0, 64, 0, 0);
  UiLabel& result = Label("Result", well, "", 16, UiKit::Text, {TextSide::Left, TextHeight::Middle});
  result.style.wraps = true;
  result.style.minSize = 10;
  result.rect().Stretch(84, 8, 14, 8);
  result_ = result;
  UiImage& sign = UiKit::Img("Sign", well);
  sign.rect().Put({0, 0.5f}, {0, 0.5f}, {16, 0}, {56, 56});
  sign_ = sign;
}

void RedeemPanelUI::OnOpened() {
  code_->SetSilently("");
  result_->text = "";
  sign_->object().SetActive(false);
  if (!MobileControls::Enabled()) code_->Activate();
}

void RedeemPanelUI::Tick() {
  redeem_->isInteractable = Clock::Current().UnscaledTime() >= nextTry_;
}

void RedeemPanelUI::Redeem() {
  constexpr double kSecondsBetweenTries = 2;
  const std::string code(Trim(code_->text()));
  if (!captain_ || code.empty()) return;
  nextTry_ = Clock::Current().UnscaledTime() + kSecondsBetweenTries;
  redeem_->isInteractable = false;
  sent_ = code;
  captain_->ToServer<&PlayerRedeemOnline::CmdRedeemCode>(code);
}

void RedeemPanelUI::ShowResult(bool isGiven, const std::string& message) {
  if (!result_) return;
  if (isGiven) {
    const std::string gifts =
        ReplaceAll(message.substr(std::min(message.find('\n') + 1, message.size())), "\n", " ");
    LogbookPanelUI::Write(FormatOrRaw(
        LocalizationManager::L("VOUCHER_LOG_REDEEMED", "[Kod] {0} kullanıldı → {1}"), sent_, gifts));
  }
  result_->text = message;
  result_->color = isGiven ? Color::Hex(0x8FE07A) : Color::Hex(0xFF8A78);
  sign_->sprite = HudUi::Sprite(isGiven ? "Icons/icon_success" : "Icons/icon_failure");
  sign_->object().SetActive(true);
}
