// One place for a tower on an island of the own guild: what stands there, what could be built, and its
// repair. It covers the list of islands in the guild window until it is closed, or the island is lost.
//
// Only the server knows the place. It is asked again while something is built or repaired there.
#pragma once

#include <vector>

#include "common/windows/PageTabs.h"
#include "common/windows/ProgressBar.h"
#include "game/islands/IslandRecords.h"

struct IslandTowerDefinition;

class GuildTowerManagePanelUI : public WindowPage {
 public:
  static std::string IslandName(const OwnedIslandInfo& island);

  void Build(UiRect& area);
  void Open(const OwnedIslandInfo& island, int32_t slotIndex);
  void Close() { object().SetActive(false); }
  bool IsOpen() const { return object().IsActiveSelf(); }
  void Refresh() override;

 private:
  struct Tile {
    int32_t tier;
    Ref<UiButton> button;
  };
  // Of the tower that stands there, on the left; of the one that is chosen, on the right.
  void BuildCurrent(UiRect& card);
  void BuildTarget(UiRect& card);
  void BuildTiles(const GuildTowerSlotSnapshot& slot);

  static int32_t DefaultSelection(const GuildTowerSlotSnapshot& slot);
  void Ask();
  const GuildTowerSlotSnapshot* Slot() const;  // null until it is known
  void ShowCurrent(const GuildTowerSlotSnapshot& slot);
  void ShowTarget(const GuildTowerSlotSnapshot& slot);

  int32_t island_ = 0, slot_ = 0, chosen_ = -1;
  double nextRequest_ = 0, messageUntil_ = 0;
  std::vector<Tile> tiles_;
  Ref<UiLabel> title_, message_;
  // Left.
  Ref<UiImage> icon_;
  Ref<UiLabel> name_, status_, health_, damage_, reload_, repairCost_;
  Ref<ProgressBar> bar_;
  Ref<UiButton> repair_;
  // Right.
  Ref<UiRect> tileRow_;
  Ref<UiLabel> caption_, targetName_, targetHealth_, targetDamage_, targetReload_, gold_, pearl_, minutes_,
      hint_;
  Ref<UiButton> build_;
};
