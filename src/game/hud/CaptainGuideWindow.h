// Explains the game on six pages. What cannons, shot and elite levels can do, it reads from the game's own
// tables, and what is still to be done before sailing, from the captain's ship.
#pragma once

#include <vector>

#include "common/windows/KitWindow.h"

class CaptainGuideWindow : public KitWindow {
 public:
  // With its entry in the menus.
  static CaptainGuideWindow& AddTo(Scene& scene);

 protected:
  TitlePair Title() const override { return {"Kaptan Rehberi", "Captain Guide"}; }
  Vec2 Size() const override { return {880, 590}; }
  void BuildContent(UiRect& body) override;
  void ShowNow() override;

 private:
  void ShowPage(size_t page);

  size_t page_ = 0;
  std::vector<Ref<UiButton>> tabs_;
  Ref<UiLabel> copy_;
};
