// Small loot that a ship picks up in passing.
#pragma once

#include "game/economy/SeaLoot.h"

class GlitterPickupOnline : public SeaLoot {
 public:
  static constexpr std::string_view Template = "Glitter";

  Look LookOf(bool isOpen) const override;

 private:
  // The hull of a small ship that sails over it.
  float Reach() const override { return 1.5f; }
  void OnCaptainsNear(const std::vector<Object*>& captains) override;
};
