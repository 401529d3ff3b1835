// What works for or against the own ship now, as a row of small slots: powder and shield, repairs, stealth,
// memberships, events, the prizes of bonus maps. The ship's components say what runs; the row asks them.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/Color.h"
#include "engine/Component.h"

class BuffSlotFx;
class UiRect;

class ActiveBuffUI : public Component {
 public:
  static ActiveBuffUI& AddTo(UiRect& hud);
  // Days, hours or minutes, rounded up.
  static std::string FormatLeft(int64_t seconds);

  void OnFrame() override;

 private:
  struct Buff {
    std::string name, icon, text, title, body;
    Color accent;
  };
  struct Wave {
    int32_t map = -1, number = 0, alive = 0;
  };
  std::vector<Buff> Running() const;
  static void AddItems(std::vector<Buff>& buffs);
  static void AddShipStates(std::vector<Buff>& buffs);
  static void AddMemberships(std::vector<Buff>& buffs);
  static void AddEvents(std::vector<Buff>& buffs);
  void AddBonusMaps(std::vector<Buff>& buffs) const;

  std::map<std::string, Ref<BuffSlotFx>> slots_;
  Wave wave_;
  double nextRefresh_ = 0;
};
