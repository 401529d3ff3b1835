// The calendar of a month's logins with their gifts, and the chest that comes every so many.
#pragma once

#include <array>
#include <string>

#include "common/windows/KitWindow.h"

class PlayerLoginBonusOnline;

class LoginBonusPanelUI : public KitWindow {
 public:
  bool IsMenu() const override { return false; }
  // With its entry in the menus.
  static LoginBonusPanelUI& AddTo(Scene& scene);

  void OnFrame() override;

 protected:
  TitlePair Title() const override { return {"Giriş Ödülü", "Login Bonus"}; }
  Vec2 Size() const override { return {1000, 592}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void Tick() override;

 private:
  struct DayCell {
    Ref<UiImage> frame, icon, check;
    Ref<UiLabel> amount, number;
  };
  static constexpr int kCells = 35;

  DayCell BuildCell(UiRect& calendar, int place);
  void BuildStage(UiRect& panel);
  void ShowCalendar(const PlayerLoginBonusOnline& logins);
  void ShowCell(DayCell& cell, int place, int logins);
  void ShowStage(const PlayerLoginBonusOnline& logins);

  std::array<DayCell, kCells> cells_;
  Ref<UiLabel> month_, nextGift_, from_, to_, total_;
  Ref<UiImage> fill_, glow_, todayGlow_;
  Ref<UiRect> chest_;
  Ref<UiButton> claim_;
  std::string shown_;
  bool isOffered_ = false;  // and opens by itself
};
