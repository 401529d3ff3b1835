// The ship panel's page of cannons, sails and pirates: those in the depot and those on the ship. A click
// moves one over, with Shift ten, with Control all; the other click asks how many, or throws some away.
#pragma once

#include <array>
#include <string>

#include "common/windows/PageTabs.h"
#include "game/economy/EquipmentDepot.h"

class KitLayer;

class ShipDepotUI : public WindowPage {
 public:
  void Build(UiRect& page, UiRect& window);
  void Refresh() override;

 private:
  struct Side {
    Ref<UiRect> grid;
    Ref<UiLabel> heading;
  };
  // One kind of goods on one side.
  struct Stack {
    std::string id;
    int32_t count = 0;
    bool isOnBoard = false;
  };
  void BuildOrders(UiRect& card);
  void EquipStrongest();
  Side BuildSide(UiRect& page, float x);
  void ShowKind(int kind);
  void ShowPower();
  void AddSlot(UiRect& grid, const Stack& stack);
  void Move(const Stack& stack, int32_t amount);

  // ---- How many?
  void AskAmount(const Stack& stack);
  void SetAmount(int32_t amount);
  void ShowAmount();
  int32_t Amount() const;
  void AskDiscard();

  int kind_ = 0;
  Ref<UiRect> window_;
  std::array<Ref<UiButton>, 3> tabs_;
  std::array<Ref<UiLabel>, 4> power_;
  Side depot_, board_;
  Ref<UiLabel> hint_;
  std::string shown_;

  Stack asked_;
  Ref<KitLayer> layer_;
  Ref<UiTextField> amount_;
  Ref<UiSlider> slider_;
  Ref<UiLabel> share_;  // of what there is
};
