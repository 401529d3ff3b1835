// Over each island that guilds conquer: whose it is. A click on it tells more.
#pragma once

#include "base/Vector.h"
#include "common/localization/FollowsLanguage.h"
#include "game/sea/AfterFrameOrder.h"

class Scene;
class WorldText;

class IslandOwnerWorldUI : public FollowsLanguage {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::Nameplates;

  static void AddAllTo(Scene& sea);
  // Of the island whose name lies there; 0 for none.
  static int32_t IslandAt(Vec2 pixel);

  void OnCreate() override;
  void ShowLanguage() override { Refresh(); }
  void OnAfterFrame() override;

 private:
  void Refresh();
  bool Covers(Vec2 pixel) const;

  int32_t islandId_ = 0;
  WorldText* tag_ = nullptr;
};
