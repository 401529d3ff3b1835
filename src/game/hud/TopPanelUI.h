// The play screen's top bar with the captain's money, the menus, and the way out of the game: the ship must
// lie still and in peace for half a minute, while a panel counts down; then the server takes it from the sea
// at once, and the program ends.
#pragma once

#include <string>
#include <string_view>

#include "engine/Routine.h"
#include "ui/UiControl.h"
#include "ui/UiLabel.h"

class PlayerCombatOnline;
class PlayerStatsOnline;
class ShipMovement;

class TopPanelUI : public Component {
 public:
  static TopPanelUI& AddTo(UiRect& hud);

  float logoutSeconds = 30;  // premium members always wait 10
  float warningSeconds = 2;

  // The button: says why when the captain may not leave now.
  void StartLogoutCountdown();
  bool IsCountingDown() const { return logoutRoutine_.IsRunning(); }
  // For a captain who has been away for long. True when a countdown runs or was begun.
  bool TryTriggerAutoLogout();

  void OnCreate() override;

 private:
  void BuildLogoutPanel(UiRect& hud);
  void FindLocalPlayerRefs();
  // Empty when nothing is in the way.
  std::string WhyNoLogout() const;
  void BeginLogoutCountdown();
  Routine CountDown();
  // When, in network time.
  double BeginAtServer() const;
  // What has happened to the ship since the countdown began; empty when nothing has.
  std::string WhyCancelled(bool wasDueling) const;
  Routine LeaveTheGame();
  void CancelLogoutWithMessage(std::string_view message);
  Routine ShowWarning(std::string message);
  void ShowPanel(std::string title, std::string message, bool isCountingDown);

  Ref<UiRect> logoutCountdownPanel_;
  Ref<UiLabel> logoutTitleText_, logoutHintText_, countdownText_, messageText_;
  Ref<UiButton> cancelLogoutButton_;
  Ref<ShipMovement> localMovement_;
  Ref<PlayerCombatOnline> localCombat_;
  Ref<PlayerStatsOnline> localStats_;
  Vec2 logoutStartPosition_;
  Routine logoutRoutine_, warningRoutine_;
};
