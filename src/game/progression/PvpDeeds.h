// Reports what captains do to each other: sinkings and boardings count for quests, missions, contracts and
// trophies, unless two captains earn them from each other too easily.
#pragma once

#include <map>
#include <string_view>
#include <tuple>

#include "base/Time.h"
#include "engine/Component.h"

class PvpDeeds : public Component {
 public:
  static constexpr int CountsPerPairPerDay = 3;
  void OnCreate() override;

 private:
  // Counts it when the answer is yes.
  bool MayCount(std::string_view deed, const Object& captain, const Object& other);

  std::map<std::tuple<std::string_view, int32_t, int32_t>, int> today_;  // by deed, captain and other
  UtcTime day_;
};
