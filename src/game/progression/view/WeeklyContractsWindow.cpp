#include "game/progression/view/WeeklyContractsWindow.h"

#include <algorithm>

#include "base/Format.h"
#include "common/content/Catalogue.h"
#include "common/content/QuestGoalDisplay.h"
#include "common/content/WeeklyContractDefinition.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "common/windows/RestsUntilAnswered.h"
#include "engine/Scene.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerWeeklyContractsOnline.h"
#include "game/progression/RewardUtil.h"

WeeklyContractsWindow& WeeklyContractsWindow::AddTo(Scene& scene) {
  auto& window = scene.Add("WeeklyContractsWindow").Add<WeeklyContractsWindow>();
  TopBarDrawers::Offer("WeeklyContractsButton", {window, [&window] { window.Toggle(); }}, [] {
    const auto* own = OfOwnShip<PlayerWeeklyContractsOnline>();
    return own && std::ranges::any_of(ContentOf<Catalogue<WeeklyContract>>(),
                                      [own](const WeeklyContract& each) { return own->IsClaimable(each); });
  });
  return window;
}

void WeeklyContractsWindow::BuildContent(UiRect& body) {
  UiLabel& period = Label("Period", body, "", 17, UiKit::Title);
  Box(period.rect(), 12, 2, -12, 28);
  period_ = period;
  Note(body,
       HudUi::L("Haftalıklar pazartesi, Aylık Sezon kontratları ayın ilk oyun gününde yenilenir. "
                "Alınmamış ödüller sonraki döneme taşınmaz.",
                "Weekly contracts reset on Monday, Monthly Season contracts on the first game day "
                "of the month. Unclaimed rewards do not carry over."),
       32, 40);
  UiImage& well = Panel("Well", body);
  Box(well.rect(), 0, 80, 0, 0);
  UiScroll& scroll = UiKit::Scroll("Contracts", well.rect());
  scroll.rect().Stretch(6, 6, 6, 6);
  Vertical(*scroll.content, 6);
  cards_.clear();
  for (const WeeklyContract& contract : ContentOf<Catalogue<WeeklyContract>>())
    cards_.push_back(BuildCard(*scroll.content, contract));
}

WeeklyContractsWindow::Card WeeklyContractsWindow::BuildCard(UiRect& list, const WeeklyContract& contract) {
  UiRect& card = Row(list, 92);
  const std::string title = HudUi::L(contract.title, contract.titleEnglish);
  UiLabel& name =
      Label("Title", card,
            (contract.monthly ? HudUi::L("[Aylık Sezon] ", "[Monthly Season] ") : std::string()) + title, 16,
            UiKit::Title);
  name.style.minSize = 11;
  Box(name.rect(), 14, 8, -330, 24);
  ProgressBar& bar = ProgressBar::AddTo(card);
  Box(bar.rect(), 14, 40, -330, 12);
  UiLabel& progress = Label("Progress", card, "", 13, UiKit::Text);
  progress.style.minSize = 9;
  Box(progress.rect(), 14, 60, -330, 20);

  const auto pay = [&](const char* icon, int64_t amount, float y) {
    if (amount < 1) return;
    UiImage& picture = UiKit::Img("Icon", card);
    picture.sprite = Sprites::Load(icon);
    picture.keepsAspect = true;
    picture.rect().Put({1, 1}, {1, 1}, {-288, -y}, {26, 26});
    UiLabel& text = Label("Amount", card, Grouped(amount), 15, HudUi::Gold);
    text.rect().Put({1, 1}, {1, 1}, {-164, -y}, {116, 26});
  };
  pay("Icons/gold", contract.gold, 16);
  pay("Icons/pearl", contract.pearl, 48);

  UiLabel& state = Label("State", card, "", 14, UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  state.style.minSize = 9;
  state.rect().Put({1, 0.5f}, {1, 0.5f}, {-14, 0}, {140, 24});
  UiButton& claim = UiKit::Btn("Claim", card, HudUi::L("Ödülü Al", "Claim"), UiKit::Variant::Success,
                               {*this, [&contract] {
                                  if (auto* own = OfOwnShip<PlayerWeeklyContractsOnline>())
                                    own->ToServer<&PlayerWeeklyContractsOnline::CmdClaim>(
                                        own->PeriodKey(contract), contract.id);
                                }});
  claim.rect().Put({1, 0.5f}, {1, 0.5f}, {-14, 0}, {140, 40});
  return {&contract, card, progress, state, bar, RestsUntilAnswered::On(claim)};
}

void WeeklyContractsWindow::Tick() {
  const auto* contracts = OfOwnShip<PlayerWeeklyContractsOnline>();
  const auto* level = OfOwnShip<PlayerLevelOnline>();
  if (!contracts || !level || !contracts->AreCounted()) {
    period_->text = HudUi::L("Oyuncu bekleniyor…", "Waiting for player…");
    return;
  }
  std::string state =
      Format("{0} {1} {2}", level->currentLevel.Get(), contracts->weekKey.Get(), contracts->monthKey.Get());
  for (const auto& [id, count] : contracts->progress) state += Format("{0}{1} ", id, count);
  for (const auto& [id, isClaimed] : contracts->claimed) state += id;
  if (state == shown_) return;
  if (shown_.empty()) PutFinishedFirst(*contracts);
  shown_ = state;
  period_->text = HudUi::L("Hafta başlangıcı: ", "Week beginning: ") + contracts->weekKey.Get() +
                  HudUi::L("  ·  Sezon: ", "  ·  Season: ") + contracts->monthKey.Get();
  for (const Card& card : cards_) Show(card, *contracts);
}

// Once at each opening: later it would move a reward away from under the pointer.
void WeeklyContractsWindow::PutFinishedFirst(const PlayerWeeklyContractsOnline& contracts) {
  for (const bool isFinished : {true, false}) {
    for (const Card& card : cards_) {
      if (contracts.IsClaimable(*card.contract) == isFinished) card.row->object().MoveToEnd();
    }
  }
  StartAtTop(*cards_.front().row);
}

void WeeklyContractsWindow::Show(const Card& card, const PlayerWeeklyContractsOnline& contracts) {
  const WeeklyContract& contract = *card.contract;
  const int32_t count = contracts.Count(contract.id);
  const bool isClaimed = contracts.Claimed(contract.id), isUnlocked = contracts.Unlocked(contract);
  card.progress->text = QuestGoalDisplay::EventAction(contract.eventKey) + HudUi::Colon() +
                        Format("{0} / {1}", Grouped(count), Grouped(contract.count));
  card.bar->Show(count, contract.count);
  card.claim->object().SetActive(contracts.IsClaimable(contract));
  card.state->object().SetActive(!isUnlocked || isClaimed);
  card.state->text = isClaimed ? HudUi::L("Alındı", "Claimed")
                               : Format(HudUi::L("Seviye {0}", "Level {0}"), contract.minimumLevel);
  card.state->color = isClaimed ? ProgressBar::Done : UiKit::Sub;
}
