// The captain's three saved setups: what each keeps, its name and role, and the buttons to save what the ship
// has now and to take a setup over.
#pragma once

#include <array>
#include <string>

#include "common/windows/KitWindow.h"
#include "game/economy/PlayerEquipmentLoadoutOnline.h"

class EquipmentLoadoutWindow : public KitWindow {
 public:
  // With its entry in the menus.
  static EquipmentLoadoutWindow& AddTo(Scene& scene);

  // In a few lines.
  static std::string SummaryOf(const EquipmentSetup& setup);

 protected:
  TitlePair Title() const override { return {"Ekipman Düzenleri", "Equipment Setups"}; }
  Vec2 Size() const override { return {880, 590}; }
  void BuildContent(UiRect& body) override;
  void ShowNow() override;

 private:
  struct Card {
    Ref<UiLabel> summary;
    Ref<UiTextField> name;
    Ref<UiButton> role, rename, save, apply;
    std::string shown;  // the profile whose name and role it has
  };
  Card BuildCard(UiRect& body, int32_t slot);
  // The written name, and the role that is so many further.
  void Customize(int32_t slot, int32_t roleStep);

  std::array<Card, PlayerEquipmentLoadoutOnline::SlotCount> cards_;
};
