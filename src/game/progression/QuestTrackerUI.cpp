#include "game/progression/QuestTrackerUI.h"

#include <algorithm>

#include "common/content/Databases.h"
#include "common/content/QuestDefinition.h"
#include "common/localization/HudUi.h"
#include "common/windows/InputBlocker.h"
#include "common/windows/UiKit.h"
#include "engine/Scene.h"
#include "game/hud/OwnShip.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/progression/FirstStepsTracker.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/QuestText.h"
#include "game/progression/QuestWindowV2.h"
#include "ui/UiLabel.h"

namespace {

constexpr float kWidth = 290;
constexpr Color kDone = {0.55f, 0.95f, 0.55f, 1};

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
  if (State() != shown_) Refresh();
}

void QuestTrackerUI::Refresh() {
  shown_ = State();
  list_->object().DestroyChildren();
  const auto* quests = OfOwnShip<PlayerQuestOnline>();
  list_->object().SetActive(quests && isOpen_);
  if (!quests) return;
  float down = 8;
  const auto write = [&](std::string text, float size, Color color) {
    UiLabel& line =
        HudUi::Txt("Line", *list_, std::move(text), size, color, {TextSide::Left, TextHeight::Top});
    line.style.wraps = true;
    line.style.overflow = TextOverflow::Shown;
    const float height = line.PreferredHeight(kWidth - 24);
    line.rect().Put({0, 1}, {0, 1}, {12, -down}, {kWidth - 24, height});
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
    for (size_t i = 0; i < counts.size(); ++i)
      write(QuestText::Goal(quest->goals[i], counts[i]), 13,
            counts[i] >= quest->goals[i].requiredCount ? kDone : HudUi::TextColor);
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
  if (!new_.empty() || active.empty())
    write(HudUi::L("Limanda yeni görevler var. Seçmek için buraya tıkla.",
                   "The harbour has new quests. Click here to choose one."),
          active.empty() ? 14 : 12, HudUi::Gold);
  Sibling<UiRect>()->SetSize({kWidth, down + 5});
}
