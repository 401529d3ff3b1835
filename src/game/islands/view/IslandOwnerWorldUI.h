// Over each island that guilds conquer: whose it is.
#pragma once

#include "common/localization/FollowsLanguage.h"
#include "game/sea/AfterFrameOrder.h"

class Scene;
class WorldText;

class IslandOwnerWorldUI : public FollowsLanguage {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::Nameplates;

  static void AddAllTo(Scene& sea);

  void OnCreate() override;
  void ShowLanguage() override { Refresh(); }
  void OnAfterFrame() override;

 private:
  void Refresh();

  int32_t islandId_ = 0;
  WorldText* tag_ = nullptr;
};
