// Here a captain challenges another to a duel: without losses, or for everything and a stake. What each means
// is written below.
#pragma once

#include "game/social/view/SocialWindow.h"

class DuelPanelUI : public SocialWindow {
 public:
  // With its entry in the menus.
  static DuelPanelUI& AddTo(Scene& scene);

 protected:
  TitlePair Title() const override { return {"1'e 1 Düello", "1v1 Duel"}; }
  Vec2 Size() const override { return {560, 460}; }
  Vec2 Place() const override { return {-420, 50}; }
  bool Concerns(std::string_view noticeKey) const override {
    return noticeKey.starts_with("DUEL_") || noticeKey == "FRIEND_NOT_FOUND";
  }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void Tick() override;
  void ShowNow() override;

 private:
  void Choose(bool isLossy);
  void Challenge();
  static std::string Rules(bool isLossy);

  bool isLossy_ = false, wasFighting_ = false;
  Ref<UiTextField> who_, stake_;
  Ref<UiButton> lossless_, lossy_, invites_;
  Ref<UiRect> stakes_;
  Ref<UiLabel> rules_;
};
