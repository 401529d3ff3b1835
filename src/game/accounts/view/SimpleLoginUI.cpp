#include "game/accounts/view/SimpleLoginUI.h"

#include "base/Text.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ServerTextTranslator.h"
#include "engine/Input.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/PlayerNames.h"
#include "game/accounts/view/SceneLoader.h"
#include "game/server/GameServerAddress.h"
#include "game/server/VersionGate.h"
#include "net/Network.h"
#include "ui/Interface.h"

void SimpleLoginUI::SetStatus(std::string_view message, StatusColor color) {
  constexpr Color kColors[] = {
      {1, 1, 1, 1}, {1, 0.35f, 0.35f, 1}, {0.45f, 0.95f, 0.45f, 1}, {1, 0.85f, 0.35f, 1}};
  statusText_->text = message;
  statusText_->color = kColors[static_cast<int>(color)];
}

void SimpleLoginUI::SetLoginBusy(bool busy) {
  isLoggingIn_ = busy;
  clientButton_->isInteractable = !busy;
  ApplyDrawer();
}

// ---- Saved sessions

bool SimpleLoginUI::UsesSavedSession() const {
  return sessionEntry_ && sessionEntry_->HasSession() && passwordInput_->text() == MaskedPassword;
}

void SimpleLoginUI::ShowSavedSession(SavedAccountStore::Account entry) {
  usernameInput_->SetSilently(entry->name);
  passwordInput_->SetSilently(MaskedPassword);
  sessionEntry_ = std::move(entry);
}

void SimpleLoginUI::DropSavedSession() {
  sessionEntry_ = nullptr;
  passwordInput_->SetSilently("");
}

void SimpleLoginUI::RequirePassword(const SavedAccountStore::Account& entry, std::string_view message) {
  DropSavedSession();
  usernameInput_->SetSilently(entry->name);
  passwordInput_->Activate();
  SetStatus(message, StatusColor::Error);
}

void SimpleLoginUI::QuickLogin(SavedAccountStore::Account entry) {
  if (IsBusy() || !entry) return;
  // An outdated program would only be refused again.
  if (VersionGate::UpdateRequired()) return ShowGreeting({});
  const auto sessionIsOver = [this, entry] {
    SavedAccountStore::InvalidateSession(entry);
    RequirePassword(entry,
                    L("LOGIN_SAVED_EXPIRED",
                      "Bu hesabın kayıtlı oturumu artık geçerli değil (şifre değişmiş ya da süresi dolmuş). "
                      "Şifreni gir."));
    RefreshSavedAccountsPanel();
  };
  const auto token = SavedAccountStore::GetToken(entry);
  if (!token) return sessionIsOver();
  SetLoginBusy(true);
  SetStatus(L("LOGIN_IN_PROGRESS", "Giriş yapılıyor..."), StatusColor::InProgress);
  apiClient_->CheckSession(*token, [=, this](MeResult result, std::optional<UserDto> user) {
    SetLoginBusy(false);
    if (result == MeResult::Ok && user) return EnterGame(entry->name, user->id, user->username, *token);
    if (result == MeResult::SessionInvalid) return sessionIsOver();
    ShowUnreachable();
  });
}

// ---- Signing in

bool SimpleLoginUI::HasIdentity(std::string_view identity) {
  if (!identity.empty()) return true;
  usernameInput_->Activate();
  SetStatus(L("LOGIN_USERNAME_EMPTY", "Kullanıcı adı boş olamaz."), StatusColor::Error);
  return false;
}

bool SimpleLoginUI::HasPassword() {
  if (!IsBlank(passwordInput_->text()) && passwordInput_->text() != MaskedPassword) return true;
  passwordInput_->Activate();
  SetStatus(L("LOGIN_PASSWORD_EMPTY", "Şifre boş olamaz."), StatusColor::Error);
  return false;
}

void SimpleLoginUI::ShowUnreachable() {
  SetStatus(L("LOGIN_SAVED_UNREACHABLE",
              WebsiteHost() + "'a ulaşılamadı. İnternet bağlantını kontrol edip tekrar dene."),
            StatusColor::Error);
}

void SimpleLoginUI::ShowFailure(const std::string& message, const std::optional<AuthResponse>& reply) {
  // Not even an answer that one can read: that was not the website.
  if (!reply) return ShowUnreachable();
  passwordInput_->Activate();
  SetStatus(L("LOGIN_FAILED_PREFIX", "Giriş başarısız: ") + ServerTextTranslator::Translate(message),
            StatusColor::Error);
}

void SimpleLoginUI::CheckPassword(const std::string& identity, std::string_view progress,
                                  std::function<void(const AuthResponse&)> isRight) {
  SetLoginBusy(true);
  SetStatus(progress, StatusColor::InProgress);
  apiClient_->Login(identity, passwordInput_->text(),
                    [this, isRight = std::move(isRight)](bool ok, const std::string& message,
                                                         std::optional<AuthResponse> reply) {
                      SetLoginBusy(false);
                      if (!ok) return ShowFailure(message, reply);
                      if (!reply->user->banned) return isRight(*reply);
                      SetStatus(L("LOGIN_ACCOUNT_BANNED", "Hesabın yasaklandı. Ayrıntılar için siteye bak."),
                                StatusColor::Error);
                    });
}

void SimpleLoginUI::LoginAndConnect() {
  if (IsBusy()) return;
  if (UsesSavedSession()) return QuickLogin(sessionEntry_);
  const std::string identity(Trim(usernameInput_->text()));
  if (!HasIdentity(identity) || !HasPassword()) return;
  CheckPassword(identity, L("LOGIN_IN_PROGRESS", "Giriş yapılıyor..."),
                [this, identity](const AuthResponse& reply) {
                  EnterGame(identity, reply.user->id, reply.user->username, reply.token);
                });
}

void SimpleLoginUI::EnterGame(std::string_view identity, int32_t accountId, std::string_view siteName,
                              std::string_view token) {
  const std::string_view name = IsBlank(siteName) ? identity : siteName;
  *ClientLoginData::Instance = {.playerName = std::string(Utf16Prefix(name, kLongestPlayerName)),
                                .accountId = accountId,
                                .token = std::string(token),
                                .farewell = {},
                                .identity = std::string(identity)};
  SavedAccountStore::SaveRememberMe(rememberMe_->isOn(), identity, siteName, accountId, token);
  SetStatus(L("LOGIN_SUCCESS_CONNECTING", "Giriş başarılı. Sunucuya bağlanılıyor..."), StatusColor::Success);
  Connect();
}

void SimpleLoginUI::Connect() {
  enteringGame_ = true;
  if (SceneLoader* loader = SceneLoader::Instance()) loader->LoadGameScene();
  Network::Current().StartClient(ConnectByUdp(GameServerAddress()));
}

void SimpleLoginUI::ConnectAgain() {
  SetLoginBusy(true);
  SetStatus(L("LOGIN_RECONNECTING", "Bağlantı koptu, yeniden bağlanılıyor..."), StatusColor::InProgress);
  After(1, [this] {
    SetLoginBusy(false);
    if (!Network::Current().IsClient()) Connect();
  });
}

void SimpleLoginUI::StartHostLocalTest() {
  const std::string_view name = Trim(usernameInput_->text());
  ClientLoginData& login = *ClientLoginData::Instance;
  login.playerName = name.empty() ? "Host" : std::string(name);
  login.accountId = 1;
  login.token.clear();
  Network::Current().Stop();
  Network::Current().StartHost();
}

// ---- The keyboard

// One can type at once; a saved session only waits for Return.
void SimpleLoginUI::ChooseField() {
  if (UsesSavedSession()) return Interface::Current().Select(nullptr);
  (usernameInput_->text().empty() ? usernameInput_ : passwordInput_)->Activate();
}

void SimpleLoginUI::PressLogin() {
  if (!IsBusy() && clientButton_->AcceptsInput()) clientButton_->Press();
}

void SimpleLoginUI::HandleKeys() {
  const Input& input = Input::Current();
  // In a field, Return is the field's.
  const Object* selected = Interface::Current().Selected();
  const bool isForButton = !selected || selected == &clientButton_->object();
  if (isForButton && (input.WentDown("Enter") || input.WentDown("KeypadEnter"))) PressLogin();
}

void SimpleLoginUI::OnFrame() {
  AnimateDrawer();
  HandleKeys();
}
