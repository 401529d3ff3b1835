#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/LabelTexts.h"
#include "common/localization/LanguagePickers.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/HudElements.h"
#include "common/windows/MobileControls.h"
#include "common/windows/TooltipUI.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Process.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/FlagDatabase.h"
#include "game/accounts/MobileSession.h"
#include "game/accounts/view/LoginScreenFX.h"
#include "game/accounts/view/LoginScreenshotCarousel.h"
#include "game/accounts/view/SimpleLoginUI.h"
#include "game/server/VersionGate.h"

namespace {

constexpr Vec2 kPanelAt = {170, -404}, kPanelSize = {420, 468};
constexpr float kMargin = 34, kFieldWidth = kPanelSize.x - 2 * kMargin;
constexpr Color kLinkColor = {0.62f, 0.78f, 0.98f, 1};

// From the panel's upper left corner. Buttons grow from their middle.
UiRect& At(UiRect& rect, float x, float y, float width, float height) {
  return rect.Put({0, 1}, {0.5f, 0.5f}, {x + width / 2, -y - height / 2}, {width, height});
}

// A web page, by the setting that names it.
std::string PageAddress(std::string_view setting, const std::string& otherwise = {}) {
  const std::string address(Trim(Program::Current().settings.Text(setting, otherwise)));
  const bool isWhole = address.empty() || address.starts_with("http://") || address.starts_with("https://");
  return isWhole ? address : "https://" + address;
}

// One of the website's own pages, in the language of the game.
std::string SitePage(std::string_view path) {
  return Format("{0}/{1}#{2}", WebsiteAddress(), path, kLanguageCodes[static_cast<size_t>(HudUi::Lang())]);
}

// Fills the screen whatever its shape: the longer side of the picture is cut.
class CoversScreen : public Component {
 public:
  void OnAfterFrame() override {
    constexpr Vec2 kPicture = {1920, 1080};
    UiRect& rect = *Sibling<UiRect>();
    const Vec2 screen = rect.Parent()->Size();
    rect.sizeDelta = kPicture * std::max(screen.x / kPicture.x, screen.y / kPicture.y);
  }
};

void BuildScenery(UiRect& screen, LoginScreenFX& effects) {
  UiImage& picture = UiKit::Img("Background", screen);
  picture.sprite = Sprites::Load("Login/background");
  picture.object().Add<CoversScreen>();
  effects.background = picture.rect();
  UiImage& logo = UiKit::Img("Logo", screen);
  logo.keepsAspect = true;
  logo.rect().Put({0, 1}, {0.5f, 0.5f}, {kPanelAt.x + kPanelSize.x / 2, -226}, {400, 345});
  effects.logo = logo.rect();
}

void BuildLanguagePicker(UiRect& screen) {
  UiDropdown& languages = UiDropdown::Add(screen, "Languages");
  UiKit::StyleDropdown(&languages);
  languages.rect().Put({1, 1}, {1, 1}, {-24, -24}, {170, 38});
  if (MobileControls::Enabled()) languages.rowHeight = 44;
  languages.object().Add<LanguageDropdownUI>().flags = FlagDatabase::OfLanguages();
}

}  // namespace

void SimpleLoginUI::OnCreate() {
  UiRect& screen = *Sibling<UiRect>();
  apiClient_ = object().GetOrAdd<CorvaneApiClient>();
  auto& effects = object().Add<LoginScreenFX>();
  BuildScenery(screen, effects);

  // The drawer lies below the panel and comes in with it.
  UiRect& form = UiRect::Add(screen, "Form").Stretch();
  effects.panel = form;
  UiImage& panel = UiKit::Img("LoginPanel", form, "win_bg", true);
  panel.rect().Put({0, 1}, {0, 1}, kPanelAt, kPanelSize);
  BuildForm(panel.rect());
  BuildSavedAccountsPanel(form, panel.rect());

  UiLabel& version = UiKit::Txt("Version", screen, "v" + std::string(VersionGate::OwnVersion), 18,
                                {1, 1, 1, 0.6f}, {TextSide::Right, TextHeight::Bottom});
  version.rect().Put({1, 0}, {1, 0}, {-12, 8}, {300, 30});
  BuildLanguagePicker(screen);
  LoginScreenshotCarousel::AddTo(screen);
  TooltipUI::AddTo(screen);

  const SavedAccountStore::Remembered remembered = SavedAccountStore::LoadRememberMe();
  rememberMe_->SetSilently(remembered.on);
  // Whoever comes back from the game need not write the name again.
  const std::string& name = remembered.name.empty() ? ClientLoginData::Instance->identity : remembered.name;
  usernameInput_->SetSilently(name);
  if (const auto entry = SavedAccountStore::Find(name); entry && entry->HasSession()) ShowSavedSession(entry);

  const std::string farewell = std::exchange(ClientLoginData::Instance->farewell, {});
  ShowGreeting(farewell);
  if (MobileSession::ConsumePendingReconnect() && !VersionGate::UpdateRequired()) ConnectAgain();
  if (LocalizationManager* manager = LocalizationManager::Instance()) {
    manager->onLanguageChanged.Subscribe(*this, [this] {
      RefreshSavedAccountsPanel();
      if (IsBusy()) return;
      ShowGreeting({});
      ChooseField();
    });
  }
}

void SimpleLoginUI::ShowGreeting(std::string_view farewell) {
  if (!VersionGate::UpdateRequired()) return SetStatus(farewell, StatusColor::Error);
  const std::string required = VersionGate::RequiredVersion();
  const std::string text =
      required == VersionGate::OwnVersion
          ? LocalizationManager::L("LOGIN_OTHER_BUILD",
                                   "Oyunun sunucuyla uyuşmuyor (sürüm {0}). Güncelle'ye bas.")
          : LocalizationManager::L("LOGIN_UPDATE_REQUIRED",
                                   "Oyunun güncel değil (sürümün {0}, gereken {1}). Güncelle'ye bas.");
  SetStatus(FormatOrRaw(text, VersionGate::OwnVersion, required), StatusColor::Error);
}

void SimpleLoginUI::BuildForm(UiRect& panel) {
  BuildFields(panel);
  BuildRememberMe(panel);
  BuildLoginButton(panel);
  BuildPages(panel);
  UiButton& host = UiKit::Btn("HostButton", panel, "Host", UiKit::Variant::Normal,
                              {*this, [this] { StartHostLocalTest(); }});
  host.object().SetActive(false);
}

void SimpleLoginUI::BuildFields(UiRect& panel) {
  const auto field = [&](std::string name, std::string_view icon, std::string hint, float y) {
    UiTextField& input = UiTextField::Add(panel, std::move(name));
    At(input.rect(), kMargin, y, kFieldWidth, 48);
    UiKit::StyleInput(&input);
    input.label->style.size = input.placeholder->style.size = 18;
    input.placeholder->text = std::move(hint);
    LiveText::Track(*input.placeholder);
    UiImage& picture = HudUi::Img("Icon", input.rect(), icon, {1, 1, 1, 1});
    picture.rect().Put({0, 0.5f}, {0, 0.5f}, {11, 0}, {26, 26});
    if (UiRect* area = input.label->rect().Parent()) area->Stretch(50, 0, 10, 0);
    return Ref<UiTextField>(input);
  };
  usernameInput_ = field("UsernameInput", "Icons/icon_user", HudUi::L("Kullanıcı adı", "Username"), 36);
  passwordInput_ = field("PasswordInput", "Icons/icon_lock", HudUi::L("Şifre", "Password"), 98);
  passwordInput_->isPassword = true;
  for (const Ref<UiTextField>& input : {usernameInput_, passwordInput_}) {
    input->onChange.Subscribe(*this, [this](const std::string&) {
      // The player has been there.
      if (!openedPage_.empty() && statusText_->text.ends_with(openedPage_)) SetStatus("");
    });
  }
  usernameInput_->onChange.Subscribe(*this, [this](const std::string& text) {
    if (sessionEntry_ && !EqualIgnoreCase(Trim(text), sessionEntry_->name)) DropSavedSession();
  });
  passwordInput_->onChange.Subscribe(*this, [this](const std::string& text) {
    if (text != MaskedPassword) sessionEntry_ = nullptr;
  });
  usernameInput_->onSubmit.Subscribe(*this, [this](const std::string&) {
    if (passwordInput_->text().empty())
      passwordInput_->Activate();
    else
      PressLogin();
  });
  passwordInput_->onSubmit.Subscribe(*this, [this](const std::string&) { PressLogin(); });
}

void SimpleLoginUI::BuildRememberMe(UiRect& panel) {
  rememberMe_ = UiToggle::Add(panel, "RememberMe");
  UiKit::Set(dynamic_cast<UiImage*>(rememberMe_->target.Get()), "toggle_box", false);
  UiKit::Set(dynamic_cast<UiImage*>(rememberMe_->mark.Get()), "toggle_check", false);
  rememberMe_->mark->rect().Stretch(-2, -2, -2, -2);
  rememberMe_->colors.hovered = {1.12f, 1.1f, 1.02f, 1};
  rememberMe_->colors.pressed = {0.85f, 0.85f, 0.85f, 1};
  At(rememberMe_->rect(), kMargin, 162, 24, 24);
  rememberMe_->onChange.Subscribe(*this, [this](bool) { ChooseField(); });
  // The words belong to the box: they can be pressed as well.
  UiLabel& remember = UiKit::Txt("Label", rememberMe_->rect(), "", 15, UiKit::Text);
  remember.rect().Put({1, 0.5f}, {0, 0.5f}, {10, 0}, {150, 28});
  remember.isPointerTarget = true;
  remember.style.minSize = 12;
  LocalizedText::Track(remember, "LOGIN_REMEMBER_ME", "Beni Hatırla");
}

void SimpleLoginUI::BuildLoginButton(UiRect& panel) {
  const bool isOutdated = VersionGate::UpdateRequired();
  UiButton& login =
      UiKit::Btn("ClientButton", panel, HudUi::L("Giriş Yap", "Log In"), UiKit::Variant::Success, {}, 21);
  At(login.rect(), kMargin, 208, kFieldWidth, 54);
  clientButton_ = login;
  login.onClick.Subscribe(*this, [this, isOutdated] {
    if (isOutdated)
      OpenPage(PageAddress("downloadUrl", WebsiteAddress()));
    else
      LoginAndConnect();
  });
  if (isOutdated)
    LocalizedText::Track(*login.object().GetBelow<UiLabel>(), "LOGIN_UPDATE_BUTTON", "GÜNCELLE");

  UiLabel& status =
      UiKit::Txt("StatusText", panel, "", 14, UiKit::Text, {TextSide::Center, TextHeight::Middle});
  status.style.minSize = 10;
  status.style.wraps = true;
  status.style.readsTags = false;  // the website writes here, too
  At(status.rect(), kMargin - 10, 266, kFieldWidth + 20, 54);
  statusText_ = status;
}

// All that the website does for the player.
void SimpleLoginUI::BuildPages(UiRect& panel) {
  UiLabel& forgot = UiKit::Txt("ForgotPasswordButton", panel, HudUi::L("Şifremi unuttum", "Forgot password"),
                               14, kLinkColor, {TextSide::Right, TextHeight::Middle});
  At(forgot.rect(), kMargin + kFieldWidth - 160, 160, 160, 28);
  forgot.isPointerTarget = true;
  forgot.pointerMargins = {0, -8, -8, -8};  // for fingers
  forgot.style.minSize = 11;
  UiButton& forgotButton = forgot.object().Add<UiButton>();
  forgotButton.target = forgot;
  forgotButton.colors.hovered = {1.25f, 1.2f, 1.02f, 1};
  forgotButton.onClick.Subscribe(
      *this, [this] { OpenPage(PageAddress("forgotPasswordUrl", SitePage("forgot-password"))); });

  UiImage& rule = UiKit::Img("Rule", panel);
  rule.color = {1, 1, 1, 0.1f};
  At(rule.rect(), kMargin, 324, kFieldWidth, 1);
  UiButton& create =
      UiKit::Btn("RegisterButton", panel, HudUi::L("Yeni hesap aç", "Create account"), UiKit::Variant::Normal,
                 {*this, [this] { OpenPage(PageAddress("registerUrl", SitePage("register"))); }}, 16);
  At(create.rect(), kMargin, 334, kFieldWidth, 42);
  // To be typed where no browser opens.
  const std::string page = PageAddress("registerUrl", SitePage("register"));
  UiLabel& address = UiKit::Txt("RegisterAddress", panel, page.substr(0, page.find('#')), 13, UiKit::Sub,
                                {TextSide::Center, TextHeight::Middle});
  address.style.minSize = 9;
  At(address.rect(), kMargin, 378, kFieldWidth, 20);
  BuildLinks(panel, 404);
}

void SimpleLoginUI::BuildLinks(UiRect& panel, float y) {
  struct Page {
    std::string name, title, address;
    std::string_view icon;
    std::string host = {};
  };
  std::vector<Page> pages = {
      {"WebsiteButton", "Corvane", PageAddress("websiteUrl", WebsiteAddress()), "Icons/icon_map",
       WebsiteHost()},
      {"DiscordButton", "Discord", PageAddress("discordUrl"), "Icons/icon_chat"},
      {"YoutubeButton", "YouTube", PageAddress("youtubeUrl"), "Icons/icon_spy"},
      {"FacebookButton", "Facebook", PageAddress("facebookUrl"), "Icons/GroupButton"},
      {"InstagramButton", "Instagram", PageAddress("instagramUrl"), "Icons/icon_photo"},
  };
  std::erase_if(pages, [](const Page& page) { return page.address.empty(); });
  constexpr float kStep = 52;
  float x = -kStep * static_cast<float>(pages.size() - 1) / 2;
  for (const Page& page : pages) {
    UiButton& button = HudUi::Btn(page.name, panel, "corner_button", {1, 1, 1, 1},
                                  {*this, [this, page] { OpenPage(page.address); }});
    button.rect().Put({0.5f, 1}, {0.5f, 0.5f}, {x, -y - 22}, {44, 44});
    button.object().Add<SmoothButton>();
    button.object().Add<ItemTooltipTrigger>().SetContent(page.title, page.host);
    HudUi::Img("Icon", button.rect(), page.icon, {1, 1, 1, 1})
        .rect()
        .Put({0.5f, 0.5f}, {0.5f, 0.5f}, {}, {24, 24});
    x += kStep;
  }
}

void SimpleLoginUI::OpenPage(const std::string& address) {
  // Written out too, for whoever has to go there by hand.
  SetStatus(HudUi::L("Tarayıcında devam et:", "Continue in your browser:") + "\n" + address);
  // A double click means one page.
  constexpr double kSecondsToNotice = 1.5;
  const double now = Clock::Current().RealTime();
  const bool isOpening = address == openedPage_ && now < openedAt_ + kSecondsToNotice;
  openedPage_ = address;
  openedAt_ = now;
  if (!isOpening) OpenInBrowser(address);
}

void BuildLoginScene(Scene& scene) {
  if (!Program::Current().showsInterface) return;
  scene.Build("Login", [](Object& object) {
    object.Add<UiRect>();
    UiCanvas& canvas = object.Add<UiCanvas>();
    canvas.takesPointer = true;
    canvas.least.y = 900;  // the panel's lower edge
    object.Add<SimpleLoginUI>();
  });
}
