#include "game/progression/QuestTrackerUI.h"

#include <algorithm>

#include "common/content/Databases.h"
#include "common/content/QuestDefinition.h"
#include "common/localization/HudUi.h"
#include "common/windows/InputBlocker.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/hud/MinimapController.h"
#include "game/hud/OwnShip.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/progression/FirstStepsTracker.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/QuestGuide.h"
#include "game/progression/QuestText.h"
#include "game/progression/QuestWindowV2.h"
#include "ui/UiLabel.h"

namespace {

constexpr float kWidth = 290;
constexpr Color kDone = {0.55f, 0.95f, 0.55f, 1}, kHint = Color::Hex(0xB9C7DB);

// The dot that the minimap has for it.
std::optional<Color> MarkOf(const QuestGoal& goal) {
  if (goal.goalType == QuestGoalType::CollectGlitter) return MinimapController::GlitterColor;
  if (QuestGuide::MapsOf(goal).empty()) return std::nullopt;
  return MinimapController::WantedColor;
}

}  // namespace

QuestTrackerUI& QuestTrackerUI::AddTo(UiRect& tasks) {
  UiRect& root = UiRect::Add(tasks, "QuestTracker").Put({1, 1}, {1, 1}, {}, {kWidth, 10});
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
  return tracker;
}

void QuestTrackerUI::ShowQuest(std::string questId) {
  first_ = std::move(questId);
  isOpen_ = true;
}

std::string QuestTrackerUI::State() const {
  const auto* quests = OfOwnShip<PlayerQuestOnline>();
  if (!quests) return {};
  std::string state = std::to_string(static_cast<int>(HudUi::Lang())) + (isOpen_ ? "open" : "") + first_;
  for (const auto& [questId, progress] : quests->activeQuests) state += questId + progress;
  for (const QuestGoal* goal : quests->OpenGoals()) state += QuestGuide::Way(*goal);
  const auto* level = OfOwnShip<PlayerLevelOnline>();
  return state + std::to_string(quests->CompletedQuestCount()) +
         (level ? std::to_string(level->currentLevel) +
                      (level->GetRequiredXpForCurrentLevel() <= level->questXp ? "!" : "")
                : "");
}

void QuestTrackerUI::OnFrame() {
  if (SettingsControlsUI::WentDown("QuestTracker")) isOpen_ = !isOpen_;
  const auto* firstSteps = scene().First<FirstStepsTracker>();
  Sibling<UiRect>()->anchoredPosition.y = firstSteps ? -firstSteps->Height() : 0;
  constexpr double kInterval = 0.25;
  const double now = Clock::Current().RealTime();
  if (now < nextCheck_) return;
  nextCheck_ = now + kInterval;
  if (State() != shown_) Refresh();
}

void QuestTrackerUI::Refresh() {
  shown_ = State();
  list_->object().DestroyChildren();
  const auto* quests = OfOwnShip<PlayerQuestOnline>();
  list_->object().SetActive(quests && isOpen_);
  if (!quests) return;
  float down = 8;
  const auto write = [&](std::string text, float size, Color color, float indent = 0) {
    UiLabel& line =
        HudUi::Txt("Line", *list_, std::move(text), size, color, {TextSide::Left, TextHeight::Top});
    line.style.wraps = true;
    line.style.overflow = TextOverflow::Shown;
    const float width = kWidth - 24 - indent, height = line.PreferredHeight(width);
    line.rect().Put({0, 1}, {0, 1}, {12 + indent, -down}, {width, height});
    down += height + 3;
  };
  std::vector<const QuestDefinition*> active;
  for (const auto& [questId, progress] : quests->activeQuests) {
    if (const QuestDefinition* quest = QuestDatabase::GetQuest(questId))
      active.insert(questId == first_ ? active.begin() : active.end(), quest);
  }
  for (const QuestDefinition* quest : active) {
    const float top = down;
    write(QuestText::Name(*quest), 15, HudUi::Gold);
    const std::vector<int32_t> counts = quests->GetProgress(*quest);
    for (size_t i = 0; i < counts.size(); ++i) {
      const QuestGoal& goal = quest->goals[i];
      const bool isDone = counts[i] >= goal.requiredCount;
      const auto mark = isDone ? std::nullopt : MarkOf(goal);
      if (mark)
        HudUi::Img("Mark", *list_, "Combat/pip", *mark).rect().Put({0, 1}, {0, 1}, {12, -down - 4}, {10, 10});
      write(QuestText::Goal(goal, counts[i]), 13, isDone ? kDone : HudUi::TextColor, mark ? 14 : 0);
      if (isDone) continue;
      if (const std::string way = QuestGuide::Way(goal); !way.empty()) write(way, 12, kHint, mark ? 14 : 0);
    }
    UiButton& open =
        HudUi::Btn("Quest", *list_, "", {1, 1, 1, 0}, {*this, [this, id = quest->questId] {
                                                         if (auto* window = scene().First<QuestWindowV2>())
                                                           window->OpenAt(id);
                                                       }});
    open.rect().Put({0, 1}, {0, 1}, {0, -top}, {kWidth, down - top});
    down += 4;
  }
  const std::vector<const QuestDefinition*> visible = quests->GetVisibleQuests();
  const auto news = std::ranges::find_if(visible, [quests](const QuestDefinition* quest) {
    return !quests->IsQuestActive(quest->questId) && !quest->isEventQuest && quests->HasFreeSlotFor(*quest);
  });
  new_ = news == visible.end() ? "" : (*news)->questId;
  const bool isTrial = !new_.empty() && (*news)->isLevelTest;
  if (!new_.empty() || active.empty())
    write(isTrial ? HudUi::L("Seviye sınavın hazır. Başlatmak için buraya tıkla.",
                             "Your level trial is ready. Click here to start it.")
                  : HudUi::L("Yeni görevler var. Seçmek için buraya tıkla.",
                             "There are new quests. Click here to choose one."),
          active.empty() || isTrial ? 14 : 13, HudUi::Gold);
  Sibling<UiRect>()->SetSize({kWidth, down + 5});
}
