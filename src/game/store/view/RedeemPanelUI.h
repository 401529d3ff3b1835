// Where a captain types a code that gives something away.
#pragma once

#include "common/windows/KitWindow.h"

class PlayerRedeemOnline;

class RedeemPanelUI : public KitWindow {
 public:
  static void OpenIn(Scene& scene);
  bool IsMenu() const override { return false; }

  void OnFrame() override;

 protected:
  TitlePair Title() const override { return {"Kod Kullan", "Redeem Code"}; }
  Vec2 Size() const override { return {480, 300}; }
  int SortOrder() const override { return ScreenOrder::WindowsOfWindows; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void Tick() override;

 private:
  void Redeem();
  void ShowResult(bool isGiven, const std::string& message);

  Ref<PlayerRedeemOnline> captain_;  // whose answers it hears
  std::string sent_;
  double nextTry_ = 0;  // unscaled time
  Ref<UiTextField> code_;
  Ref<UiButton> redeem_;
  Ref<UiLabel> result_;
  Ref<UiImage> sign_;  // whether it was good
};
