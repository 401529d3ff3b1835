// A list beside the ship of one kind of goods aboard: AmmoPanelUI, HarpoonPanelUI, ItemPanelUI and
// BuffPanelUI. A click chooses or uses; what is listed can be dragged onto the hotbar.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "common/localization/GameLanguage.h"
#include "common/windows/UiKit.h"
#include "game/hud/HotbarPanelUI.h"
#include "ui/UiControl.h"

class StockPanelUI : public Component {
 public:
  static void HideAll();

  void Toggle();
  void Hide() { object().SetActive(false); }
  // Something aboard that the captain has not yet seen in this list, on this computer: he would never use it.
  // What he uses he knows.
  bool HasNews() const;

  void OnFrame() override;

 protected:
  struct Kind {
    HotbarAction action;  // what a slot of the hotbar does with it
    std::string id, name, icon;
    int32_t damage = 0;  // of what is shot
    int32_t amount = 0;
    bool isSelected = false;
    std::string note;        // what it does, where it has no damage
    bool needsNone = false;  // can be chosen although none is left
  };
  virtual std::vector<Kind> Kinds() const = 0;
  virtual void Choose(const std::string& id) = 0;
  virtual bool StaysOpen() const { return false; }
  // Under which name the preferences remember what was seen.
  virtual std::string_view SeenKey() const = 0;

  // Hidden at first.
  template <class Panel>
  static Panel& AddPanel(UiRect& hud, std::string name, UiRect& opener, std::string title) {
    auto& panel = UiKit::Img(std::move(name), hud, "win_bg", true).object().template Add<Panel>();
    panel.Build(std::move(title));
    panel.opener_ = opener;
    panel.Hide();
    return panel;
  }

 private:
  std::string SeenKeyOfCaptain() const;
  void Build(std::string title);
  void PlaceBesideShip();
  struct Card {
    std::string id;
    Ref<UiButton> button;
    Ref<UiLabel> name, note, amount;
    Ref<CooldownLabel> cooldown;
    std::optional<GameLanguage> hintIn;  // none before it is seen
  };
  void Refresh();
  Card BuildCard(const Kind& kind);
  static void Show(Card& card, const Kind& kind);
  static bool IsShot(const Kind& kind) { return kind.damage > 0; }

  Ref<UiRect> opener_, cardArea_;  // its button; where the cards stand
  Ref<UiLabel> nothing_;
  float room_ = 0;  // for its height, where it stands
  std::vector<Card> cards_;
};
