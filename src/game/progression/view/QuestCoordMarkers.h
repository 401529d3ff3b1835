// Marks on the water, where the quests under way send the captain.
#pragma once

#include <string>
#include <vector>

#include "engine/Component.h"

class QuestCoordMarkers : public Component {
 public:
  void OnFrame() override;

 private:
  void Rebuild(const std::string& places);

  std::vector<Ref<Object>> marks_;
  std::string shown_;  // "1/2:BE 4;…"
};
