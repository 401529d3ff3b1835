// A chest on the sea. Whoever brings a key opens it, if there is room for whatever may be in it.
#pragma once

#include "game/economy/SeaLoot.h"

struct ChestDefinition;
struct ChestRewardEntry;

class ChestOnline : public SeaLoot {
 public:
  static constexpr std::string_view Template = "SeaChest";

  Look LookOf(bool isOpen) const override;

 private:
  float Reach() const override;
  void OnCaptainsNear(const std::vector<Object*>& captains) override;
  static bool HasKey(const Object& captain, const ChestDefinition& chest);
  void OpenFor(Object& captain, const ChestDefinition& chest);
  void Refuse(Object& captain, const ChestDefinition& chest);

  Ref<Object> lastRefused_;
  double nextRefusal_ = 0;
};
