// Where a captain pays a spy to learn where another one sails.
#pragma once

#include "common/windows/KitWindow.h"

class PlayerSpyOnline;

class SpyPanelUI : public KitWindow {
 public:
  // With its button on the minimap.
  static SpyPanelUI& AddTo(Scene& scene);

  void OnFrame() override;

 protected:
  TitlePair Title() const override { return {"Casus", "Spy"}; }
  Vec2 Size() const override { return {440, 304}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;

 private:
  void RequestSpy();
  // An answer that comes while the window is closed opens it.
  void ShowResult(const std::string& answer);

  Ref<PlayerSpyOnline> spy_;  // whose answers it hears
  Ref<UiTextField> search_;
  Ref<UiLabel> cost_, result_;
};
