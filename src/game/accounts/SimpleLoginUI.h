// The login scene: the first thing that a player sees. Signs in with a typed name and password or with the session that
// this device remembers, hands the account to the game, and connects to the server.
#pragma once

#include <string>

#include "game/accounts/CorvaneApiClient.h"
#include "game/accounts/SavedAccountStore.h"
#include "ui/UiControl.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"
#include "ui/UiTextField.h"

class SimpleLoginUI : public Component {
 public:
  enum class StatusColor { Neutral, Error, Success, InProgress };
  static constexpr std::string_view MaskedPassword = "**********";

  // The login button; Return in the form presses it.
  void LoginAndConnect();
  void QuickLogin(SavedAccountStore::Account entry);
  // A local game of one's own, for tests: nobody can join from outside.
  void StartHostLocalTest();
  void SetStatus(std::string_view message, StatusColor color = StatusColor::Neutral);

  void OnCreate() override;
  void OnFrame() override;

 private:
  void BuildForm(UiRect& panel);
  void ShowSavedSession(SavedAccountStore::Account entry);
  void RequirePassword(const SavedAccountStore::Account& entry, std::string_view message);
  void EnterGame(std::string_view identity, int32_t accountId, std::string_view siteName, std::string_view token);
  void SetLoginBusy(bool busy);
  bool UsesSavedSession() const;

  Ref<UiTextField> usernameInput_, passwordInput_;
  Ref<UiToggle> rememberMe_;
  Ref<UiButton> clientButton_;
  Ref<UiLabel> statusText_;
  Ref<CorvaneApiClient> apiClient_;
  SavedAccountStore::Account sessionEntry_;
  bool isLoggingIn_ = false, enteringGame_ = false;
};

// The scene "Login".
void BuildLoginScene(Scene& scene);
