#include "base/Numbers.h"
#include "common/windows/HudElements.h"
#include "common/windows/UiKit.h"
#include "engine/Settings.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/view/LoginScreenshotCarousel.h"
#include "game/accounts/view/RuntimePathInputUI.h"
#include "game/accounts/view/SceneLoader.h"
#include "game/accounts/view/SimpleLoginUI.h"
#include "game/accounts/view/SkullAnimator.h"
#include "game/server/VersionGate.h"
#include "net/Network.h"
#include "support/OnScreen.h"
#include "ui/Interface.h"
#include "ui/TestScreen.h"

using testing::HasSubstr;

namespace {

const std::string kToken(64, 'a');

// A website that gives one answer to everything.
struct Website : HttpClient {
  HttpAnswer answer;
  std::vector<HttpRequest> requests;

  Later<HttpAnswer> Send(HttpRequest request) override {
    requests.push_back(std::move(request));
    const Later<HttpAnswer> later;
    Program::Current().Post([later, given = answer] {
      later.Deliver(given);
      later.Arrived();
    });
    return later;
  }
};

struct LoginScreen : Screen {
  LoginScreen() {
    scene.RegisterScene("Login", BuildLoginScene);
    program.http = std::unique_ptr<HttpClient>(&website);
  }
  ~LoginScreen() override { (void)program.http.release(); }

  void Open() {
    scene.Load("Login");
    Frames(70);  // until the form has come in
  }
  UiRect& Element(std::string_view name) { return OnScreen<UiRect>(name); }
  std::string TextOf(std::string_view name) {
    const UiLabel* label = Element(name).object().GetBelow<UiLabel>();
    return label ? label->text : "(no text)";
  }
  std::string Status() { return TextOf("StatusText"); }
  UiTextField& Field(std::string_view name) { return *Element(name).object().Get<UiTextField>(); }
  void Type(std::string_view field, const std::string& text) {
    Click(Element(field));
    input.Type(text);
    Frame();
  }
  static void List(const std::string& name, int32_t id) {
    SavedAccountStore::Upsert(name, "", id, kToken, true);
  }

  Website website;
};

TEST_F(LoginScreen, TellsOnceWhyTheLastGameEnded) {
  ClientLoginData::Instance->farewell = "Hesabına başka bir cihazdan giriş yapıldı.";
  Open();
  EXPECT_EQ(Status(), "Hesabına başka bir cihazdan giriş yapıldı.");
  Open();
  EXPECT_EQ(Status(), "");
}

TEST_F(LoginScreen, OffersTheUpdateInPlaceOfTheGame) {
  VersionGate::MarkUpdateRequired("9.5");
  Open();
  EXPECT_EQ(TextOf("ClientButton"), "GÜNCELLE");
  EXPECT_THAT(Status(), HasSubstr("9.5"));
  // Between two builds of one version the numbers say nothing.
  VersionGate::MarkUpdateRequired(std::string(VersionGate::OwnVersion));
  Open();
  EXPECT_THAT(Status(), HasSubstr("sunucuyla uyuşmuyor"));
}

TEST_F(LoginScreen, IsFilledInWithoutAMouse) {
  Open();
  input.Type("Ali");
  Frame();
  Key("Enter");
  EXPECT_TRUE(Field("PasswordInput").IsSelected());
  Key("Enter");
  EXPECT_EQ(Status(), "Şifre boş olamaz.");
  EXPECT_TRUE(website.requests.empty());
  input.Type("yanlis");
  Frame();
  // Return still signs in after a click on the box.
  Click(Element("RememberMe"));
  website.answer = {401, R"({"error":"Kullanıcı adı veya şifre yanlış."})", {}};
  Key("Enter");
  Frames(3);
  EXPECT_EQ(Status(), "Giriş başarısız: Kullanıcı adı veya şifre yanlış.");
  // The next key writes over the wrong password.
  EXPECT_EQ(Field("PasswordInput").SelectedText(), "yanlis");
}

TEST_F(LoginScreen, SavedAccountsNeedTheirPasswordOnlyWhenTheWebsiteSaysSo) {
  List("Ali", 7);
  Open();
  Click(Element("DrawerTab"));
  Frames(30);

  website.answer = {503, "<h1>busy</h1>", {}};
  Click(Element("Account_0"));
  Frames(3);
  EXPECT_THAT(Status(), HasSubstr("ulaşılamadı"));
  EXPECT_EQ(Field("PasswordInput").text(), SimpleLoginUI::MaskedPassword);

  website.answer = {401, "{}", {}};
  Click(Element("Account_0"));
  Frames(3);
  EXPECT_THAT(Status(), HasSubstr("Şifreni gir"));
  EXPECT_EQ(Field("UsernameInput").text(), "Ali");
  EXPECT_EQ(Field("PasswordInput").text(), "");
  EXPECT_EQ(TextOf("Status"), "Şifre gerekli");
}

TEST_F(LoginScreen, SendsNoSessionToAnotherWebsite) {
  program.settings.Set("website", "https://corvane.example");
  SavedAccountStore::SaveRememberMe(true, "Ali", "", 7, kToken);
  program.settings.Set("website", "http://stranger.example");
  Open();
  website.answer = {200, R"({"user":{"id":7,"username":"Ali"}})", {}};
  Click(Element("ClientButton"));
  Frames(3);
  for (const HttpRequest& request : website.requests)
    EXPECT_THAT(request.headers, testing::Not(HasSubstr(kToken))) << request.address;
}

TEST_F(LoginScreen, ForgetsOnlyTheAccountWhoseCrossWasPressed) {
  for (int i = 1; i < 4; ++i) List("Kaptan " + std::to_string(i), i);
  Open();
  Click(Element("DrawerTab"));
  Frames(30);
  const Vec2 cross = Element("Account_0").object().FindBelow("Remove")->Get<UiRect>()->ScreenArea().Center();
  Click(cross - Vec2{30, 0});
  EXPECT_EQ(SavedAccountStore::ListedCount(), 3u);
  EXPECT_TRUE(website.requests.empty()) << "who misses it does not sign in";
  for (int i = 0; i < 2; ++i) Click(cross - Vec2{20, 0}), Frames(10);
  EXPECT_EQ(SavedAccountStore::ListedCount(), 2u) << "a double click forgets one";
}

TEST_F(LoginScreen, ListsTheAccountOfTheForm) {
  for (int i = 1; i < 6; ++i) List("Kaptan " + std::to_string(i), i);
  Open();
  auto& login = *scene.First<SimpleLoginUI>();
  website.answer = {200, R"({"user":{"id":9,"username":"Zeynep"}})", {{"Set-Cookie", "session=" + kToken}}};
  Type("UsernameInput", "zeynep@deniz.example");
  Type("PasswordInput", "gizli");
  login.SaveCurrentAccount();
  Frames(3);
  EXPECT_THAT(Status(), HasSubstr("Zeynep"));
  EXPECT_EQ(SavedAccountStore::ListedCount(), 6u);

  // There is no room for a seventh, but always for a known one.
  login.SaveCurrentAccount();
  EXPECT_THAT(Status(), HasSubstr("Zeynep"));
  Field("UsernameInput").Set("Kemal");
  login.SaveCurrentAccount();
  EXPECT_THAT(Status(), HasSubstr("En fazla 6"));

  website.answer.body = R"({"user":{"id":9,"username":"Zeynep","banned":true}})";
  Field("UsernameInput").Set("Zeynep");
  Field("PasswordInput").Set("gizli");
  login.LoginAndConnect();
  Frames(3);
  EXPECT_THAT(Status(), HasSubstr("yasaklandı"));
}

TEST_F(LoginScreen, KnowsWhoComesBackFromTheGame) {
  const std::string name = "Zeynep Yıldırımoğlu";
  program.settings.Set("connect", "127.0.0.1:9");  // nobody is there
  Open();
  website.answer = {
      200, R"({"user":{"id":9,"username":")" + name + R"("}})", {{"Set-Cookie", "session=" + kToken}}};
  Type("UsernameInput", name);
  Type("PasswordInput", "gizli");
  Click(Element("ClientButton"));
  Frames(3);
  Network::Current().Stop();
  Open();
  EXPECT_EQ(Field("UsernameInput").text(), name) << "his ship's name is shorter";
}

TEST_F(LoginScreen, IsCoveredWhileTheGameLoads) {
  SceneLoader::Start(program);
  Open();
  SceneLoader::Instance()->LoadGameScene();
  const auto coversAll = [this] {
    return Interface::Current().HitsAt({10, 10}).front()->name() == "Background";
  };
  Frames(14, 0.1);
  EXPECT_TRUE(coversAll());
  // No connection came about: the form is there again, and can be used.
  Frames(12, 0.1);
  EXPECT_EQ(scene.First<LoadingScreenUI>(), nullptr);
}

TEST_F(LoginScreen, ShowsItsPicturesInTurn) {
  auto& carousel = scene.Add("Carousel").Add<LoginScreenshotCarousel>();
  UiImage& image = HudUi::Img("Picture", canvas.rect(), {}, {1, 1, 1, 0.8f});
  carousel.displayImage = image;
  for (const char* name : {"btn", "btn_red", "btn_gold"}) carousel.screenshots.push_back(UiKit::S(name));
  carousel.autoAdvance = true;
  Frame();
  carousel.ShowPrevious();
  // Pressed again in the middle of the change.
  Frame(0.05);
  carousel.ShowPrevious();
  Frames(20);
  EXPECT_EQ(image.sprite, carousel.screenshots[1]);
  EXPECT_FLOAT_EQ(image.color.a, 0.8f);
  Frames(45, 0.1);
  EXPECT_EQ(carousel.CurrentIndex(), 1);
  Frames(5, 0.1);
  EXPECT_EQ(carousel.CurrentIndex(), 2);
}

TEST_F(LoginScreen, PlaysFramesInTheirMode) {
  using Mode = SkullAnimator::AnimationMode;
  const auto play = [this](Mode mode) {
    Object& object = HudUi::Img("Skull", canvas.rect(), {}, {}).object();
    auto& skull = object.Add<SkullAnimator>();
    for (const char* name : {"btn", "btn_red", "btn_gold"}) skull.frames.push_back(UiKit::S(name));
    skull.animMode = mode;
    skull.fps = 10;
    skull.StartAnimation();
    std::string shown;
    for (int i = 0; i < 7; ++i) {
      const auto at = std::ranges::find(skull.frames, object.Get<UiImage>()->sprite);
      shown += static_cast<char>('0' + (at - skull.frames.begin()));
      Frame(0.1001);
    }
    return shown;
  };
  EXPECT_EQ(play(Mode::Loop), "0120120");
  EXPECT_EQ(play(Mode::PingPong), "0121012");
  EXPECT_EQ(play(Mode::Once), "0122222");
}

using PhotoDialog = Screen;

TEST_F(PhotoDialog, AnswersOnce) {
  auto& dialog = scene.Add("RuntimePathInput").Add<RuntimePathInputUI>();
  std::vector<std::string> answers;
  const auto ask = [&] { dialog.Show([&](const std::string& path) { answers.push_back(path); }); };
  ask();
  Frame();
  input.Type(" C:\\foto.png ");
  Frame();
  Key("Enter");
  dialog.OnConfirm();
  EXPECT_FALSE(dialog.IsOpen());
  ask();
  Frame();
  dialog.Close();
  Frame();
  EXPECT_THAT(answers, testing::ElementsAre("C:\\foto.png", ""));
}

}  // namespace
