// The ship designs that only administrators wear.
#pragma once

#include "common/windows/KitWindow.h"

class AdminShipsWindow : public KitWindow {
 public:
  static void OpenIn(Scene& scene);
  bool IsMenu() const override { return false; }

 protected:
  TitlePair Title() const override { return {"Admin Gemileri", "Admin Ships"}; }
  Vec2 Size() const override { return {760, 560}; }
  int SortOrder() const override { return ScreenOrder::StaffWindows; }
  void BuildContent(UiRect& body) override;
  void ShowNow() override;

 private:
  Ref<UiLabel> current_;
};
