// At the edge of the play screen: the quests under way, with what is left to do. Without any it says that the
// harbour has work, so a captain always knows what comes next.
#pragma once

#include <string>

#include "ui/UiControl.h"

class QuestTrackerUI : public Component {
 public:
  // Below the minimap, in a column with a new captain's first steps above it.
  static QuestTrackerUI& AddTo(UiRect& hud);
  // Ahead of the others.
  void ShowQuest(std::string questId);

  void OnFrame() override;

 private:
  std::string State() const;
  void Refresh();

  Ref<UiRect> list_, opener_;
  std::string shown_, first_, new_;  // the latter two are quests
  bool isOpen_ = true;
  double nextCheck_ = 0;
};
