// The quests that a captain can take now and those under way on the left, and all about the chosen one.
#pragma once

#include <string>
#include <vector>

#include "common/windows/KitWindow.h"

struct QuestDefinition;
struct QuestGoal;
class PlayerQuestOnline;

class QuestWindowV2 : public KitWindow {
 public:
  // With its entry in the menus.
  static QuestWindowV2& AddTo(Scene& scene);
  void OpenAt(std::string questId);

 protected:
  TitlePair Title() const override { return {"Görevler", "Quests"}; }
  Vec2 Size() const override { return {980, 600}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override { shown_.clear(); }
  void Tick() override;

 private:
  void BuildDetail(UiRect& card);
  UiButton& AddOrder(UiRect& card, std::string name, std::string text, UiKit::Variant variant, float x,
                     float width, OwnedCall onClick);
  void RebuildList(const PlayerQuestOnline& quests, const std::vector<const QuestDefinition*>& visible);
  UiRect& AddRow(const PlayerQuestOnline& quests, const QuestDefinition& quest);
  void ShowDetail(const PlayerQuestOnline& quests, const QuestDefinition* quest);
  void AddGoal(const QuestGoal& goal, int32_t count);
  void Abandon();
  void Track();

  std::string selected_, shown_;
  bool isLed_ = false;  // from elsewhere: the selected one must come into sight
  Ref<UiRect> list_, goals_, rewards_;
  Ref<UiLabel> level_, empty_, name_, status_, description_;
  Ref<UiImage> icon_;
  Ref<UiButton> accept_, abandon_, track_;
};
