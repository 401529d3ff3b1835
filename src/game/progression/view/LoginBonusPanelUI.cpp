#include "game/progression/view/LoginBonusPanelUI.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/GameCalendar.h"
#include "common/content/Catalogue.h"
#include "common/content/LoginBonusDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "common/windows/MobileControls.h"
#include "common/windows/RestsUntilAnswered.h"
#include "common/windows/TooltipUI.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/hud/QuietMoment.h"
#include "game/hud/SlotIcon.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "game/progression/RewardUtil.h"
#include "game/progression/view/RewardCard.h"

namespace {

constexpr int kColumns = 7;
constexpr float kCell = 80, kStep = 88;
constexpr Color kRest = {1, 1, 1, 1}, kLater = {0.62f, 0.68f, 0.78f, 1}, kReady = {0.4f, 0.94f, 0.45f, 1},
                kToday = {1, 0.65f, 0.2f, 1};
constexpr TextAlign kCenter = {TextSide::Center, TextHeight::Middle};

const LoginBonusDefinition& Definition() {
  return ContentOf<LoginBonusDefinition>();
}

// Of the month that the logins count in; before the first of them, of this one.
CalendarTime MonthOf(const PlayerLoginBonusOnline& logins) {
  const auto counted = ParseTime(logins.monthKey.Get(), "yyyy-MM");
  return ToCalendar(counted ? *counted : GameCalendar::Today());
}

int DaysIn(const CalendarTime& month) {
  using namespace std::chrono;
  const auto last =
      year(month.year) / std::chrono::month(static_cast<unsigned>(month.month)) / std::chrono::last;
  return static_cast<int>(static_cast<unsigned>(last.day()));
}

}  // namespace

LoginBonusPanelUI& LoginBonusPanelUI::AddTo(Scene& scene) {
  auto& window = scene.Add("LoginBonusPanelUI").Add<LoginBonusPanelUI>();
  if (Definition().enabled)
    TopBarDrawers::Offer("LoginBonusButton", {window, [&window] { window.Toggle(); }}, [] {
      const auto* logins = OfOwnShip<PlayerLoginBonusOnline>();
      return logins && logins->ClaimableStages() > 0;
    });
  PlayerLoginBonusOnline::CalendarOffered().Subscribe(window, [&window] { window.isOffered_ = true; });
  return window;
}

// ---- Built once

void LoginBonusPanelUI::BuildContent(UiRect& body) {
  UiRect& calendar = Panel("Calendar", body).rect();
  Box(calendar, 0, 0, 640, 0);
  UiLabel& month = Label("Month", calendar, "", 19, UiKit::Title, kCenter);
  month.style.font = Fonts::Load(Fonts::kTitles);
  Box(month.rect(), 16, 12, -16, 28);
  month_ = month;
  Box(Label("Subtitle", calendar,
            LocalizationManager::L("LOGIN_BONUS_SUBTITLE",
                                   "Her gün giriş yaparak, cazip bir ganimete sahip olabilirsin!"),
            14, UiKit::Sub, kCenter)
          .rect(),
      16, 42, -16, 22);
  UiRect& days = Box(UiRect::Add(calendar, "Days"), 16, 76, 608, 432);
  todayGlow_ = HudUi::Img("TodayGlow", days, "Combat/soft_circle", {});
  for (int place = 0; place < kCells; ++place) cells_[static_cast<size_t>(place)] = BuildCell(days, place);
  Box(Label("Hint", calendar,
            MobileControls::Enabled()
                ? HudUi::L("Ödülü görmek için bir günü basılı tut.", "Hold a day to see its reward.")
                : LocalizationManager::L("LOGIN_BONUS_HOVER_HINT", "Ödülü görmek için bir günün üstüne gel."),
            14, UiKit::Sub, kCenter)
          .rect(),
      16, 524, -16, 24);
  BuildStage(Box(Panel("Stage", body).rect(), 648, 0, 0, 0));
}

LoginBonusPanelUI::DayCell LoginBonusPanelUI::BuildCell(UiRect& calendar, int place) {
  UiImage& frame = Panel("Day" + std::to_string(place + 1), calendar, "card");
  Box(frame.rect(), static_cast<float>(place % kColumns) * kStep,
      static_cast<float>(place / kColumns) * kStep, kCell, kCell);
  frame.isPointerTarget = true;
  frame.object().Add<ItemTooltipTrigger>();
  UiImage& icon = UiKit::Img("Icon", frame.rect());
  icon.keepsAspect = true;
  icon.rect().Stretch(15, 22, 11, 13);
  UiLabel& amount = Label("Amount", frame.rect(), "", 13, UiKit::Text, kCenter);
  amount.style.bold = true;
  amount.style.minSize = 9;
  Box(amount.rect(), 4, 59, -4, 18);
  UiLabel& number = Label("Number", frame.rect(), std::to_string(place + 1), 12, UiKit::Sub);
  Box(number.rect(), 7, 4, 30, 16);
  UiImage& check = UiKit::Img("Check", frame.rect(), "toggle_check");
  check.rect().Put({1, 1}, {1, 1}, {-3, -3}, {22, 22});
  return {frame, icon, check, amount, number};
}

void LoginBonusPanelUI::BuildStage(UiRect& panel) {
  const auto text = [&](std::string name, float size, Color color, float y, float height) -> UiLabel& {
    UiLabel& label = Label(std::move(name), panel, "", size, color, kCenter);
    label.style.wraps = true;
    Box(label.rect(), 14, y, -14, height);
    return label;
  };
  UiLabel& heading = text("Heading", 19, UiKit::Title, 12, 28);
  heading.text = LocalizationManager::L("LOGIN_BONUS_STAGES", "Giriş Aşamaları");
  heading.style.font = Fonts::Load(Fonts::kTitles);
  nextGift_ = text("NextGift", 17, UiKit::Text, 52, 48);
  UiImage& trough = Panel("Bar", panel, "well");
  Box(trough.rect(), 20, 110, -20, 22);
  UiImage& fill = HudUi::Img("Fill", trough.rect(), "bar_fill_v2", {}, true);
  fill.borderDivisor = 2.3f;
  fill.rect().Stretch(3, 3, 3, 3);
  fill_ = fill;
  UiLabel &from = Label("From", panel, "", 12, UiKit::Sub),
          &to = Label("To", panel, "", 12, UiKit::Sub, {TextSide::Right, TextHeight::Middle});
  Box(from.rect(), 22, 134, 60, 18);
  to.rect().Put({1, 1}, {1, 1}, {-22, -134}, {60, 18});
  from_ = from;
  to_ = to;
  UiImage& glow = HudUi::Img("Glow", panel, "Combat/soft_circle", kReady.WithAlpha(0));
  Box(glow.rect(), 20, 140, -20, 190);
  glow_ = glow;
  UiImage& chest = UiKit::Img("Chest", panel);
  chest.sprite = Sprites::Load("Icons/chest_03");
  chest.keepsAspect = true;
  Box(chest.rect(), 60, 156, -60, 136);
  chest_ = Box(UiRect::Add(panel, "Content"), 14, 296, -14, 160);
  total_ = text("Total", 13, UiKit::Sub, 466, 20);
  UiButton& claim = UiKit::Btn("Claim", panel, LocalizationManager::L("LOGIN_BONUS_CLAIM", "Talep Et"),
                               UiKit::Variant::Success,
                               {*this,
                                [] {
                                  if (auto* logins = OfOwnShip<PlayerLoginBonusOnline>())
                                    logins->ToServer<&PlayerLoginBonusOnline::CmdClaimStage>();
                                }},
                               17);
  claim.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 18}, {240, 48});
  claim_ = RestsUntilAnswered::On(claim);
}

// ---- As things stand

void LoginBonusPanelUI::OnFrame() {
  constexpr double kRests = 4;  // whoever fires at a ship that comes to sea has done so by then
  KitWindow::OnFrame();
  if (isOffered_ && QuietMoment::HasLasted(kRests)) QuietMoment::Open(*this);
}

void LoginBonusPanelUI::OnOpened() {
  isOffered_ = false;
  shown_.clear();
}

void LoginBonusPanelUI::Tick() {
  const auto* logins = OfOwnShip<PlayerLoginBonusOnline>();
  if (!logins) return;
  const auto time = static_cast<float>(std::fmod(Clock::Current().RealTime(), 1000));
  const float pulse = (std::sin(time * 3.2f) + 1) / 2;
  glow_->color.a = logins->ClaimableStages() > 0 ? 0.2f + 0.3f * pulse : 0;
  todayGlow_->color = kToday.WithAlpha(0.25f + 0.35f * pulse);
  const std::string state =
      Format("{0} {1} {2} {3} {4}", static_cast<int>(HudUi::Lang()), logins->monthKey.Get(),
             logins->monthLogins.Get(), logins->totalLogins.Get(), logins->stagesClaimed.Get());
  if (state == shown_) return;
  shown_ = state;
  ShowCalendar(*logins);
  ShowStage(*logins);
}

void LoginBonusPanelUI::ShowCalendar(const PlayerLoginBonusOnline& logins) {
  const CalendarTime month = MonthOf(logins);
  month_->text = FormatOrRaw(LocalizationManager::L("LOGIN_BONUS_MONTH_HEADER", "{0} Girişleri"),
                             LocalizationManager::L("LOGIN_BONUS_MONTH_" + std::to_string(month.month), ""));
  todayGlow_->object().SetActive(false);
  for (int place = 0; place < kCells; ++place) {
    DayCell& cell = cells_[static_cast<size_t>(place)];
    cell.frame->object().SetActive(place < DaysIn(month));
    ShowCell(cell, place, logins.monthLogins);
  }
}

void LoginBonusPanelUI::ShowCell(DayCell& cell, int place, int logins) {
  const RewardBundle* gift = Definition().Day(place);
  if (!gift || gift->rewards.empty()) return;
  const QuestReward& first = gift->rewards.front();
  const bool isTaken = place < logins, isToday = place == logins - 1;
  UiKit::Set(cell.frame.Get(), isToday ? "tab_on" : "card");
  if (isToday) {  // shines on those around it
    constexpr float kShine = 44;
    Box(todayGlow_->rect(), static_cast<float>(place % kColumns) * kStep - kShine,
        static_cast<float>(place / kColumns) * kStep - kShine, kCell + 2 * kShine, kCell + 2 * kShine);
    todayGlow_->object().SetActive(true);
    todayGlow_->object().MoveToEnd();
    cell.frame->object().MoveToEnd();
  }
  cell.frame->color = isTaken || place == logins ? kRest : kLater;
  cell.icon->sprite = RewardUtil::Icon(first);
  cell.icon->color.a = isTaken && !isToday ? 0.45f : 1;
  cell.check->object().SetActive(isTaken);
  cell.amount->text = SlotIcon::Compact(first.amount);
  cell.amount->color = isTaken ? UiKit::Sub : isToday || place == logins ? UiKit::Title : UiKit::Text;
  const std::string state = isTaken ? LocalizationManager::L("LOGIN_BONUS_STATE_GOT", "alındı")
                            : place == logins
                                ? LocalizationManager::L("LOGIN_BONUS_STATE_NEXT", "sıradaki giriş")
                                : LocalizationManager::L("LOGIN_BONUS_STATE_LATER", "ileride");
  cell.frame->object().Get<ItemTooltipTrigger>()->SetContent(
      "",
      FormatOrRaw(LocalizationManager::L("LOGIN_BONUS_HOVER", "{0}. gün: {1}  <color=#8FA3BF>— {2}</color>"),
                  place + 1, RewardUtil::Labels(gift->rewards), state));
}

void LoginBonusPanelUI::ShowStage(const PlayerLoginBonusOnline& logins) {
  const int32_t size = PlayerLoginBonusOnline::StageSize(), ready = logins.ClaimableStages(),
                claimed = logins.stagesClaimed, total = logins.totalLogins;
  const int32_t from = size * (ready > 0 ? claimed + ready - 1 : claimed), to = from + size;
  nextGift_->text =
      ready > 0
          ? FormatOrRaw(LocalizationManager::L("LOGIN_BONUS_STAGE_READY", "Sandık hazır!\n{0} adet"), ready)
          : FormatOrRaw(LocalizationManager::L("LOGIN_BONUS_NEXT_GIFT", "Sonraki hediyeye\n{0} giriş kaldı"),
                        std::max(0, to - total));
  from_->text = std::to_string(from);
  to_->text = std::to_string(to);
  const float share = ready > 0 ? 1 : Clamp01(static_cast<float>(total - from) / static_cast<float>(size));
  fill_->rect().anchorMax.x = share;
  fill_->object().SetActive(share > 0.01f);
  fill_->color = ready > 0 ? kReady : Color{1, 0.6f, 0.12f, 1};
  total_->text = FormatOrRaw(LocalizationManager::L("LOGIN_BONUS_TOTAL", "Toplam giriş: {0}"), total);
  claim_->isInteractable = ready > 0;
  Clear(*chest_);
  const RewardBundle* chest = Definition().Stage(claimed);
  const int count = chest ? std::min(static_cast<int>(chest->rewards.size()), 6) : 0;
  for (int i = 0; i < count; ++i) {  // in one row of three, or in two
    const int row = i / 3, inRow = std::min(count - row * 3, 3);
    const float x = static_cast<float>(i % 3) - static_cast<float>(inRow - 1) / 2;
    const float y = count > 3 ? 0.5f - static_cast<float>(row) : 0;
    RewardCard::AddTo(*chest_, chest->rewards[static_cast<size_t>(i)])
        .Put({0.5f, 0.5f}, {0.5f, 0.5f}, {x * 92, y * 82}, {84, count > 3 ? 76.0f : 88.0f});
  }
}
