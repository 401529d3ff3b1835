#include "common/windows/KitWindow.h"

#include "common/localization/LocalizationManager.h"
#include "common/windows/AlphaMaskRaycastFilter.h"
#include "common/windows/InputBlocker.h"
#include "common/windows/WindowDrag.h"
#include "engine/Sounds.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"

namespace {

class TestWindow : public KitWindow {
 public:
  std::string told;
  Ref<UiTextField> field;

 protected:
  TitlePair Title() const override { return {"Liman", "Harbour"}; }
  Vec2 Size() const override { return {400, 300}; }
  void BuildContent(UiRect& body) override {
    told += "build ";
    Section(body, "Gemi", "Ship", 4, 6, 0);
    field = UiTextField::Add(body, "Name");
  }
  void OnOpened() override { told += "opened "; }
  void Tick() override { told += "tick "; }
};

class Windows : public Screen {
 protected:
  Windows() {
    Sounds::Current().asked.SubscribeForever(
        [this](const SoundRequest& sound) { heard += sound.clip + ' '; });
  }
  TestWindow& AddWindow() { return scene.Add("Window").Add<TestWindow>(); }
  std::string heard;
};

TEST_F(Windows, OpenAndCloseAsOneExpects) {
  TestWindow& a = AddWindow();
  TestWindow& b = AddWindow();
  a.Close();
  a.Open();
  a.Open();
  b.Open();
  EXPECT_EQ(KitWindow::OpenCount(), 2);
  EXPECT_EQ(heard, "SFX/menu_open SFX/menu_open SFX/menu_open ");
  EXPECT_EQ(a.told, "build opened opened ");
  const std::string described = scene.Describe();
  EXPECT_THAT(described, testing::HasSubstr("Title (-17, 17) UiRect{338x34} UiLabel{\"Liman\"}"));
  EXPECT_THAT(described, testing::HasSubstr("UiLabel{\"GEMİ\"}"));

  // Writing, Escape only leaves the field.
  a.field->Activate();
  Frame();
  Key("Escape");
  EXPECT_EQ(KitWindow::OpenCount(), 2);
  Frame();
  a.told.clear();
  Key("Escape");
  EXPECT_EQ(KitWindow::OpenCount(), 0);
  EXPECT_EQ(KitWindow::LastEscFrame(), program.clock.FrameNumber());
  EXPECT_EQ(a.told, "");

  // Its canvas goes with the scene: it no longer counts as open.
  a.Open();
  canvas.object().Destroy();
  EXPECT_EQ(KitWindow::OpenCount(), 0);
}

TEST_F(Windows, AreBuiltAnewInAnotherLanguage) {
  TestWindow& window = AddWindow();
  window.Open();
  window.Close();
  scene.Add("Localization").Add<LocalizationManager>().SetLanguage(GameLanguage::English);
  window.Open();
  EXPECT_EQ(window.told, "build opened build opened ");
}

TEST_F(Windows, AreDraggedButNotLost) {
  input.screenSize = {3840, 2160};  // two pixels for a unit
  TestWindow& window = AddWindow();
  window.Open();
  const UiRect& frame = *scene.FindByName("TestWindow")->Find("Window")->Get<UiRect>();
  const UiRect& bar = *frame.object().Find("TitleBar")->Get<UiRect>();
  const Vec2 grip = bar.ScreenArea().min + Vec2{20, 20};
  Press(grip);
  MoveTo(grip + Vec2{20, -10});
  EXPECT_EQ(frame.anchoredPosition, (Vec2{10, -15}));
  MoveTo({3839, 2159});
  EXPECT_NEAR(bar.ScreenArea().min.x, 3840 - 160, 0.01);
  EXPECT_NEAR(bar.ScreenArea().max.y, 2160, 0.01);
  // Back from beyond the edge it hangs where it was taken.
  MoveTo(grip + Vec2{-100, -30});
  EXPECT_NEAR(Distance(bar.ScreenArea().min, grip - Vec2{120, 50}), 0, 0.01);
  MoveTo({3839, 2159});
  Release();

  // A narrower screen would hide it.
  window.Close();
  input.screenSize = {1000, 2000};
  window.Open();
  EXPECT_LT(bar.ScreenArea().min.x, 960);
}

TEST_F(Windows, ComeToTheFrontWhereTheyArePressed) {
  AddWindow().Open();
  AddWindow().Open();
  const auto frameOf = [this](size_t place) -> UiRect& {
    return *canvas.object().children()[place]->Find("Window")->Get<UiRect>();
  };
  UiRect &below = frameOf(0), &above = frameOf(1);
  above.anchoredPosition += {100, 40};
  Click(below.object().Find("TitleBar")->Get<UiRect>()->ScreenArea().min + Vec2{30, 17});
  EXPECT_EQ(&frameOf(1), &below);
  Click(above.ScreenArea().max - Vec2{20, 20});
  EXPECT_EQ(&frameOf(1), &above);
}

TEST_F(Windows, KeepOpenWhileEscapeClosesAList) {
  TestWindow& window = AddWindow();
  window.Open();
  UiDropdown& list = UiDropdown::Add(OnScreen<UiRect>("Body"), "Language");
  list.SetOptions({"Türkçe", "English"});
  list.Open();
  Key("Escape");
  EXPECT_FALSE(list.IsOpen());
  EXPECT_TRUE(window.IsOpen());
  Key("Escape");
  EXPECT_FALSE(window.IsOpen());

  window.Open();
  list.Open();
  list.object().Destroy();
  EXPECT_FALSE(input.isTyping) << "the keys are free again";
}

TEST_F(Windows, StayWhereTheyArePinned) {
  UiRect& panel = UiRect::Add(canvas.rect(), "Tracker");
  panel.anchoredPosition = {50, 60};
  panel.object().Add<UiImage>();
  panel.object().Add<DraggablePanelLite>();
  ScreenPin& pin = ScreenPin::Attach(panel, "questtracker");
  Click(*panel.object().Find("PinButton")->Get<UiRect>());
  ASSERT_TRUE(pin.Locked());
  Press(panel.ScreenArea().Center());
  MoveTo({0, 0});
  Release();
  panel.anchoredPosition = {0, 0};
  Frame();
  EXPECT_EQ(panel.anchoredPosition, (Vec2{50, 60}));

  UiRect& next = UiRect::Add(canvas.rect(), "NextStart");
  EXPECT_TRUE(ScreenPin::Attach(next, "questtracker").Locked());
  EXPECT_EQ(next.anchoredPosition, (Vec2{50, 60}));

  next.Put({0.5f, 0.5f}, {0.5f, 0.5f}, {-900, 500}, {200, 100});
  next.object().Get<ScreenPin>()->ToggleLock();
  next.object().Get<ScreenPin>()->ToggleLock();
  next.object().Add<KeepFullyOnScreen>();
  for (const float scale : {2.0f, 1.0f}) {
    Interface::Current().scale = scale;
    Frames(2);
    const Rect area = next.ScreenArea();
    EXPECT_NEAR(area.min.x, 8 * canvas.ScaleFactor(), 0.1) << "its lock can be reached";
    EXPECT_NEAR(area.max.y, 1080 - 64 * canvas.ScaleFactor(), 0.1);
  }

  UiRect& lost = UiRect::Add(canvas.rect(), "Lost");
  lost.anchoredPosition = {-2000, 0};
  lost.object().Add<KeepFullyOnScreen>();
  Frame(1);
  EXPECT_NEAR(lost.ScreenArea().min.x, 8, 0.01);
}

TEST_F(Windows, ScrollSmoothlyByTheWheel) {
  UiScroll& scroll = UiKit::Scroll("List", canvas.rect());
  scroll.content->sizeDelta.y = 1080 + 900;
  input.mouse = {500, 500};
  Frame();
  for (int i = 0; i < 2; ++i) {
    input.wheel = -1;
    Frame();
  }
  EXPECT_GT(scroll.Position().y, 0.9);
  Frames(60);
  EXPECT_NEAR(scroll.Position().y, 0.8, 0.002);

  // A new list begins at its top, also while the old one glides.
  input.wheel = -1;
  Frame();
  scroll.SetPosition({0, 1});
  Frames(60);
  EXPECT_EQ(scroll.Position().y, 1);
}

TEST_F(Windows, LetThePointerThroughTheirHoles) {
  auto texture = std::make_shared<Texture>(2, 1, std::vector<uint8_t>{255, 255, 255, 26, 255, 255, 255, 25});
  UiImage& image =
      UiRect::Add(canvas.rect(), "Flag").Put({0, 0}, {0, 0}, {0, 0}, {100, 50}).object().Add<UiImage>();
  image.sprite = Sprite::Whole(texture);
  image.object().Add<AlphaMaskRaycastFilter>();
  MoveTo({25, 25});
  EXPECT_TRUE(UiPointer::IsOverUI());
  MoveTo({75, 25});
  EXPECT_FALSE(UiPointer::IsOverUI());
}

}  // namespace
