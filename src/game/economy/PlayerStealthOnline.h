// Whether others see a captain's ship. While it is hidden, other captains, NPC ships and towers neither see
// nor choose it, and no other client is told where it is. The stealth light hides it for an hour; its own
// shots and boarders give it away. The staff can hide it too, to watch somebody.
#pragma once

#include <cstdint>
#include <string>

#include "base/Vector.h"
#include "net/NetworkComponent.h"

class PlayerStealthOnline : public NetworkComponent {
 public:
  Synced<bool> invisibleActive{this};
  Synced<double> invisibleEndTime{this};  // network time

  static bool IsHidden(const Object& ship);

  // ---- Server
  enum class By { Light, Staff };
  void ServerHide(double seconds, By whom = By::Light);
  By HiddenBy() const { return hiddenBy_; }
  // After a volley, a harpoon's hit, a boarding and the start of a duel.
  void ServerBreakInvisible();

  struct Sighting {
    int32_t mapNumber = 1, mapLayer = 1;
    Vec2 place;
    std::string MapCode() const;  // "3/2"
  };
  // Where captains may know a ship to be. Strangers know a hidden one where they saw it last. Its group, its
  // guild and spies find it, unless the staff have hidden it: then they know it where it was before.
  enum class Asker { Stranger, Confidant };
  static Sighting ServerWhereabouts(const Object& ship, Asker asker);

  void OnServerStop() override { invisibleActive = false; }

 private:
  void Hide(bool isHidden);

  By hiddenBy_ = By::Light;
  Sighting forStrangers_, forConfidants_;  // while it is hidden from them
};
