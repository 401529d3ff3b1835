#include "game/hud/TopPanelUI.h"

#include <cmath>

#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/HudElements.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/Program.h"
#include "engine/Routine.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/hud/TopCurrencyUI.h"
#include "game/social/SocialNet.h"
#include "game/store/PlayerPremiumOnline.h"
#include "net/Network.h"
#include "ui/UiCanvas.h"

namespace {

constexpr float kPremiumLogoutSeconds = 10;

// Distances from the upper edge.
UiRect& At(UiRect& rect, float down, Vec2 size) {
  return rect.Put({0.5f, 1}, {0.5f, 0.5f}, {0, -down}, size);
}

// Over the parent's whole width.
void AlongTop(UiRect& rect, float down, float height) {
  rect.anchorMin = {0, 1};
  rect.anchorMax = {1, 1};
  rect.pivot = {0.5f, 1};
  rect.SetOffsets({0, -down - height}, {0, -down});
}

}  // namespace

TopPanelUI& TopPanelUI::AddTo(UiRect& hud) {
  UiImage& bar = HudUi::Img("TopPanel", hud, "top_bar", {}, false, true);
  AlongTop(bar.rect(), 0, 50);
  UiImage& rope = HudUi::Img("Rope", bar.rect(), "chain_tile", {});
  rope.mode = SpriteMode::Tiled;
  rope.borderDivisor = 32.0f / 7;
  AlongTop(rope.rect(), 44, 14);
  TopCurrencyUI::AddTo(bar.rect());
  TopBarDrawers::AddTo(bar.rect());
  auto& panel = bar.object().Add<TopPanelUI>();
  TopBarDrawers::Offer("LogoutButton", {panel, [&panel] { panel.StartLogoutCountdown(); }});
  panel.BuildLogoutPanel(hud);
  return panel;
}

void TopPanelUI::OnCreate() {
  PlayerAfkLogoutWatcher::IdleTooLong().Subscribe(*this, [this] { TryTriggerAutoLogout(); });
}

void TopPanelUI::BuildLogoutPanel(UiRect& hud) {
  UiRect& panel = UiKit::Img("LogoutCountdownPanel", hud, "win_bg", true).rect();
  panel.Put({0.5f, 1}, {0.5f, 1}, {0, -78}, {360, 176});
  UiCanvas::PutAbove(panel.object(), ScreenOrder::LogoutCountdown);
  panel.object().Add<NoticesBelow>();
  UiImage& bar = UiKit::Img("TitleBar", panel, "win_title");
  bar.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -6}, {348, 34});
  UiLabel& title = UiKit::Txt("Title", bar.rect(), "", 17, UiKit::Title, kCentred);
  title.style.bold = true;
  title.rect().Stretch();
  UiLabel& countdown = UiKit::Txt("CountdownText", panel, "", 44, UiKit::Title, kCentred);
  countdown.style.bold = countdown.style.evenDigits = true;
  At(countdown.rect(), 68, {200, 50});
  UiLabel& message = UiKit::Txt("MessageText", panel, "", 16, UiKit::Text, kCentred);
  message.style.wraps = true;
  At(message.rect(), 88, {330, 70});
  UiLabel& hint = UiKit::Txt("Hint", panel, "", 12.5f, UiKit::Sub, kCentred);
  At(hint.rect(), 106, {330, 20});
  UiButton& cancel = UiKit::Btn(
      "CancelLogoutButton", panel, HudUi::L("Çıkışı İptal Et", "Cancel Logout"), UiKit::Variant::Danger,
      {*this, [this] { CancelLogoutWithMessage(L("LOGOUT_CANCELLED_GENERIC", "Çıkış iptal edildi.")); }});
  cancel.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 12}, {200, 36});
  panel.object().SetActive(false);

  logoutCountdownPanel_ = panel;
  logoutTitleText_ = title;
  countdownText_ = countdown;
  messageText_ = message;
  logoutHintText_ = hint;
  cancelLogoutButton_ = cancel;
}

// ---- Whether the captain may leave

void TopPanelUI::FindLocalPlayerRefs() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  if (!ship) return;
  localMovement_ = ship->object().Get<ShipMovement>();
  localCombat_ = ship->object().Get<PlayerCombatOnline>();
  localStats_ = ship->object().Get<PlayerStatsOnline>();
}

std::string TopPanelUI::WhyNoLogout() const {
  if (localCombat_ && localCombat_->autoAttacking)
    return L("LOGOUT_BLOCKED_DURING_ATTACK", "Saldırı esnasında çıkış yapamazsın.");
  if (localStats_ && localStats_->IsUnderAttack())
    return L("LOGOUT_BLOCKED_UNDER_ATTACK", "Saldırı altındayken çıkış yapamazsın.");
  return {};
}

void TopPanelUI::StartLogoutCountdown() {
  FindLocalPlayerRefs();
  if (std::string reason = WhyNoLogout(); !reason.empty()) return CancelLogoutWithMessage(reason);
  if (!logoutRoutine_.IsRunning()) BeginLogoutCountdown();
}

bool TopPanelUI::TryTriggerAutoLogout() {
  if (logoutRoutine_.IsRunning()) return true;
  FindLocalPlayerRefs();
  if (!WhyNoLogout().empty()) return false;
  BeginLogoutCountdown();
  return true;
}

// ---- The countdown

void TopPanelUI::BeginLogoutCountdown() {
  warningRoutine_.Stop();  // its end would hide the countdown
  if (localMovement_) {
    if (localMovement_->IsMoving()) localMovement_->ToServer<&ShipMovement::CmdStopNow>();
    logoutStartPosition_ = localMovement_->basePos;
  }
  logoutHintText_->text =
      HudUi::L("Hareket ya da savaş çıkışı iptal eder.", "Moving or fighting cancels the logout.");
  ShowPanel(HudUi::L("Limana Dönülüyor", "Returning to Port"), {}, true);
  logoutRoutine_ = CountDown();
}

// In the server's time, which goes on while this program is held up. The server refuses an end that comes
// late, and does not hear one on a dead line: once that is lost, the login screen says so.
Routine TopPanelUI::CountDown() {
  constexpr double kLate = PlayerOfflineKeeper::MaxLogoutSeconds - 1;
  const auto* premium = localMovement_ ? localMovement_->object().Get<PlayerPremiumOnline>() : nullptr;
  const float seconds = premium && premium->IsPremium() ? kPremiumLogoutSeconds : logoutSeconds;
  const bool wasDueling = SocialNet::Now().Duel.active;
  double began = BeginAtServer();
  for (double left = seconds; left > 0 || !Network::Current().IsAnswered();
       left = seconds - (Clock::Current().NetworkTime() - began)) {
    countdownText_->text = std::to_string(static_cast<int>(std::ceil(std::max(left, 0.0))));
    co_await NextFrame{};
    if (const std::string reason = WhyCancelled(wasDueling); !reason.empty()) {
      warningRoutine_ = ShowWarning(reason);
      co_return;
    }
    if (Clock::Current().NetworkTime() - began <= kLate) continue;
    // The captain may have walked away meanwhile.
    began = BeginAtServer();
    logoutHintText_->text = HudUi::L("Oyun durmuştu: geri sayım yeniden başladı.",
                                     "The game stood still: the count starts again.");
  }
  countdownText_->text = '0';
  // Nothing cancels it any more.
  logoutHintText_->object().SetActive(false);
  cancelLogoutButton_->object().SetActive(false);
  co_await LeaveTheGame();  // another press begins no new count, which the server would believe
}

double TopPanelUI::BeginAtServer() const {
  if (auto* keeper = localMovement_ ? localMovement_->object().Get<PlayerOfflineKeeper>() : nullptr)
    keeper->ToServer<&PlayerOfflineKeeper::CmdBeginLogout>();
  return Clock::Current().NetworkTime();
}

std::string TopPanelUI::WhyCancelled(bool wasDueling) const {
  // Whoever has accepted a challenge meanwhile would lose the duel, and his stake.
  if (SocialNet::Now().Duel.active && !wasDueling)
    return L("LOGOUT_CANCELLED_GENERIC", "Çıkış iptal edildi.");
  if (localMovement_ &&
      (localMovement_->IsMoving() || Distance(localMovement_->basePos, logoutStartPosition_) > 0.05f)) {
    return L("LOGOUT_CANCELLED_MOVED", "Hareket ettiğin için çıkış iptal edildi.");
  }
  if (localCombat_ && localCombat_->autoAttacking) {
    return L("LOGOUT_CANCELLED_ATTACKED", "Saldırı başlattığın için çıkış iptal edildi.");
  }
  if (localStats_ && localStats_->IsUnderAttack()) {
    return L("LOGOUT_CANCELLED_UNDER_ATTACK", "Saldırı altında olduğun için çıkış iptal edildi.");
  }
  return {};
}

Routine TopPanelUI::LeaveTheGame() {
  if (localStats_ && localStats_->isDead)
    localStats_->ToServer<&PlayerStatsOnline::CmdRequestRespawnAtHarbor>();
  // Until his ship has gone: a server that has heard late of the countdown refuses at first, and an order
  // that is still on its way is lost when this program ends.
  constexpr double kPatience = 5;
  const double end = Clock::Current().RealTime() + kPatience;
  do {
    auto* keeper = localMovement_ ? localMovement_->object().Get<PlayerOfflineKeeper>() : nullptr;
    if (keeper) keeper->ToServer<&PlayerOfflineKeeper::CmdRequestImmediateDestroy>();
    co_await GameSeconds{1};
  } while (localMovement_ && Clock::Current().RealTime() < end);
  Program::Current().Quit();  // first, or the lost connection would open the login screen
  Network::Current().Stop();
}

void TopPanelUI::CancelLogoutWithMessage(std::string_view message) {
  logoutRoutine_.Stop();
  warningRoutine_.Stop();
  warningRoutine_ = ShowWarning(std::string(message));
}

Routine TopPanelUI::ShowWarning(std::string message) {
  ShowPanel(HudUi::L("Çıkış", "Logout"), std::move(message), false);
  co_await GameSeconds{warningSeconds};
  logoutCountdownPanel_->object().SetActive(false);
}

void TopPanelUI::ShowPanel(std::string title, std::string message, bool isCountingDown) {
  logoutTitleText_->text = std::move(title);
  messageText_->text = std::move(message);
  countdownText_->text.clear();
  logoutHintText_->object().SetActive(isCountingDown);
  cancelLogoutButton_->object().SetActive(isCountingDown);
  logoutCountdownPanel_->object().SetActive(true);
}
