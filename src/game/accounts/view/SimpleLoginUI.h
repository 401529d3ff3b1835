// The login scene: the first thing that a player sees. Signs in with a typed name and password or with a
// session that this device keeps, hands the account to the game, and connects to the server.
//
// A drawer beside the form lists the accounts that one tap signs in.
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
  static constexpr std::string_view DrawerPrefKey = "crv_saved_drawer_open";
  static constexpr Color Gold = {1, 0.83f, 0.48f, 1};

  // The login button; Return in the form presses it.
  void LoginAndConnect();
  void QuickLogin(SavedAccountStore::Account entry);
  // A local game of one's own, for tests: nobody can join from outside.
  void StartHostLocalTest();
  void SetStatus(std::string_view message, StatusColor color = StatusColor::Neutral);

  // ---- The drawer
  void ToggleDrawer();
  // Lists the account of the form, without entering the game.
  void SaveCurrentAccount();

  void OnCreate() override;
  void OnStart() override { ChooseField(); }
  void OnFrame() override;

 private:
  // ---- Building
  void BuildForm(UiRect& panel);
  void BuildFields(UiRect& panel);
  void BuildRememberMe(UiRect& panel);
  void BuildLoginButton(UiRect& panel);
  void BuildPages(UiRect& panel);
  void BuildLinks(UiRect& panel, float y);
  void BuildSavedAccountsPanel(UiRect& form, const UiRect& loginPanel);
  void BuildRow(const SavedAccountStore::Account& entry, int number);
  void OpenPage(const std::string& address);
  // What the screen has to say before the player does anything.
  void ShowGreeting(std::string_view farewell);

  // ---- Signing in
  bool IsBusy() const { return isLoggingIn_ || enteringGame_; }
  void SetLoginBusy(bool busy);
  bool UsesSavedSession() const;
  void ShowSavedSession(SavedAccountStore::Account entry);
  void DropSavedSession();
  void RequirePassword(const SavedAccountStore::Account& entry, std::string_view message);
  // False, with the reason on the screen, when something is missing.
  bool HasIdentity(std::string_view identity);
  bool HasPassword();
  // Asks the website about the password in the form. What keeps the player out stands on the screen.
  void CheckPassword(const std::string& identity, std::string_view progress,
                     std::function<void(const AuthResponse&)> isRight);
  void ShowFailure(const std::string& message, const std::optional<AuthResponse>& reply);
  void ShowUnreachable();
  void EnterGame(std::string_view identity, int32_t accountId, std::string_view siteName,
                 std::string_view token);
  // As whoever ClientLoginData names.
  void Connect();
  void ConnectAgain();
  void ChooseField();
  void PressLogin();
  void HandleKeys();

  // ---- The drawer
  void RefreshSavedAccountsPanel();
  void AnimateDrawer();
  void ApplyDrawer();
  void OnSavedAccountClicked(const SavedAccountStore::Account& entry);
  void RemoveSavedAccount(const SavedAccountStore::Account& entry);
  void ShowAsSaved(const SavedAccountStore::Account& entry);

  Ref<UiTextField> usernameInput_, passwordInput_;
  Ref<UiToggle> rememberMe_;
  Ref<UiButton> clientButton_;
  Ref<UiLabel> statusText_;
  Ref<CorvaneApiClient> apiClient_;
  SavedAccountStore::Account sessionEntry_;  // the form shows this account's session
  bool isLoggingIn_ = false, enteringGame_ = false;
  std::string openedPage_;
  double openedAt_ = 0;

  struct Drawer {
    Ref<UiRect> panel, body, rows;
    Ref<UiLabel> title, subtitle, count, empty, note, tab;
    Ref<UiButton> save;
    Vec2 openAt, closedAt;
    bool isOpen = false;
    float share = 0;  // 0 closed, 1 open
  } drawer_;
};

// The scene "Login".
void BuildLoginScene(Scene& scene);
