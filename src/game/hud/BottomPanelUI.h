// The strip at the lower edge of the play screen: how the own ship is, and what it can do now. It only shows
// what the ship's components say and sends the captain's wishes through them.
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "game/hud/CooldownLabel.h"
#include "ui/UiControl.h"
#include "ui/UiLabel.h"

class AmmoPanelUI;
class PlayerAmmoInventoryOnline;
class PlayerCombatOnline;
class PlayerRepairOnline;
class PlayerStatsOnline;

class BottomPanelUI : public Component {
 public:
  static BottomPanelUI& AddTo(UiRect& hud);

  void SetHp(int32_t current, int32_t most);
  // `required` below 1: there is no further level.
  void SetQuestXp(int32_t current, int32_t required);
  // Towards the next battle rank.
  void SetBattlePoint(int64_t battlePoint);

  void OnFrame() override;

 private:
  struct Bar {
    Ref<UiImage> fill;
    Ref<UiLabel> text;
    void Show(float share, std::string words);
  };
  static Bar AddBar(UiRect& panel, std::string_view name, Vec2 place, float height, Color fill);
  UiButton& AddAction(UiRect& row, std::string_view name, int place, std::string_view icon,
                      std::string_view turkish, std::string_view english, std::function<void()> act);
  void AddCentreButton(UiRect& panel);
  void ShowHull(const PlayerStatsOnline& stats);
  void ShowReload(const PlayerCombatOnline& combat);
  void ShowAmmo(const PlayerAmmoInventoryOnline& inventory);
  void ShowRepair(const PlayerRepairOnline& repair, bool isDamaged);

  Bar hp_, xp_, battlePoints_;
  Ref<UiButton> attack_, stop_, repair_;
  Ref<CooldownLabel> reload_, repairTick_;
  Ref<UiImage> ammoIcon_;
  Ref<UiLabel> ammoCount_;
  Ref<AmmoPanelUI> ammoPanel_;
  std::string shownAmmo_;
};
