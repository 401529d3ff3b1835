// The guild window's page of the islands that the guild holds, each with its twelve places for towers. One
// press on a place leads to what can be built there.
#pragma once

#include "common/windows/PageTabs.h"
#include "common/windows/RecordList.h"
#include "game/islands/IslandRecords.h"

class GuildTowerManagePanelUI;

class IslandPageUI : public WindowPage {
 public:
  void Build(UiRect& page);
  void Refresh() override;

 private:
  void AddIsland(UiRect& list, const OwnedIslandInfo& island);
  void AddSlot(UiRect& row, const OwnedIslandInfo& island, size_t place);

  RecordList<OwnedIslandInfo> islands_;
  Ref<UiRect> list_;
  Ref<GuildTowerManagePanelUI> towers_;
};
