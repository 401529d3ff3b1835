// Thirty captains' faces, painted by code: the same number is the same face for everybody. The last ten are
// women.
#pragma once

#include <functional>

#include "common/windows/KitWindow.h"

struct PiratePortraits {
  static constexpr int32_t Count = 30, FirstWoman = 20;
  // Painted when it is first asked for. A number outside gives the nearest.
  static SpritePtr Get(int32_t number);
  // Of a captain who has not chosen one.
  static SpritePtr Unknown();
};

// Shows all of them and tells which one was pressed.
class PortraitPickerWindow : public KitWindow {
 public:
  static constexpr int32_t OwnPhoto = -1;  // none of them: the player has a picture
  bool IsMenu() const override { return false; }
  // −1 for none that is chosen now.
  static void OpenWindow(int32_t current, std::function<void(int32_t)> pick);

 protected:
  TitlePair Title() const override { return {"Kaptan Portresi", "Captain Portrait"}; }
  Vec2 Size() const override { return {660, 620}; }
  int SortOrder() const override { return ScreenOrder::WindowsOfWindows; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void Tick() override;

 private:
  void Pick(int32_t number);

  struct Card {
    Ref<UiImage> frame, face;
  };
  std::function<void(int32_t)> pick_;
  int32_t chosen_ = -1;
  std::vector<Card> cards_;
  Ref<Object> ownPhoto_;
};
