// Keeps one menu window open at a time: who opens another has done with the last. It only watches; windows
// need not know of each other.
#pragma once

#include <set>

#include "common/windows/KitWindow.h"

class MenuWindowGroup : public Component {
 public:
  void OnAfterFrame() override;

 private:
  std::set<Ref<KitWindow>> open_;  // after the last frame
};
