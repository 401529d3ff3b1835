#include "game/progression/QuestWindowV2.h"

#include "base/Format.h"
#include "common/content/QuestDefinition.h"
#include "common/localization/HudUi.h"
#include "engine/Scene.h"
#include "game/hud/OwnShip.h"
#include "game/hud/SlotIcon.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/QuestText.h"
#include "game/progression/RewardUtil.h"

QuestWindowV2& QuestWindowV2::AddTo(Scene& scene) {
  auto& window = scene.Add("QuestWindowV2").Add<QuestWindowV2>();
  TopBarDrawers::Offer("QuestButton", {window, [&window] { window.Toggle(); }});
  return window;
}

void QuestWindowV2::BuildContent(UiRect& body) {
  UiLabel& level = Label("Level", body, "", 15, UiKit::Text);
  Box(level.rect(), 8, 0, 0, 28);
  level_ = level;
  UiImage& well = Panel("Well", body);
  Box(well.rect(), 0, 34, 0, 0);
  UiScroll& scroll = UiKit::Scroll("Quests", well.rect());
  scroll.rect().Stretch(6, 6, 6, 6);
  list_ = scroll.content;
  Vertical(*list_, 6);
}

void QuestWindowV2::Tick() {
  const auto* quests = OfOwnShip<PlayerQuestOnline>();
  const auto* level = OfOwnShip<PlayerLevelOnline>();
  if (!quests || !level) return;
  const std::vector<const QuestDefinition*> visible = quests->GetVisibleQuests();
  std::string state =
      Format("{0} {1} {2}", static_cast<int>(HudUi::Lang()), level->currentLevel.Get(), level->questXp.Get());
  for (const QuestDefinition* quest : visible) {
    const std::string* progress = quests->activeQuests.Find(quest->questId);
    state += quest->questId + (progress ? *progress : "");
  }
  if (state == shown_) return;
  shown_ = state;
  const int32_t required = level->GetRequiredXpForCurrentLevel();
  level_->text = required > 0 ? Format(HudUi::L("Seviye {0} · sonraki seviye için {1} / {2} XP",
                                                "Level {0} · {1} / {2} XP to the next level"),
                                       level->currentLevel.Get(), SlotIcon::Grouped(level->questXp),
                                       SlotIcon::Grouped(required))
                              : Format(HudUi::L("Seviye {0}", "Level {0}"), level->currentLevel.Get());
  Clear(*list_);
  for (const bool isActive : {true, false}) {
    for (const QuestDefinition* quest : visible) {
      if (quests->IsQuestActive(quest->questId) == isActive) AddCard(*quests, *quest);
    }
  }
}

void QuestWindowV2::AddCard(const PlayerQuestOnline& quests, const QuestDefinition& quest) {
  const float goals = static_cast<float>(quest.goals.size()) * 19;
  UiRect& card = Row(*list_, 104 + goals);
  Box(Label("Name", card, QuestText::Name(quest), 17, UiKit::Title).rect(), 14, 8, -170, 24);
  UiLabel& text = Label("Description", card, QuestText::Description(quest), 13, UiKit::Sub,
                        {TextSide::Left, TextHeight::Top});
  text.style.wraps = true;
  Box(text.rect(), 14, 34, -170, 36);
  const std::vector<int32_t> counts = quests.GetProgress(quest);
  for (size_t i = 0; i < counts.size(); ++i)
    Box(Label("Goal", card, QuestText::Goal(quest.goals[i], counts[i]), 13.5f, UiKit::Text).rect(), 14,
        72 + static_cast<float>(i) * 19, -170, 18);
  UiLabel& reward = Label("Reward", card, RewardUtil::Labels(quest.rewards), 13, HudUi::Gold);
  reward.style.minSize = 9;
  Box(reward.rect(), 14, 76 + goals, -14, 20);

  const bool isActive = quests.IsQuestActive(quest.questId);
  UiButton& button = UiKit::Btn(isActive ? "Abandon" : "Accept", card,
                                isActive ? HudUi::L("Vazgeç", "Abandon") : HudUi::L("Kabul Et", "Accept"),
                                isActive ? UiKit::Variant::Danger : UiKit::Variant::Success,
                                {*this, [questId = quest.questId, isActive] {
                                   auto* own = OfOwnShip<PlayerQuestOnline>();
                                   if (!own) return;
                                   if (isActive)
                                     own->ToServer<&PlayerQuestOnline::CmdAbandonQuest>(questId);
                                   else
                                     own->ToServer<&PlayerQuestOnline::CmdAcceptQuest>(questId);
                                 }});
  button.rect().Put({1, 1}, {1, 1}, {-12, -12}, {146, 40});
  button.isInteractable = isActive || quests.HasFreeSlotFor(quest);
}
