// All that a captain does with his guild, in five pages beside what the guild is and has. Without one he sees
// the page on which he finds or founds one.
#pragma once

#include "common/windows/KitWindow.h"
#include "common/windows/PageTabs.h"

class GuildPanelUI : public KitWindow {
 public:
  // With its entry in the menus.
  static GuildPanelUI& AddTo(Scene& scene);

 protected:
  TitlePair Title() const override { return {"Filo", "Guild"}; }
  Vec2 Size() const override { return {1000, 592}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void ShowNow() override;
  void Tick() override;

 private:
  void BuildSide(UiRect& side);
  void BuildTreasury(UiRect& side);
  void BuildPages(UiRect& side, UiRect& guild);
  void ShowSide();

  PageTabs pages_;
  Ref<WindowPage> search_;
  Ref<UiRect> guild_;
  Ref<UiLabel> name_, rank_, members_, date_, gold_, pearl_;
  int32_t seenEdition_ = 0;
  double asked_ = 0;
};
