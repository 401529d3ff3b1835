// Shown while the captain aims at a damaged ship of the own fleet that is near enough to be repaired.
#pragma once

#include "ui/UiControl.h"
#include "ui/UiLabel.h"

class NetworkIdentity;

class AllyRepairButtonUI : public Component {
 public:
  static AllyRepairButtonUI& AddTo(UiRect& hud);

  void OnFrame() override;

 private:
  // The ship that can be helped now; null for none.
  static NetworkIdentity* Eligible();
  static void Repair();
  void PlaceAboveOffers();

  Ref<UiButton> button_;
  Ref<UiLabel> label_;
  double nextRefresh_ = 0;
};
