// The captain's friends: who is at sea, and where. From here he whispers to them and calls them to his group.
#pragma once

#include <vector>

#include "game/social/view/SocialWindow.h"

class FriendPanelUI : public SocialWindow {
 public:
  // With its entry in the menus.
  static FriendPanelUI& AddTo(Scene& scene);

 protected:
  TitlePair Title() const override { return {"Arkadaşlar", "Friends"}; }
  Vec2 Size() const override { return {600, 520}; }
  Vec2 Place() const override { return {354, 30}; }
  bool Concerns(std::string_view noticeKey) const override { return noticeKey.starts_with("FRIEND_"); }
  void AskForNews() override;
  void BuildContent(UiRect& body) override;
  void ShowNow() override;

 private:
  struct Friend : Person {
    Ref<UiButton> whisper, invite;
  };
  void Add();
  Friend BuildFriend(size_t place);
  void ShowFriend(size_t place);

  Ref<UiTextField> who_;
  Ref<UiLabel> count_, nobody_;
  Ref<UiRect> list_;
  std::vector<Friend> friends_;  // rows; those that are too many are hidden
};
