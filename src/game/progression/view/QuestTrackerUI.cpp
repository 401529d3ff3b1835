#include "game/progression/view/QuestTrackerUI.h"

#include <algorithm>

#include "base/Format.h"
#include "common/content/Databases.h"
#include "common/content/QuestDefinition.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "common/windows/MobileControls.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/hud/HudLayout.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/QuestGuide.h"
#include "game/progression/QuestText.h"
#include "game/progression/RewardUtil.h"
#include "game/progression/view/FirstStepsTracker.h"
#include "game/progression/view/NextGoal.h"
#include "game/progression/view/QuestWindowV2.h"
#include "ui/Interface.h"
#include "ui/UiLabel.h"

namespace {

constexpr float kWidth = 290, kOpener = 44;
constexpr Color kDone = {0.55f, 0.95f, 0.55f, 1}, kHint = Color::Hex(0xB9C7DB), kXp = Color::Hex(0x8CC4FF);

// The new quest that a captain should look at first, if there is one.
const QuestDefinition* MostUrgentNew(const PlayerQuestOnline& quests) {
  // Nothing is as urgent as the trial, even where another quest must make room for it.
  const auto urgency = [&quests](const QuestDefinition* quest) {
    if (quests.IsQuestActive(quest->questId) || quest->isEventQuest) return 0;
    if (quest->isLevelTest) return INT32_MAX;
    return quests.HasFreeSlotFor(*quest) ? quest->requiredLevel : 0;
  };
  const std::vector<const QuestDefinition*> visible = quests.GetVisibleQuests();
  const auto first = std::ranges::max_element(visible, {}, urgency);
  return first == visible.end() || urgency(*first) < 1 ? nullptr : *first;
}

}  // namespace

QuestTrackerUI& QuestTrackerUI::AddTo(UiRect& hud) {
  UiRect& tasks = UiRect::Add(hud, "Tasks").Put({1, 1}, {1, 1}, {-12, -372}, {kWidth, 150});
  tasks.object().Add<MovablePanel>("tasks", "Görev takibi", "Quest tracker", Vec2{kWidth, 90});
  UiRect& column = UiRect::Add(tasks, "Column").Stretch();
  auto& group = column.object().Add<UiGroup>();
  group.spacing = 6;
  group.alignment = {1, 1};
  group.setsWidth = group.setsHeight = group.stretchesWidth = group.stretchesHeight = false;
  FirstStepsTracker::AddTo(column);
  UiRect& root = UiRect::Add(column, "QuestTracker").Put({1, 1}, {1, 1}, {}, {kWidth, 10});
  auto& tracker = root.object().Add<QuestTrackerUI>();
  UiButton& panel = HudUi::Btn("QuestList", root, "chip", {1, 1, 1, 0.88f},
                               {tracker, [&tracker] {
                                  auto* window = tracker.scene().First<QuestWindowV2>();
                                  if (window && tracker.new_.empty())
                                    window->Toggle();
                                  else if (window)
                                    window->OpenAt(tracker.new_);
                                }});
  panel.rect().Stretch();
  tracker.list_ = panel.rect();
  // A telephone has no key that brings the closed list back.
  UiButton& opener = HudUi::Btn("OpenQuestList", root, "Kit/btn", {1, 1, 1, 0.88f},
                                {tracker, [&tracker] { tracker.isOpen_ = true; }});
  opener.rect().Put({1, 1}, {1, 1}, {}, {kOpener, kOpener});
  HudUi::Img("Icon", opener.rect(), "Icons/icon_quest", {}).rect().Stretch(7, 7, 7, 7);
  tracker.opener_ = opener.rect();
  return tracker;
}

void QuestTrackerUI::ShowQuest(std::string questId) {
  first_ = std::move(questId);
  isOpen_ = true;
}

std::string QuestTrackerUI::State() const {
  const auto* quests = OfOwnShip<PlayerQuestOnline>();
  if (!quests) return {};
  std::string state = std::to_string(static_cast<int>(HudUi::Lang())) + (isOpen_ ? "open" : "") +
                      (MobileControls::Enabled() ? "fingers" : "") + first_;
  for (const auto& [questId, progress] : quests->activeQuests) {
    const QuestDefinition* quest = QuestDatabase::GetQuest(questId);
    state += questId + progress + (quest ? QuestText::TimeLeft(*quest) : "");
  }
  for (const QuestGoal* goal : quests->OpenGoals()) state += QuestGuide::Way(*goal);
  if (const auto next = NextGoal::Closest()) state += next->Text();
  const auto* level = OfOwnShip<PlayerLevelOnline>();
  return state + std::to_string(quests->CompletedQuestCount()) +
         (level ? std::to_string(level->currentLevel) +
                      (level->GetRequiredXpForCurrentLevel() <= level->questXp ? "!" : "")
                : "");
}

void QuestTrackerUI::OnFrame() {
  if (SettingsControlsUI::WentDown("QuestTracker")) isOpen_ = !isOpen_;
  constexpr double kInterval = 0.25;
  const double now = Clock::Current().RealTime();
  if (now < nextCheck_) return;
  nextCheck_ = now + kInterval;
  if (State() != shown_ && !Interface::Current().IsPressing(list_->object())) Refresh();
}

void QuestTrackerUI::Refresh() {
  shown_ = State();
  list_->object().DestroyChildren();
  const auto* quests = OfOwnShip<PlayerQuestOnline>();
  list_->object().SetActive(quests && isOpen_);
  opener_->object().SetActive(quests && !isOpen_ && MobileControls::Enabled());
  if (!quests) return;
  float down = 8;
  // What stands beside the close button is shorter.
  constexpr float kCloseSize = 18;
  const auto besideClose = [&down] { return down < kCloseSize ? kCloseSize : 0; };
  const auto write = [&](std::string text, float size, Color color, float indent = 0, float right = 0) {
    UiLabel& line =
        HudUi::Txt("Line", *list_, std::move(text), size, color, {TextSide::Left, TextHeight::Top});
    line.style.wraps = true;
    line.style.overflow = TextOverflow::Shown;
    const float width = kWidth - 24 - indent - right - besideClose(), height = line.PreferredHeight(width);
    line.rect().Put({0, 1}, {0, 1}, {12 + indent, -down}, {width, height});
    down += height + 3;
  };
  // What has been written since then leads there.
  const auto onClick = [&](float top, std::function<void()> act) -> UiButton& {
    UiButton& button = HudUi::Btn("Open", *list_, "", {1, 1, 1, 0}, {*this, std::move(act)});
    button.rect().Put({0, 1}, {0, 1}, {0, -top}, {kWidth, down - top});
    return button;
  };
  const QuestDefinition* news = MostUrgentNew(*quests);
  new_ = news ? news->questId : "";
  const bool isTrialReady = news && news->isLevelTest;
  if (isTrialReady) {
    write(HudUi::L("Seviye sınavın hazır. Buradan başlat.", "Your level trial is ready. Start it here."), 15,
          HudUi::Gold);
    if (!quests->HasFreeSlotFor(*news))
      write(HudUi::L("Önce bir görevini bitir ya da bırak", "Finish or abandon one of your quests first"), 12,
            kHint);
    down += 4;
  }
  const std::vector<QuestGuide::Mark> marks = QuestGuide::MarksOf(quests->OpenGoals());
  std::vector<const QuestDefinition*> active;
  for (const auto& [questId, progress] : quests->activeQuests) {
    if (const QuestDefinition* quest = QuestDatabase::GetQuest(questId))
      active.insert(questId == first_ ? active.begin() : active.end(), quest);
  }
  for (const QuestDefinition* quest : active) {
    const float top = down;
    constexpr float kXpWidth = 70;
    const int64_t xp = RewardUtil::QuestXpOf(quest->rewards);
    if (xp > 0) {
      UiLabel& reward = HudUi::Txt("Xp", *list_, Format("+{0} XP", Grouped(xp)), 12, kXp,
                                   {TextSide::Right, TextHeight::Top});
      reward.rect().Put({1, 1}, {1, 1}, {-12 - besideClose(), -down - 2}, {kXpWidth, 16});
    }
    write(QuestText::Name(*quest), 15, HudUi::Gold, 0, xp > 0 ? kXpWidth : 0);
    if (const std::string left = QuestText::TimeLeft(*quest); !left.empty()) write(left, 12, kHint);
    const std::vector<int32_t> counts = quests->GetProgress(*quest);
    for (size_t i = 0; i < counts.size(); ++i) {
      const QuestGoal& goal = quest->goals[i];
      const bool isDone = counts[i] >= goal.requiredCount;
      const auto mark = std::ranges::find(marks, &goal, &QuestGuide::Mark::goal);
      const float indent = mark == marks.end() ? 0 : 22;
      if (indent > 0)
        HudUi::Img("Mark", *list_, "Combat/goal", mark->color)
            .rect()
            .Put({0, 1}, {0, 1}, {11, -down + 0.5f}, {18, 18});
      write(QuestText::Goal(goal, counts[i]), 13, isDone ? kDone : HudUi::TextColor, indent);
      if (isDone) continue;
      if (const std::string way = QuestGuide::Way(goal); !way.empty()) write(way, 12, kHint, indent);
    }
    onClick(top, [this, id = quest->questId] {
      if (auto* window = scene().First<QuestWindowV2>()) window->OpenAt(id);
    });
    down += 4;
  }
  if (!isTrialReady && (news || active.empty()))
    write(HudUi::L("Yeni görevler var. Buradan seç.", "There are new quests. Choose one here."),
          active.empty() ? 14 : 13, HudUi::Gold);
  if (const auto next = NextGoal::Closest()) {
    const float top = down;
    write(next->Text(), 12, kHint);
    onClick(top, [] {
      // The same words may lead elsewhere by now: first to buy cannons, then to mount them.
      if (const auto now = NextGoal::Closest()) now->Open();
    }).target->pointerMargins = {0, -16, 0, -6};  // for fingers: it is a single line
  }
  UiButton& close =
      HudUi::Btn("Close", *list_, "Kit/close", {1, 1, 1, 1}, {*this, [this] { isOpen_ = false; }});
  close.rect().Put({1, 1}, {1, 1}, {-7, -7}, {kCloseSize, kCloseSize});
  close.target->pointerMargins = {-10, -10, -10, -10};
  Sibling<UiRect>()->SetSize({kWidth, down + 5});
}
