#include "game/accounts/ClientLoginData.h"
#include "game/accounts/SimpleLoginUI.h"
#include "game/server/VersionGate.h"
#include "ui/TestScreen.h"

namespace {

struct LoginScreen : Screen {
  LoginScreen() { scene.RegisterScene("Login", BuildLoginScene); }
  void Open() {
    scene.Load("Login");
    Frame();
  }
  std::string TextOf(std::string_view name) {
    for (UiLabel* label : scene.All<UiLabel>()) {
      for (const Object* at = &label->object(); at; at = at->parent()) {
        if (at->name() == name) return label->text;
      }
    }
    return "(no such object)";
  }
};

TEST_F(LoginScreen, TellsOnceWhyTheLastGameEnded) {
  ClientLoginData::Instance->farewell = "Hesabına başka bir cihazdan giriş yapıldı.";
  Open();
  EXPECT_EQ(TextOf("StatusText"), "Hesabına başka bir cihazdan giriş yapıldı.");
  Open();
  EXPECT_EQ(TextOf("StatusText"), "");
}

TEST_F(LoginScreen, OffersTheUpdateInPlaceOfTheGame) {
  VersionGate::MarkUpdateRequired("9.5");
  Open();
  EXPECT_EQ(TextOf("ClientButton"), "GÜNCELLE");
  EXPECT_THAT(TextOf("StatusText"), testing::HasSubstr("9.5"));
}

}  // namespace
