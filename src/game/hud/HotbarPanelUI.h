// Eight quick slots that the player fills by dragging goods onto them, and uses by a click or a key. Each
// account has its own on every device.
//
// What a kind of goods means is in HotbarPanelUI: its icon, how much there is, and what using it does.
#pragma once

#include <array>
#include <string>

#include "ui/PointerEvent.h"
#include "ui/UiControl.h"
#include "ui/UiImage.h"

class CooldownLabel;
class HotbarPanelUI;
class ItemTooltipTrigger;
class UiLabel;

// The numbers stand in the preferences.
enum class HotbarAction : int32_t { None, Item, Ammo, Harpoon, BuffItem };

class HotbarSlot : public Component, public HandlesClick, public HandlesDrag {
 public:
  static HotbarSlot& AddTo(UiRect& row, HotbarPanelUI& bar, int index);

  HotbarAction action() const { return action_; }
  const std::string& id() const { return id_; }
  // Without an id the slot is empty.
  void Assign(HotbarAction action, std::string id);
  void Refresh();

  void OnPointerClick(const PointerEvent& event) override;
  void OnDragBegin(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  // Off the bar it is emptied.
  void OnDragEnd(const PointerEvent& event) override;
  std::string Describe() const override { return id_; }

 private:
  friend HotbarPanelUI;
  Ref<HotbarPanelUI> bar_;
  int index_ = 0;
  HotbarAction action_ = HotbarAction::None;
  std::string id_;
  Ref<UiImage> frame_, icon_;
  Ref<UiLabel> count_, key_;
  Ref<CooldownLabel> cooldown_;
  Ref<ItemTooltipTrigger> hint_;
};

// On a row of another window, which can then be dragged onto a slot.
class HotbarDragSource : public Component, public HandlesDrag {
 public:
  void Configure(HotbarAction action, std::string id, SpritePtr icon);

  void OnDragBegin(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnDragEnd(const PointerEvent& event) override;
  void OnDisable() override;

 private:
  HotbarAction action_ = HotbarAction::None;
  std::string id_;
  SpritePtr icon_;
};

class HotbarPanelUI : public Component {
 public:
  static constexpr int kSlots = 8;
  static HotbarPanelUI& AddTo(UiRect& hud);

  static const std::string& KeyForSlot(int index);
  // What the player sees of an assignment.
  static SpritePtr IconOf(HotbarAction action, std::string_view id);
  static int32_t AmountOf(HotbarAction action, const std::string& id);
  static void Use(HotbarAction action, const std::string& id);
  static void ShowCooldown(CooldownLabel& label, HotbarAction action, const std::string& id);
  // Whether this device knows the slots that belong to a saved setup of the own ship.
  static bool HasLoadoutSnapshot(int32_t setup);

  void Save(int index);
  void OnFrame() override;

 private:
  // The slots of the account that plays now.
  void SyncAccount();
  void Load(const std::string& from);
  // Saved equipment remembers the bar, too.
  void SnapshotForLoadout(int32_t setup) const;
  void RestoreForLoadout(int32_t setup);

  std::array<Ref<HotbarSlot>, kSlots> slots_;
  int32_t account_ = 0;
  double nextRefresh_ = 0;
};
