// What everyone may know of a captain at sea: strength, equipment, level. One is found by name or account id.
#pragma once

#include "common/windows/KitWindow.h"
#include "game/accounts/CaptainProfileData.h"

class PlayerSpyOnline;

class CaptainProfileWindow : public KitWindow {
 public:
  // With its entry in the menus.
  static CaptainProfileWindow& AddTo(Scene& scene);
  // Opens it on that captain; nothing where there is no such window.
  static void OpenFor(std::string_view playerName);

  static std::string TextOf(const CaptainProfileData& captain);

 protected:
  TitlePair Title() const override { return {"Kaptan Profili", "Captain Profile"}; }
  Vec2 Size() const override { return {720, 600}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void Tick() override;

 private:
  // An empty text asks for the own profile.
  void Request(std::string_view text);
  void Listen(PlayerSpyOnline& spy);

  Ref<PlayerSpyOnline> spy_;
  Ref<UiTextField> search_;
  Ref<UiLabel> copy_;
  std::string pendingSearch_, asked_;
  bool isWaiting_ = false;  // until the server takes the next question
  double nextRequest_ = 0;
};
