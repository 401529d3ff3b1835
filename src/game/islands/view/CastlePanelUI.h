// The castles of the captain's ship. Below lie all nine slots, with what their skills do; above them the
// ship, and in its place, once a slot is chosen, all that can be bought for that slot's castle.
#pragma once

#include <array>
#include <string>

#include "common/content/CastleDatabase.h"
#include "common/windows/KitWindow.h"

class PlayerCastleOnline;
class ShipPreview;

class CastlePanelUI : public KitWindow {
 public:
  // With its sign beside the menus. Neither while castles are closed.
  static void AddTo(Scene& scene);

  void OpenDetails(int32_t slot);
  void CloseDetails();

 protected:
  TitlePair Title() const override { return {"Kaleler", "Castles"}; }
  Vec2 Size() const override { return {1120, 704}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void ShowNow() override;

 private:
  static constexpr int32_t kSlots = CastleDatabase::CastleCount * CastleDatabase::SlotsPerCastle;
  static constexpr int32_t kMostSkills = 6;  // of one castle

  void BuildCastle(UiRect& card, int32_t castle);
  void BuildDetails(UiRect& details);
  void BuildSlotRow(UiRect& parent, int32_t row);
  void BuildSkillRow(UiRect& parent, int32_t row);
  void ShowCastle(const PlayerCastleOnline& own, int32_t castle);
  void ShowSlotRow(const PlayerCastleOnline& own, int32_t row);
  void ShowSkillRow(const PlayerCastleOnline& own, int32_t row);
  void ShowShip();

  int32_t ShownCastle() const { return CastleDatabase::CastleOfSlot(selectedSlot_); }
  int32_t SlotOfRow(int32_t row) const { return ShownCastle() * CastleDatabase::SlotsPerCastle + row; }
  // The catalogue's index; −1 for a row too many.
  int32_t SkillOfRow(int32_t row) const;

  struct Cell {
    Ref<UiImage> frame, icon;
    Ref<UiLabel> level;
  };
  struct SlotRow {
    Ref<UiImage> frame, icon;
    Ref<UiLabel> level, info;
    Ref<UiButton> buy, remove;
  };
  struct SkillRow {
    Ref<UiRect> rect;
    Ref<UiImage> icon;
    Ref<UiLabel> name, effect, level;
    Ref<UiButton> buy, activate;
  };

  Ref<UiRect> stage_, details_;
  Ref<UiLabel> detailsTitle_;
  Ref<ShipPreview> ship_;
  std::string shownLook_;
  std::array<Ref<UiLabel>, CastleDatabase::CastleCount> effects_;
  std::array<Cell, kSlots> cells_;
  std::array<SlotRow, CastleDatabase::SlotsPerCastle> slotRows_;
  std::array<SkillRow, kMostSkills> skillRows_;
  int32_t selectedSlot_ = 0;
};
