// The world map: all sea maps in one window, with the own ship's place, the maps that are still closed to its
// captain, and the guilds that own the islands.
#pragma once

#include "common/windows/KitWindow.h"

class WorldMapUI : public KitWindow {
 public:
  // With the button that opens it, on the minimap's lower right corner.
  static WorldMapUI& AddTo(UiRect& hud);

 protected:
  TitlePair Title() const override { return {"Dünya Haritası", "World Map"}; }
  Vec2 Size() const override { return {476, 660}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void Tick() override { UpdatePlayerIcon(); }

 private:
  void UpdatePlayerIcon();
  void UpdateLevelOverlays();
  void RefreshOwnerTags();

  Ref<UiRect> overlays_, tagRoot_, playerIcon_;
};

// Lets the glow around the own ship's place breathe.
class WorldMapPulse : public Component {
 public:
  void OnCreate() override { glow_ = *object().Find("Glow"); }
  void OnFrame() override;

 private:
  Ref<Object> glow_;
};
