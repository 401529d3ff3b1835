// An island that guilds conquer: who owns it, and which guild has done how much damage to its towers.
#pragma once

#include "common/windows/RecordList.h"
#include "game/islands/IslandRecords.h"

class IslandInfoPanelUI : public KitWindow {
 public:
  bool IsMenu() const override { return false; }
  void ShowIsland(int32_t islandId);

 protected:
  TitlePair Title() const override { return {"Filo Adası", "Guild Island"}; }
  Vec2 Size() const override { return {330, 340}; }
  Vec2 Place() const override { return {390, 30}; }
  void BuildContent(UiRect& body) override;
  void ShowNow() override;

 private:
  void Ask();

  int32_t island_ = 0;
  double nextQuestion_ = 0;
  Ref<UiLabel> owner_;
  RecordList<IslandDamage> damage_;
};
