// Below the top bar, whatever window is open: the duel under way, and what other captains ask. Who does not
// answer in time has declined.
#pragma once

#include <functional>
#include <string>

#include "common/windows/UiKit.h"

class CompanyHud : public Component {
 public:
  static CompanyHud& AddTo(UiRect& hud);

  void OnFrame() override;

 private:
  struct Question {
    Ref<UiRect> box;
    Ref<UiLabel> title, text, secondsLeft;
    double until = 0;  // the one that is shown
    double leavesAt = 0;
  };
  struct Answer {
    const char* name;  // of its button
    std::string words;
    UiKit::Variant variant;
    std::function<void()> act;
  };
  static Answer Cancel(std::function<void()> act);
  void BuildDuel();
  void BuildInvitations();
  void Surrender();
  void AskForStake();
  Question BuildQuestion(const char* name, const std::string& title, const Answer& upper,
                         const Answer& lower);
  void Ask(Question& question, double until, const std::function<std::string()>& words) const;
  void ShowDuel() const;
  void LetMovedSleep();
  void MakeRoomForBoosts();

  Ref<UiRect> duel_;
  Ref<UiLabel> opponent_;
  Question challenge_, stake_, group_, surrender_;
  double surrenderUntil_ = 0;  // it waits for an answer so long
  double stakeAskedFor_ = 0;   // the challenge, by its end
  std::vector<float> places_;  // of the boxes, from the upper edge; 0 while one is hidden
};
