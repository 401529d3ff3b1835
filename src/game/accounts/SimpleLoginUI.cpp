#include "game/accounts/SimpleLoginUI.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Input.h"
#include "engine/Process.h"
#include "engine/Program.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/PlayerNames.h"
#include "game/hud/UiKit.h"
#include "game/localization/HudUi.h"
#include "game/localization/LocalizationManager.h"
#include "game/server/GameServerAddress.h"
#include "game/server/VersionGate.h"
#include "net/Network.h"
#include "ui/Interface.h"

namespace {

constexpr Vec2 kPanelAt = {170, -404}, kPanelSize = {420, 396};
constexpr float kMargin = 34, kWidth = kPanelSize.x - 2 * kMargin;

std::string L(std::string_view key, std::string_view turkish) { return LocalizationManager::L(key, turkish); }

// From the panel's upper left corner.
UiRect& At(UiRect& rect, float x, float y, float width, float height) { return rect.Put({0, 1}, {0, 1}, {x, -y}, {width, height}); }

// The moving logo: 90 pictures on sheets of five by five.
class LoginLogo : public Component {
 public:
  void OnCreate() override {
    constexpr float kAcross = 400, kUp = 345;
    for (int sheet = 0; sheet < 4; ++sheet) {
      const SpritePtr all = Sprites::Load("LoginLogoAnim/logo_sheet_" + std::to_string(sheet));
      if (!all) return;
      const Vec2 size = all->area.Size();
      for (float top = size.y; top >= kUp; top -= kUp) {
        for (float left = 0; left + kAcross <= size.x; left += kAcross) {
          auto frame = std::make_shared<Sprite>(*all);
          frame->area = {{left, top - kUp}, {left + kAcross, top}};
          frames_.push_back(std::move(frame));
        }
      }
    }
    frames_.resize(std::min<size_t>(frames_.size(), 90));
  }
  void OnFrame() override {
    if (frames_.empty()) return;
    const auto frame = static_cast<size_t>(Program::Current().clock.UnscaledTime() * 15);
    object().Get<UiImage>()->sprite = frames_[frame % frames_.size()];
  }

 private:
  std::vector<SpritePtr> frames_;
};

// Fills the screen whatever its shape: the longer side of the picture is cut.
class CoversScreen : public Component {
 public:
  void OnAfterFrame() override {
    constexpr Vec2 kPicture = {1920, 1080};
    UiRect& rect = *object().Get<UiRect>();
    const Vec2 screen = rect.Parent()->Size();
    rect.sizeDelta = kPicture * std::max(screen.x / kPicture.x, screen.y / kPicture.y);
  }
};

void BuildBackground(UiRect& screen) {
  UiImage& picture = UiKit::Img("Background", screen);
  picture.sprite = Sprites::Load("Login/background");
  picture.object().Add<CoversScreen>();
  UiImage& logo = UiKit::Img("Logo", screen);
  logo.object().Add<LoginLogo>();
  logo.rect().Put({0, 1}, {0, 1}, {kPanelAt.x + 10, -54}, {400, 345});
}

}  // namespace

// ---- The screen

void SimpleLoginUI::OnCreate() {
  UiRect& screen = *object().Get<UiRect>();
  BuildBackground(screen);
  apiClient_ = object().GetOrAdd<CorvaneApiClient>();
  UiImage& panel = UiKit::Img("Panel", screen, "win_bg");
  panel.rect().Put({0, 1}, {0, 1}, kPanelAt, kPanelSize);
  BuildForm(panel.rect());
  UiLabel& version = UiKit::Txt("Version", screen, "v" + std::string(VersionGate::OwnVersion), 18, {1, 1, 1, 0.6f},
                                {TextSide::Right, TextHeight::Bottom});
  version.rect().Put({1, 0}, {1, 0}, {-12, 8}, {300, 30});

  if (VersionGate::UpdateRequired()) {
    SetStatus(FormatOrRaw(L("LOGIN_UPDATE_REQUIRED", "Oyunun güncel değil (sürümün {0}, gereken {1}). Güncelle'ye bas."),
                          VersionGate::OwnVersion, VersionGate::RequiredVersion()),
              StatusColor::Error);
  }
  const SavedAccountStore::Remembered remembered = SavedAccountStore::LoadRememberMe();
  rememberMe_->SetSilently(remembered.on);
  if (const auto entry = remembered.on ? SavedAccountStore::Find(remembered.name) : nullptr; entry && entry->HasSession()) {
    ShowSavedSession(entry);
  } else {
    usernameInput_->SetSilently(remembered.name);
  }
  if (const std::string farewell = std::exchange(ClientLoginData::Instance->farewell, {}); !farewell.empty()) {
    SetStatus(farewell, StatusColor::Error);
  }
}

void SimpleLoginUI::BuildForm(UiRect& panel) {
  const auto field = [&](std::string name, std::string_view icon, std::string hint, float y) {
    UiTextField& input = UiTextField::Add(panel, std::move(name));
    At(input.rect(), kMargin, y, kWidth, 48);
    UiKit::StyleInput(&input);
    input.label->style.size = input.placeholder->style.size = 18;
    input.placeholder->text = std::move(hint);
    UiImage& picture = HudUi::Img("Icon", input.rect(), icon, {1, 1, 1, 1});
    picture.rect().Put({0, 0.5f}, {0, 0.5f}, {11, 0}, {26, 26});
    if (UiRect* area = input.label->rect().Parent()) area->Stretch(50, 0, 10, 0);
    return Ref<UiTextField>(input);
  };
  usernameInput_ = field("UsernameInput", "Icons/icon_user", HudUi::L("Kullanıcı adı", "Username"), 36);
  passwordInput_ = field("PasswordInput", "Icons/icon_lock", HudUi::L("Şifre", "Password"), 98);
  passwordInput_->isPassword = true;
  usernameInput_->onChange.Subscribe(*this, [this](const std::string& text) {
    if (!sessionEntry_ || EqualIgnoreCase(Trim(text), sessionEntry_->name)) return;
    sessionEntry_ = nullptr;
    passwordInput_->SetSilently("");
  });
  passwordInput_->onChange.Subscribe(*this, [this](const std::string& text) {
    if (text != MaskedPassword) sessionEntry_ = nullptr;
  });

  rememberMe_ = UiToggle::Add(panel, "RememberMe");
  UiKit::Set(dynamic_cast<UiImage*>(rememberMe_->target.Get()), "toggle_box", false);
  UiKit::Set(dynamic_cast<UiImage*>(rememberMe_->mark.Get()), "toggle_check", false);
  At(rememberMe_->rect(), kMargin, 162, 24, 24);
  UiLabel& remember = UiKit::Txt("RememberMeLabel", panel, L("LOGIN_REMEMBER_ME", "Beni Hatırla"), 15, UiKit::Text);
  At(remember.rect(), kMargin + 34, 160, 160, 28);

  const std::string action = VersionGate::UpdateRequired() ? L("LOGIN_UPDATE_BUTTON", "GÜNCELLE") : HudUi::L("Giriş Yap", "Sign in");
  UiButton& login = UiKit::Btn("ClientButton", panel, action, UiKit::Variant::Success,
                               [this] { LoginAndConnect(); }, 21);
  At(login.rect(), kMargin, 208, kWidth, 54);
  clientButton_ = login;
  UiLabel& status = UiKit::Txt("StatusText", panel, "", 14, UiKit::Text, {TextSide::Center, TextHeight::Middle});
  status.style.minSize = 10;
  status.style.wraps = true;
  At(status.rect(), kMargin, 266, kWidth, 40);
  statusText_ = status;

  UiButton& create = UiKit::Btn("RegisterButton", panel, HudUi::L("Yeni hesap aç", "Create account"), UiKit::Variant::Normal,
                                [] { OpenInBrowser(WebsiteAddress() + "/register"); }, 16);
  At(create.rect(), kMargin, 320, kWidth, 42);
  UiButton& host = UiKit::Btn("HostButton", panel, "Host", UiKit::Variant::Normal, [this] { StartHostLocalTest(); });
  host.object().SetActive(false);
}

void SimpleLoginUI::SetStatus(std::string_view message, StatusColor color) {
  constexpr Color kColors[] = {{1, 1, 1, 1}, {1, 0.35f, 0.35f, 1}, {0.45f, 0.95f, 0.45f, 1}, {1, 0.85f, 0.35f, 1}};
  statusText_->text = message;
  statusText_->color = kColors[static_cast<int>(color)];
}

void SimpleLoginUI::SetLoginBusy(bool busy) {
  isLoggingIn_ = busy;
  clientButton_->isInteractable = !busy;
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

void SimpleLoginUI::RequirePassword(const SavedAccountStore::Account& entry, std::string_view message) {
  sessionEntry_ = nullptr;
  usernameInput_->SetSilently(entry->name);
  passwordInput_->SetSilently("");
  passwordInput_->Activate();
  SetStatus(message, StatusColor::Error);
}

void SimpleLoginUI::QuickLogin(SavedAccountStore::Account entry) {
  if (isLoggingIn_ || enteringGame_ || !entry) return;
  const std::string expired = L("LOGIN_SAVED_EXPIRED",
                                "Bu hesabın kayıtlı oturumu artık geçerli değil (şifre değişmiş ya da süresi dolmuş). Şifreni gir.");
  const auto token = SavedAccountStore::GetToken(entry);
  if (!token) {
    SavedAccountStore::InvalidateSession(entry);
    return RequirePassword(entry, expired);
  }
  SetLoginBusy(true);
  SetStatus(L("LOGIN_IN_PROGRESS", "Giriş yapılıyor..."), StatusColor::InProgress);
  apiClient_->CheckSession(*token, [this, entry, expired, token = *token](MeResult result, std::optional<UserDto> user) {
    SetLoginBusy(false);
    if (result == MeResult::Ok && user) return EnterGame(entry->name, user->id, user->username, token);
    if (result == MeResult::SessionInvalid) {
      SavedAccountStore::InvalidateSession(entry);
      return RequirePassword(entry, expired);
    }
    SetStatus(L("LOGIN_SAVED_UNREACHABLE", WebsiteHost() + "'a ulaşılamadı. İnternet bağlantını kontrol edip tekrar dene."),
              StatusColor::Error);
  });
}

// ---- Signing in

void SimpleLoginUI::LoginAndConnect() {
  if (VersionGate::UpdateRequired()) return OpenInBrowser(WebsiteAddress());
  if (isLoggingIn_ || enteringGame_) return;
  if (UsesSavedSession()) return QuickLogin(sessionEntry_);
  const std::string identity(Trim(usernameInput_->text()));
  const std::string password = passwordInput_->text();
  if (identity.empty()) return SetStatus(L("LOGIN_USERNAME_EMPTY", "Kullanıcı adı boş olamaz."), StatusColor::Error);
  if (IsBlank(password)) return SetStatus(L("LOGIN_PASSWORD_EMPTY", "Şifre boş olamaz."), StatusColor::Error);
  SetLoginBusy(true);
  SetStatus(L("LOGIN_IN_PROGRESS", "Giriş yapılıyor..."), StatusColor::InProgress);
  apiClient_->Login(identity, password, [this, identity](bool ok, const std::string& message, std::optional<AuthResponse> reply) {
    SetLoginBusy(false);
    if (ok && reply && reply->user) return EnterGame(identity, reply->user->id, reply->user->username, reply->token);
    SetStatus(L("LOGIN_FAILED_PREFIX", "Giriş başarısız: ") + message, StatusColor::Error);
  });
}

void SimpleLoginUI::EnterGame(std::string_view identity, int32_t accountId, std::string_view siteName, std::string_view token) {
  const std::string_view name = IsBlank(siteName) ? identity : siteName;
  *ClientLoginData::Instance = {std::string(Utf16Prefix(name, kLongestPlayerName)), accountId, std::string(token)};
  SavedAccountStore::SaveRememberMe(rememberMe_->isOn(), identity, siteName, accountId, token);
  enteringGame_ = true;
  SetStatus(L("LOGIN_SUCCESS_CONNECTING", "Giriş başarılı. Sunucuya bağlanılıyor..."), StatusColor::Success);
  Network::Current().StartClient(ConnectByUdp(GameServerAddress()));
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

void SimpleLoginUI::OnFrame() {
  const Input& input = Input::Current();
  if (input.WentDown("Tab")) {
    if (usernameInput_->IsSelected() && !input.IsShiftHeld()) passwordInput_->Activate();
    else if (passwordInput_->IsSelected() && input.IsShiftHeld()) usernameInput_->Activate();
  }
  if (!input.WentDown("Enter") && !input.WentDown("KeypadEnter")) return;
  if (isLoggingIn_ || enteringGame_) return;
  if (usernameInput_->IsSelected() && passwordInput_->text().empty()) passwordInput_->Activate();
  else clientButton_->Press();
}

void BuildLoginScene(Scene& scene) {
  if (!Program::Current().showsInterface) return;
  scene.Build("Login", [](Object& object) {
    object.Add<UiRect>();
    object.Add<UiCanvas>().takesPointer = true;
    object.Add<SimpleLoginUI>();
  });
}
