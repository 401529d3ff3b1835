// The list of the ammunition aboard, over the action panel. A click chooses what the cannons fire; a row can
// be dragged onto the hotbar.
#pragma once

#include "ui/UiControl.h"

struct AmmoDefinition;
class PlayerAmmoInventoryOnline;

class AmmoPanelUI : public Component {
 public:
  static AmmoPanelUI& AddTo(UiRect& hud);

  void Toggle(PlayerAmmoInventoryOnline& inventory);
  void Hide() { object().SetActive(false); }

  void OnFrame() override;

 private:
  // Everything that the rows show, to see when they are out of date.
  std::string State() const;
  void Refresh();
  void AddRow(const AmmoDefinition& ammo, int32_t amount, float down);

  Ref<PlayerAmmoInventoryOnline> inventory_;
  Ref<UiRect> list_;
  std::string shown_;
};
