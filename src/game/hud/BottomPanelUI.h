// The strip at the lower edge of the play screen: how the own ship is, and what it can do now. It only shows
// what the ship's components say and sends the captain's wishes through them.
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

#include "game/hud/CooldownLabel.h"
#include "ui/UiControl.h"
#include "ui/UiLabel.h"

class AmmoPanelUI;
class ItemTooltipTrigger;
class PlayerCombatOnline;
class PlayerRepairOnline;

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
  struct Words {
    std::string_view turkish, english;
    std::string_view key = {};  // the action whose key does the same
    std::string_view turkishBody = {}, englishBody = {};
  };
  void Explain(const Bar& bar, const Words& words);
  UiButton& AddAction(UiRect& row, std::string_view name, int place, std::string_view icon, Words words,
                      std::function<void()> act = {});
  // In the player's language, with the key.
  void ShowHints() const;
  // A button that shows what a weapon is loaded with, and opens the choice.
  struct Weapon {
    Ref<UiImage> icon;
    Ref<UiLabel> count;
    Ref<CooldownLabel> reload;
    std::string shown;
    void Show(const std::string& picture, int32_t amount);
  };
  static Weapon AddWeapon(UiRect& slot);
  void AddCentreButton(UiRect& panel);
  void AddActions(UiRect& row);
  void ShowReload(const PlayerCombatOnline& combat);
  void ShowRepair(const PlayerRepairOnline& repair, bool isDamaged);

  Bar hp_, xp_, battlePoints_;
  Ref<UiButton> attack_, stop_, board_, repair_;
  Weapon ammo_, harpoon_;
  Ref<CooldownLabel> repairTick_;
  Ref<UiLabel> centreKey_;
  std::vector<std::pair<Ref<ItemTooltipTrigger>, Words>> hints_;
  Ref<AmmoPanelUI> ammoPanel_;
  double nextScan_ = 0;
};
