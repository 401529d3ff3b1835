#include "game/social/view/CompanyHud.h"

#include <cmath>

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/localization/LabelTexts.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/MobileControls.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/SleepsAtFirst.h"
#include "common/windows/UIAudioManager.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/hud/ActiveBuffUI.h"
#include "game/social/SocialNet.h"
#include "ui/UiCanvas.h"
#include "ui/UiLayout.h"

namespace {

// Fingers have more room below the menus.
constexpr float kWidth = 560, kDown = 58, kDownForFingers = 88, kBoxGap = 4, kDuelBar = 54;

UiRect& AddBox(UiRect& column, const char* name, float height) {
  UiImage& box = UiKit::Img(name, column, "win_bg", true);
  box.object().Add<UiLayoutItem>().preferred.y = height;
  box.object().SetActive(false);
  return box.rect();
}

std::string TermsOf(const DuelInviteMsg& challenge) {
  if (!challenge.lossy) return HudUi::L("Kayıpsız · kimse batmaz", "Lossless · nobody sinks");
  if (challenge.stake < 1) return HudUi::L("Kayıplı · bahissiz", "Lossy · no stake");
  return Format(HudUi::L("Kayıplı · ortaya {0} altın", "Lossy · {0} gold stake"), Grouped(challenge.stake));
}

void AnswerChallenge(bool isAccepted) {
  isAccepted ? SocialNet::AcceptDuel() : SocialNet::SendDuel(DuelOp::Decline);
  SocialNet::Now().DuelInviteUntil = 0;
}

void AnswerGroup(GroupOp answer) {
  SocialNet::AnswerInvite(answer);
  SocialNet::Now().PendingInviteUntil = 0;
}

}  // namespace

CompanyHud& CompanyHud::AddTo(UiRect& hud) {
  UiRect& column = UiRect::Add(hud, "Company").Put({0.5f, 1}, {0.5f, 1}, {0, -kDown}, {kWidth, 0});
  UiCanvas::PutAbove(column.object(), ScreenOrder::Company);
  UiGroup& group = column.object().Add<UiGroup>();
  group.spacing = kBoxGap;
  group.stretchesHeight = false;
  column.object().Add<UiFitContent>().height = true;
  column.object().Add<NoticesBelow>();
  auto& company = column.object().Add<CompanyHud>();
  company.BuildDuel();
  company.BuildInvitations();
  return company;
}

void CompanyHud::BuildInvitations() {
  const auto accept = [](std::function<void()> act) {
    return Answer{"Accept", HudUi::L("Kabul Et", "Accept"), UiKit::Variant::Success, std::move(act)};
  };
  const auto decline = [](std::function<void()> act) {
    return Answer{"Decline", HudUi::L("Reddet", "Decline"), UiKit::Variant::Danger, std::move(act)};
  };
  const std::string duel = HudUi::L("Düello Daveti", "Duel Challenge");
  challenge_ = BuildQuestion("DuelInvite", duel, accept([this] {
                               SocialNet::Now().DuelInvite.lossy ? AskForStake() : AnswerChallenge(true);
                             }),
                             decline([] { AnswerChallenge(false); }));
  stake_ = BuildQuestion("StakeQuestion", duel, Cancel([this] { stakeAskedFor_ = 0; }), accept([this] {
                           stakeAskedFor_ = 0;
                           AnswerChallenge(true);
                         }));
  group_ = BuildQuestion("GroupInvite", "", accept([] { AnswerGroup(GroupOp::Accept); }),
                         decline([] { AnswerGroup(GroupOp::Decline); }));
  LocalizedText::Track(*group_.title, "GROUP_INVITE_TITLE", "Grup Daveti");
}

void CompanyHud::BuildDuel() {
  UiRect& box = AddBox(*Sibling<UiRect>(), "DuelBar", kDuelBar);
  UiLabel& opponent = UiKit::Txt("Opponent", box, "", 16, UiKit::Title);
  opponent.style.minSize = 11;
  opponent.style.evenDigits = true;
  opponent.rect().Stretch(18, 0, 150, 0);
  opponent_ = opponent;
  UiKit::Btn("Surrender", box, HudUi::L("Pes Et", "Surrender"), UiKit::Variant::Danger,
             {*this, [this] { Surrender(); }})
      .rect()
      .Put({1, 0.5f}, {1, 0.5f}, {-12, 0}, {124, 38});
  duel_ = box;
  surrender_ = BuildQuestion("SurrenderQuestion", HudUi::L("Pes Et", "Surrender"),
                             Cancel([this] { surrenderUntil_ = 0; }),
                             {"Surrender", HudUi::L("Pes Et", "Surrender"), UiKit::Variant::Danger, [this] {
                                SocialNet::SendDuel(DuelOp::Surrender);
                                surrenderUntil_ = 0;
                              }});
}

// The upper answer to a second question: it lies below the button that asks, where another tap may slip to.
CompanyHud::Answer CompanyHud::Cancel(std::function<void()> act) {
  return {"Cancel", HudUi::L("Vazgeç", "Cancel"), UiKit::Variant::Normal, std::move(act)};
}

// It stands where one also steers by taps.
void CompanyHud::Surrender() {
  constexpr double kTimeToAnswer = 10;
  if (!SocialNet::Now().Duel.lossy) return SocialNet::SendDuel(DuelOp::Surrender);
  surrenderUntil_ = Clock::Current().UnscaledTime() + kTimeToAnswer;
}

// Nobody puts gold or his ship at stake with a single tap, perhaps one that should have steered.
void CompanyHud::AskForStake() {
  stakeAskedFor_ = SocialNet::Now().DuelInviteUntil;
}

CompanyHud::Question CompanyHud::BuildQuestion(const char* name, const std::string& title,
                                               const Answer& upper, const Answer& lower) {
  UiRect& box = AddBox(*Sibling<UiRect>(), name, 100);
  UiLabel& heading = UiKit::Txt("Title", box, title, 15, UiKit::Title);
  heading.style.bold = true;
  heading.rect().Put({0, 1}, {0, 1}, {18, -10}, {300, 20});
  UiLabel& seconds = UiKit::Txt("Seconds", box, "", 13, UiKit::Sub, {TextSide::Right, TextHeight::Middle});
  seconds.style.evenDigits = true;
  seconds.rect().Put({1, 1}, {1, 1}, {-160, -10}, {70, 20});
  UiLabel& text = UiKit::Txt("Text", box, "", 16, UiKit::Text);
  text.style.wraps = true;
  text.style.minSize = 11;
  text.rect().Stretch(18, 12, 160, 34);
  const auto button = [&](const Answer& answer, bool isUpper) {
    UiButton& made = UiKit::Btn(answer.name, box, answer.words, answer.variant, {*this, answer.act});
    made.rect().Put({1, 0.5f}, {1, 0.5f}, {-12, isUpper ? 20.0f : -20.0f}, {134, 36});
    made.target->pointerMargins = {-14, isUpper ? -2.0f : -12, -12, isUpper ? -12.0f : -2};  // for fingers
  };
  button(upper, true);
  button(lower, false);
  return {box, heading, text, seconds};
}

void CompanyHud::OnFrame() {
  const SocialNet::State& now = SocialNet::Now();
  MakeRoomForBoosts();
  ShowDuel();
  if (!now.Duel.active) surrenderUntil_ = 0;
  Ask(surrender_, surrenderUntil_, [] {
    return HudUi::L("Pes edersen gemin batar ve düelloyu kaybedersin.",
                    "If you surrender, your ship sinks and you lose the duel.");
  });
  const double challengedUntil = now.Duel.active ? 0 : now.DuelInviteUntil;
  const bool asksForStake = stakeAskedFor_ == now.DuelInviteUntil;
  Ask(stake_, asksForStake ? challengedUntil : 0, [&] {
    if (now.DuelInvite.stake < 1)
      return HudUi::L("Kabul edersen gemin batabilir.", "If you accept, your ship can be sunk.");
    return Format(HudUi::L("Kabul edersen ortaya {0} altın koyarsın. Kazanan hepsini alır.",
                           "If you accept, you put up {0} gold. The winner takes it all."),
                  Grouped(now.DuelInvite.stake));
  });
  Ask(challenge_, challengedUntil, [&] {
    return Format("{0}\n<color=#FFD873>{1}</color>",
                  Format(HudUi::L("{0} seni düelloya davet ediyor.", "{0} challenges you to a duel."),
                         WithoutTags(now.DuelInvite.fromName)),
                  TermsOf(now.DuelInvite));
  });
  Ask(group_, now.PendingInviteUntil, [&] {
    return FormatOrRaw(L("GROUP_INVITE_TEXT", "{0} seni grubuna davet ediyor."),
                       WithoutTags(now.PendingInviteName));
  });
  LetMovedSleep();
}

// Who declines one twice, or aims at what makes room for another, has not read what is there now.
void CompanyHud::LetMovedSleep() {
  constexpr float kHidden = 0, kNear = 1;
  float place = Sibling<UiRect>()->anchoredPosition.y;
  places_.resize(object().children().size(), kHidden);
  for (size_t i = 0; i < places_.size(); ++i) {
    Object& box = *object().children()[i];
    const float before = std::exchange(places_[i], box.IsActiveSelf() ? place : kHidden);
    if (!box.IsActiveSelf()) continue;
    if (before != kHidden && std::abs(place - before) > kNear) SleepsAtFirst::Begin(box);
    place -= box.Get<UiLayoutItem>()->preferred.y + kBoxGap;
  }
}

// Their seconds matter most in a duel. What is seen already comes no higher again before it goes.
void CompanyHud::MakeRoomForBoosts() {
  constexpr float kBelow = 8;
  UiRect& column = *Sibling<UiRect>();
  const UiRect& hud = *column.Parent();
  float down = MobileControls::Enabled() ? kDownForFingers : kDown;
  if (const auto* boosts = scene().First<ActiveBuffUI>()) {
    const Rect area = boosts->Sibling<UiRect>()->ScreenArea();
    const Vec2 low = hud.FromScreen(area.min), high = hud.FromScreen(area.max);
    const float middle = hud.Area().Center().x, top = hud.Area().max.y;
    const bool isBeside = high.x < middle - kWidth / 2 || low.x > middle + kWidth / 2;
    if (!isBeside && top - high.y < down + kDuelBar) down = std::max(down, top - low.y + kBelow);
  }
  if (column.Size().y > 0) down = std::max(down, -column.anchoredPosition.y);
  column.anchoredPosition.y = -down;
}

void CompanyHud::Ask(Question& question, double until, const std::function<std::string()>& words) const {
  constexpr double kLeaves = 0.4;
  const double now = Clock::Current().UnscaledTime(), left = until - now;
  if (left <= 0 && std::exchange(question.until, 0) != 0) {
    // A double press ends on it, not on the window behind it.
    question.leavesAt = now + kLeaves;
    SleepsAtFirst::Begin(question.box->object());
  }
  question.box->object().SetActive(left > 0 || now < question.leavesAt);
  if (left <= 0) return;
  question.secondsLeft->text = Format(HudUi::L("{0} sn", "{0} s"), static_cast<int>(std::ceil(left)));
  question.text->text = words();
  if (std::exchange(question.until, until) == until) return;
  UIAudioManager::PlayOpen();
  const bool isAsked = &question == &stake_ || &question == &surrender_;  // by his own press
  if (!isAsked) SleepsAtFirst::Begin(question.box->object());
}

void CompanyHud::ShowDuel() const {
  const DuelStateMsg& duel = SocialNet::Now().Duel;
  const bool begins = duel.active && !duel_->object().IsActiveSelf();
  duel_->object().SetActive(duel.active);
  if (!duel.active) return;
  if (begins) SleepsAtFirst::Begin(duel_->object());
  const auto left = static_cast<int>(std::ceil(SocialNet::DuelSecondsLeft()));
  opponent_->text = Format("{0}  <color=#99ADCC>{1} · {2}:{3:D2}</color>",
                           Format(HudUi::L("Düello: {0}", "Duel: {0}"), WithoutTags(duel.opponentName)),
                           duel.lossy ? HudUi::L("Kayıplı", "Lossy") : HudUi::L("Kayıpsız", "Lossless"),
                           left / 60, left % 60);
}
