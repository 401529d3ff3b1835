// The quests that a captain can take now, and those under way.
#pragma once

#include <string>

#include "common/windows/KitWindow.h"

struct QuestDefinition;
class PlayerQuestOnline;

class QuestWindowV2 : public KitWindow {
 public:
  // With its entry in the menus.
  static QuestWindowV2& AddTo(Scene& scene);

 protected:
  TitlePair Title() const override { return {"Görevler", "Quests"}; }
  Vec2 Size() const override { return {680, 600}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override { shown_.clear(); }
  void Tick() override;

 private:
  void AddCard(const PlayerQuestOnline& quests, const QuestDefinition& quest);

  Ref<UiLabel> level_;
  Ref<UiRect> list_;
  std::string shown_;
};
