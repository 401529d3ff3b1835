// Covers the way from the login screen to the sea: shows the loading screen with a tip until the player
// has signed in and his ship is there, or the connection has ended. The scenes themselves are changed by the
// network.
#pragma once

#include "game/accounts/view/LoadingScreenUI.h"

class SceneLoader : public Component {
 public:
  // Gives a client its loader and the loading screen.
  static void Start(Program& program);
  static SceneLoader* Instance();

  void LoadGameScene();

  // Time to read the tip.
  double loadingDurationSeconds = 10;
  // How much longer it waits for the ship.
  static constexpr double MaxExtraWait = 30;
  std::vector<std::string> tipKeys = {"TIP_1", "TIP_2", "TIP_3", "TIP_4", "TIP_5", "TIP_6"},
                           tipKeysOfFingers = {"TIP_TOUCH_1", "TIP_TOUCH_2", "TIP_TOUCH_3",
                                               "TIP_TOUCH_4", "TIP_TOUCH_5", "TIP_6"};
  Ref<LoadingScreenUI> loadingScreen;

 private:
  Routine ShowUntilReady();
  static bool HasSignedIn();
  std::string PickTip() const;
};
