// The captain's group: who is in it and where they are. Here he invites others, and leaves it.
#pragma once

#include <array>

#include "game/social/GroupManager.h"
#include "game/social/view/SocialWindow.h"

class GroupPanelUI : public SocialWindow {
 public:
  // With its entry in the menus.
  static GroupPanelUI& AddTo(Scene& scene);

 protected:
  TitlePair Title() const override { return {"Grup", "Group"}; }
  Vec2 Size() const override { return {500, 428}; }
  Vec2 Place() const override { return {390, 60}; }
  bool Concerns(std::string_view noticeKey) const override { return noticeKey.starts_with("GROUP_"); }
  void AskForNews() override;
  void BuildContent(UiRect& body) override;
  void ShowNow() override;

 private:
  void Invite();
  void ShowMember(size_t place);

  Ref<UiTextField> who_;
  Ref<UiLabel> count_, nobody_, hint_;
  Ref<UiButton> leave_;
  struct Member : Person {
    Ref<UiButton> remove;
  };
  std::array<Member, GroupManager::MaxMembers> members_;
};
