// A captain's code for his friends, what he gets for those who came, and who they are. A newcomer enters his
// friend's code here; he is asked for it once.
#pragma once

#include <string>
#include <vector>

#include "common/windows/KitWindow.h"
#include "common/windows/ProgressBar.h"

class PlayerInviteOnline;

class InvitePanelUI : public KitWindow {
 public:
  // With its entry in the menus.
  static InvitePanelUI& AddTo(Scene& scene);

  void OnFrame() override;

 protected:
  TitlePair Title() const override { return {"Arkadaşını Davet Et", "Invite a Friend"}; }
  Vec2 Size() const override { return {850, 660}; }
  void BuildContent(UiRect& body) override;
  void ShowNow() override;
  void Tick() override;

 private:
  struct Tier {
    Ref<UiImage> row;
    Ref<UiButton> claim;
  };
  void BuildCode(UiRect& body);
  void BuildTiers(UiRect& column);
  void BuildFriends(UiRect& column);
  void BuildEntry(UiRect& body);
  void ShowTier(int32_t index, const PlayerInviteOnline& invites);
  void ShowFriends(const PlayerInviteOnline& invites);
  void ShowEntry(const PlayerInviteOnline& invites);
  void ShowStatus(const std::string& text, bool isGood);
  void Copy(const std::string& status);
  void EnterCode();
  void AskNewcomer();

  Ref<PlayerInviteOnline> captain_;  // whose answers it hears
  Ref<UiLabel> code_, progress_, nobody_, timeLeft_, invitedBy_, status_;
  Ref<ProgressBar> bar_;
  Ref<UiRect> columns_, friends_, entry_, inviter_;
  std::vector<Tier> tiers_;
  std::vector<Ref<UiLabel>> names_;
  Ref<UiTextField> friendsCode_;
  Ref<UiButton> confirm_;
  double statusUntil_ = 0, nextTry_ = 0;
  bool hasAsked_ = false;
};
