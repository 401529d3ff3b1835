// The captain's ship from inside: the cannons, sails and pirates on board, and those that wait in the depot.
// A click on either side moves one over, with Shift ten, with Control all.
#pragma once

#include <string>
#include <vector>

#include "common/windows/KitWindow.h"
#include "game/economy/EquipmentDepot.h"

class DepotWindow : public KitWindow {
 public:
  // With its entry in the menus.
  static DepotWindow& AddTo(Scene& scene);

 protected:
  TitlePair Title() const override { return {"Gemi Paneli", "Ship Panel"}; }
  Vec2 Size() const override { return {860, 560}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override { ShowKind(kind_); }
  void Tick() override;

 private:
  struct Side {
    Ref<UiRect> list;
    Ref<UiLabel> heading;
  };
  Side BuildSide(UiRect& body, float anchor);
  void ShowKind(int kind);
  void Refresh();
  void AddRow(UiRect& list, const std::string& id, int32_t count, bool isOnBoard);
  void Move(const std::string& id, int32_t count, bool isOnBoard);

  int kind_ = 0;
  std::vector<Ref<UiButton>> tabs_;
  Side board_, depot_;
  std::string shown_;
};
