// What the player sets, from the window to the game and back after a restart.
#include "base/Files.h"
#include "common/windows/UIAudioManager.h"
#include "engine/Preferences.h"
#include "game/platform/DisplaySettings.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/platform/SettingsMenuV2.h"
#include "game/sea/ScreenFrameManager.h"
#include "render/Picture.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"
#include "ui/Interface.h"
#include "ui/TestScreen.h"

namespace {

using Page = SettingsMenuV2::Page;

SettingsMenuV2& Menu() {
  return *Scene::Current().First<SettingsMenuV2>();
}

// The row that begins with these words.
Object& Row(std::string_view words) {
  for (const UiLabel* label : Scene::Current().All<UiLabel>()) {
    if (label->text == words && label->object().name() == "Name") return *label->object().parent();
  }
  throw std::runtime_error(fmt::format("no row is named {}", words));
}

}  // namespace

TEST(Settings, HoldAtOnceAndAfterARestart) {
  const TemporaryFolder folder;
  const auto play = [&folder](const auto& what) {
    Program program({.dataFolder = folder.path(),
                     .resourceFolders = {CORVANE_SOURCE_DIR "/build/art", CORVANE_SOURCE_DIR "/content"}});
    program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
    ComeToSea("Ali");
    what(program);
  };
  const auto expect = [](const Program& program) {
    EXPECT_EQ(program.frameRateLimit, 30);
    EXPECT_EQ(Interface::Current().scale, 1.5f);
    EXPECT_FALSE(Picture::Current().isSynchronised);
    EXPECT_FALSE(DisplaySettings::IsFullScreen());
    EXPECT_FALSE(DisplaySettings::ShowsFog());
    EXPECT_EQ(UIAudioManager::EffectsVolume(), 0);
    EXPECT_FLOAT_EQ(UIAudioManager::Ambience.Heard(), 0.25f);
  };
  play([&](Program& program) {
    Menu().Show(Page::Graphics);
    Row("Ekran modu").FindBelow("Option1")->Get<UiButton>()->Press();
    Row("FPS sınırı").FindBelow("Option0")->Get<UiButton>()->Press();
    Row("Dikey senkron").GetBelow<UiToggle>()->Set(false);
    Row("Bulut sisi").GetBelow<UiToggle>()->Set(false);
    Row("Arayüz boyutu").GetBelow<UiSlider>()->Set(4);
    Sail(0.1);
    Menu().Show(Page::Sound);
    Row("Efekt sesleri").GetBelow<UiToggle>()->Set(false);
    Row("Ortam seviyesi").GetBelow<UiSlider>()->Set(5);
    expect(program);
  });
  play([&](Program& program) {
    expect(program);
    Menu().Show(Page::Graphics);
    OnScreen<UiButton>("Reset").Press();
    OnScreen<UiButton>("Yes").Press();
    EXPECT_EQ(program.frameRateLimit, 60);
    EXPECT_EQ(Interface::Current().scale, 1);
    EXPECT_TRUE(Picture::Current().isFullScreen);
    EXPECT_EQ(UIAudioManager::EffectsVolume(), 0) << "that is on another page";
  });
}

class AtSea : public Screen {
 protected:
  AtSea() { ComeToSea("Ali"); }
};

TEST(Keys, AreTheDefaultOnesWhereAFileNamesNone) {
  Program program({});
  const Program::Use use(program);
  Input::Current().namedKeys = {"F5"};
  for (const auto& [action, key] :
       {std::pair("Repair", "Warp"), std::pair("Attack", "Ş"), std::pair("Boarding", "F5")})
    program.preferences.SetText(std::string("KeyBind_") + action, key);
  EXPECT_EQ(SettingsControlsUI::GetSavedKey("Repair"), "Q") << "no keyboard has what the file says";
  EXPECT_EQ(SettingsControlsUI::GetSavedKey("Attack"), "Ş");
  EXPECT_EQ(SettingsControlsUI::GetSavedKey("Boarding"), "F5");
}

TEST_F(AtSea, AnActionGetsAnotherKey) {
  Menu().Show(Page::Keys);
  Frames(2);
  const UiRect& repair = *Row("Tamir et").FindBelow("Key")->Get<UiRect>();
  Click(repair);
  Key("Escape");
  EXPECT_TRUE(Menu().IsOpen()) << "the key stays, and so does the window";
  EXPECT_EQ(SettingsControlsUI::GetSavedKey("Repair"), "Q");

  // A quick hand, or a slow machine: the whole click in one frame.
  input.PressButton(0);
  input.ReleaseButton(0);
  Frame();
  input.PressKey("KeypadEnter");
  EXPECT_FALSE(SettingsControlsUI::WentDown("Repair")) << "it is only chosen";
  Frame();
  input.ReleaseKey("KeypadEnter");
  EXPECT_EQ(repair.object().GetBelow<UiLabel>()->text, "Num Enter");
  input.PressKey("KeypadEnter");
  EXPECT_TRUE(SettingsControlsUI::WentDown("Repair"));
}

TEST_F(AtSea, TheWindowOutlivesTheFrameOfThePlayArea) {
  ScreenFrameManager::ApplyFrame(2);
  Menu().Show(Page::Graphics);
  OnScreen<UiButton>("Reset").Press();
  OnScreen<UiButton>("Yes").Press();
  Frame();
  EXPECT_EQ(ScreenFrameManager::Chosen(), ScreenFrameManager::kNone);
  EXPECT_TRUE(Menu().IsOpen());
}

// At every scale each window, and each button of the play screen, lies on the smallest screen, whole.
TEST_F(AtSea, EverythingFitsAtEveryScale) {
  input.screenSize = {1280, 720};
  const Rect screen = {{}, input.screenSize};
  for (int percent = 50; percent <= 200; percent += 25) {
    DisplaySettings::SetScalePercent(percent);
    Frame();
    for (const UiButton* button : scene.All<UiButton>()) {
      if (!button->object().IsBelow(*scene.FindByName("Hud")) || button->object().GetUpwards<KitWindow>())
        continue;
      const Rect area = button->rect().ScreenArea();
      EXPECT_EQ(area.Intersection(screen), area) << button->object().PathInTree() << " at " << percent;
    }
    for (KitWindow* window : scene.All<KitWindow>()) {
      window->Open();
      Frame();
      if (!window->IsOpen()) continue;  // it has its days
      const Object* frame = scene.FindByName(window->TypeName())->FindBelow("Window");
      for (const UiRect* part : {frame->Get<UiRect>(), frame->FindBelow("TitleBar")->Get<UiRect>()}) {
        const Rect area = part->ScreenArea();
        EXPECT_EQ(area.Intersection(screen), area) << window->TypeName() << " at " << percent;
        if (percent > 100) continue;
        const Rect hull = OnScreen<UiRect>("HpBarBackground").ScreenArea();
        EXPECT_GE(area.min.y, hull.max.y) << window->TypeName() << " hides how the ship fares";
      }
      window->Close();
    }
  }
}
