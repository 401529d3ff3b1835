#include "game/progression/view/QuestWindowV2.h"

#include <algorithm>

#include "base/Format.h"
#include "common/content/Databases.h"
#include "common/content/QuestDefinition.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/ProgressBar.h"
#include "common/windows/TooltipUI.h"
#include "engine/Scene.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/QuestText.h"
#include "game/progression/view/QuestTrackerUI.h"
#include "game/progression/view/RewardCard.h"
#include "ui/Interface.h"

namespace {

constexpr Color kActive = {1, 0.85f, 0.45f, 1};

std::string LevelLine(const PlayerLevelOnline& level) {
  const int32_t required = level.GetRequiredXpForCurrentLevel();
  if (required == 0) return Format(HudUi::L("Seviye {0}", "Level {0}"), level.currentLevel.Get());
  if (level.questXp >= required)
    return Format(HudUi::L("Seviye {0} · sınavın seni bekliyor", "Level {0} · your trial awaits you"),
                  level.currentLevel.Get());
  return Format(
      HudUi::L("Seviye {0} · sonraki seviye için {1} / {2} XP", "Level {0} · {1} / {2} XP to the next level"),
      level.currentLevel.Get(), Grouped(level.questXp), Grouped(required));
}

std::string KindOf(const QuestDefinition& quest) {
  return quest.isEventQuest ? HudUi::L("Etkinlik", "Event")
                            : Format(HudUi::L("Seviye {0}", "Level {0}"), quest.requiredLevel);
}

}  // namespace

QuestWindowV2& QuestWindowV2::AddTo(Scene& scene) {
  auto& window = scene.Add("QuestWindowV2").Add<QuestWindowV2>();
  TopBarDrawers::Offer("QuestButton", {window, [&window] { window.Toggle(); }});
  return window;
}

// ---- Built once

void QuestWindowV2::BuildContent(UiRect& body) {
  UiRect& left = Panel("QuestList", body).rect();
  Box(left, 0, 0, 330, 0);
  UiLabel& level = Label("Level", left, "", 13, UiKit::Sub);
  level.style.minSize = 9;
  Box(level.rect(), 12, 6, -12, 24);
  level_ = level;
  UiScroll& scroll = UiKit::Scroll("Quests", left);
  scroll.rect().Stretch(6, 6, 4, 34);
  list_ = scroll.content;
  Vertical(*list_, 4, 2);
  UiLabel& empty =
      Label("Empty", left, HudUi::L("Şu an alınabilecek görev yok.", "No quests available right now."), 14,
            UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  empty.style.wraps = true;
  empty.rect().Stretch(20, 10, 20, 40);
  empty_ = empty;
  BuildDetail(Box(Panel("Detail", body, "card").rect(), 340, 0, 0, 0));
}

void QuestWindowV2::BuildDetail(UiRect& card) {
  UiImage& well = Panel("IconWell", card);
  Box(well.rect(), 16, 14, 56, 56);
  UiImage& icon = UiKit::Img("Icon", well.rect());
  icon.rect().Stretch(4, 4, 4, 4);
  icon.keepsAspect = true;
  icon_ = icon;
  UiLabel& name = Label("Name", card, "", 22, UiKit::Title);
  name.style.minSize = 14;
  Box(name.rect(), 84, 14, -16, 30);
  name_ = name;
  UiLabel& status = Label("Status", card, "", 13, UiKit::Sub);
  status.style.minSize = 9;
  Box(status.rect(), 84, 44, -16, 22);
  status_ = status;
  UiLabel& description = Label("Description", card, "", 14, UiKit::Text, {TextSide::Left, TextHeight::Top});
  description.style.wraps = true;
  description.isPointerTarget = true;
  description.object().Add<ItemTooltipTrigger>();
  Box(description.rect(), 16, 82, -16, 92);
  description_ = description;

  Section(card, "Hedefler", "Objectives", 16, 182, 300);
  UiRect& goals = Box(UiRect::Add(card, "Goals"), 16, 206, -16, 130);
  goals_ = UiKit::Scroll("GoalList", goals).content;
  Vertical(*goals_, 6, 0);
  Section(card, "Ödüller", "Rewards", 16, 344, 300);
  UiRect& rewards = Box(UiRect::Add(card, "Rewards"), 16, 368, -16, 92);
  UiGroup& row = rewards.object().Add<UiGroup>();
  row.direction = UiGroup::Direction::Row;
  row.spacing = 8;
  row.setsWidth = row.setsHeight = row.stretchesWidth = row.stretchesHeight = false;
  rewards_ = rewards;

  const auto tell = [this](auto order) {
    if (auto* quests = OfOwnShip<PlayerQuestOnline>(); quests && !selected_.empty()) order(*quests);
  };
  accept_ = AddOrder(card, "Accept", HudUi::L("Görevi Başlat", "Start Quest"), UiKit::Variant::Success, 16,
                     240, {*this, [this, tell] {
                             tell([this](auto& quests) {
                               quests.template ToServer<&PlayerQuestOnline::CmdAcceptQuest>(selected_);
                               Track();
                             });
                           }});
  abandon_ = AddOrder(card, "Abandon", HudUi::L("Görevi Bırak", "Abandon"), UiKit::Variant::Danger, 266, 170,
                      {*this, [this] { Abandon(); }});
  track_ = AddOrder(card, "Track", HudUi::L("Takip Et", "Track"), UiKit::Variant::Normal, 446, 142,
                    {*this, [this] { Track(); }});
}

void QuestWindowV2::Abandon() {
  if (auto* quests = OfOwnShip<PlayerQuestOnline>())
    quests->ToServer<&PlayerQuestOnline::CmdAbandonQuest>(selected_);
}

void QuestWindowV2::Track() {
  if (auto* tracker = scene().First<QuestTrackerUI>(Object::Which::All)) tracker->ShowQuest(selected_);
}

UiButton& QuestWindowV2::AddOrder(UiRect& card, std::string name, std::string text, UiKit::Variant variant,
                                  float x, float width, OwnedCall onClick) {
  UiButton& button = UiKit::Btn(std::move(name), card, std::move(text), variant, std::move(onClick));
  button.rect().Put({0, 0}, {0, 0}, {x, 14}, {width, 40});
  return button;
}

// ---- As things stand

void QuestWindowV2::OpenAt(std::string questId) {
  selected_ = std::move(questId);
  isLed_ = true;
  shown_.clear();
  Open();
}

void QuestWindowV2::Tick() {
  const auto* quests = OfOwnShip<PlayerQuestOnline>();
  const auto* level = OfOwnShip<PlayerLevelOnline>();
  if (!quests || !level) return;
  const std::vector<const QuestDefinition*> visible = quests->GetVisibleQuests();
  std::string state = LevelLine(*level) + selected_;
  for (const QuestDefinition* quest : visible) {
    const std::string* progress = quests->activeQuests.Find(quest->questId);
    state += quest->questId + (progress ? *progress : "-") + QuestText::TimeLeft(*quest);
  }
  if (state == shown_ || Interface::Current().IsPressing(list_->object())) return;
  shown_ = state;
  level_->text = LevelLine(*level);
  RebuildList(*quests, visible);
}

void QuestWindowV2::RebuildList(const PlayerQuestOnline& quests,
                                const std::vector<const QuestDefinition*>& visible) {
  const auto groupOf = [&](const QuestDefinition* quest) {
    return quests.IsQuestActive(quest->questId) ? 0 : quest->isEventQuest ? 1 : 2;
  };
  const std::string names[] = {HudUi::L("Aktif", "Active"), HudUi::L("Etkinlik", "Event"),
                               HudUi::L("Alınabilir", "Available")};
  std::vector<const QuestDefinition*> sorted = visible;
  std::ranges::stable_sort(sorted, {}, groupOf);
  if (std::ranges::find(sorted, selected_, &QuestDefinition::questId) == sorted.end())
    selected_ = sorted.empty() ? "" : sorted.front()->questId;

  Clear(*list_);
  const QuestDefinition *before = nullptr, *selected = nullptr;
  const UiRect* selectedRow = nullptr;
  for (const QuestDefinition* quest : sorted) {
    if (!before || groupOf(before) != groupOf(quest))
      Heading(*list_, names[groupOf(quest)]).text +=
          Format("  <color=#8FA3BF>{0}</color>", std::ranges::count(sorted, groupOf(quest), groupOf));
    before = quest;
    UiRect& row = AddRow(quests, *quest);
    if (quest->questId != selected_) continue;
    selected = quest;
    selectedRow = &row;
  }
  empty_->object().SetActive(visible.empty());
  ShowDetail(quests, selected);
  if (!std::exchange(isLed_, false) || !selectedRow) return;
  Interface::Current().LayOutNow(list_->object());
  list_->object().GetUpwards<UiScroll>()->Show(*selectedRow);
}

UiRect& QuestWindowV2::AddRow(const PlayerQuestOnline& quests, const QuestDefinition& quest) {
  const bool isSelected = quest.questId == selected_, isActive = quests.IsQuestActive(quest.questId);
  UiRect& row = Row(*list_, 54, isSelected ? "tab_on" : "tab");
  UiButton& button = row.object().Add<UiButton>();
  button.target = row.object().Get<UiImage>();
  button.target->isPointerTarget = true;
  button.onClick.Subscribe(*this, [this, id = quest.questId] {
    selected_ = id;
    StartAtTop(*goals_);
  });
  UiImage& well = Panel("Well", row);
  Box(well.rect(), 6, 6, 42, 42);
  UiImage& icon = UiKit::Img("Icon", well.rect());
  icon.rect().Stretch(3, 3, 3, 3);
  icon.keepsAspect = true;
  icon.sprite = Sprites::Load(quest.icon);
  UiLabel& name = Label("Name", row, QuestText::Name(quest), 15, isSelected ? UiKit::Title : UiKit::Text);
  name.style.minSize = 11;
  Box(name.rect(), 56, 6, isActive ? -74 : -8, 24);
  Box(Label("Kind", row, KindOf(quest), 12, UiKit::Sub).rect(), 56, 28, -74, 20);
  if (!isActive) return row;
  UiLabel& mark =
      Label("Mark", row, HudUi::L("AKTİF", "ACTIVE"), 11, kActive, {TextSide::Right, TextHeight::Middle});
  mark.style.minSize = 8;
  mark.rect().Put({1, 0.5f}, {1, 0.5f}, {-10, 0}, {62, 22});
  return row;
}

void QuestWindowV2::ShowDetail(const PlayerQuestOnline& quests, const QuestDefinition* quest) {
  Clear(*goals_);
  Clear(*rewards_);
  const bool isActive = quest && quests.IsQuestActive(quest->questId);
  accept_->isInteractable = quest && !isActive && quests.HasFreeSlotFor(*quest);
  abandon_->isInteractable = track_->isInteractable = isActive;
  accept_->object().GetBelow<UiLabel>()->text = quest && quest->isLevelTest
                                                    ? HudUi::L("Seviye Görevini Başlat", "Start Level Quest")
                                                    : HudUi::L("Görevi Başlat", "Start Quest");
  icon_->object().SetActive(quest);
  name_->text = quest ? QuestText::Name(*quest) : HudUi::L("Görev seç", "Select a quest");
  status_->text = description_->text = "";
  if (!quest) return;
  icon_->sprite = Sprites::Load(quest->icon);
  status_->text = quest->isEventQuest
                      ? HudUi::L("Etkinlik görevi", "Event quest")
                      : Format(HudUi::L("Seviye {0} görevi", "Level {0} quest"), quest->requiredLevel);
  if (quest->isEventQuest && quest->recommendedLevel > 0)
    status_->text +=
        " · " + Format(HudUi::L("Önerilen seviye {0}", "Recommended level {0}"), quest->recommendedLevel);
  if (const std::string left = QuestText::TimeLeft(*quest); !left.empty()) status_->text += " · " + left;
  status_->text += "   ·   " + (isActive ? "<color=#FFD27A>" + HudUi::L("Aktif", "Active") + "</color>"
                                : quests.HasFreeSlotFor(*quest)
                                    ? HudUi::L("Başlatılmadı", "Not started")
                                    : "<color=#FF8F70>" +
                                          HudUi::L("Önce bir görevini bitir ya da bırak",
                                                   "Finish or abandon one of your quests first") +
                                          "</color>");
  description_->text = QuestText::Description(*quest);
  description_->object().Get<ItemTooltipTrigger>()->SetContent(name_->text, description_->text);
  const std::vector<int32_t> counts = quests.GetProgress(*quest);
  for (size_t i = 0; i < counts.size(); ++i) AddGoal(quest->goals[i], counts[i]);
  for (const QuestReward& reward : quest->rewards) RewardCard::AddTo(*rewards_, reward);
}

void QuestWindowV2::AddGoal(const QuestGoal& goal, int32_t count) {
  const bool isDone = count >= goal.requiredCount;
  UiRect& row = Block(*goals_, 34);
  Box(Label("Goal", row, QuestText::Goal(goal, count), 14, isDone ? ProgressBar::Done : UiKit::Text).rect(),
      0, 0, -12, 20);
  ProgressBar& bar = ProgressBar::AddTo(row);
  Box(bar.rect(), 0, 22, -12, 10);
  bar.Show(count, goal.requiredCount);
}
