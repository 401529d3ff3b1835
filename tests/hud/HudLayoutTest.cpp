// The play screen as its player arranges it.
#include "common/windows/KitWindow.h"
#include "common/windows/MenuWindowGroup.h"
#include "engine/Preferences.h"
#include "game/hud/HudConfigManager.h"
#include "game/platform/SettingsMenuV2.h"
#include "game/sea/ZoomSliderStyle.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"
#include "ui/UiImage.h"
#include "ui/UiSlider.h"

namespace {

class ArrangedScreen : public Screen {
 protected:
  ArrangedScreen() { Build(); }
  // Anew, as after a start.
  void Build() {
    canvas.object().DestroyChildren();
    if (auto* layout = HudLayout::Instance()) canvas.object().Remove(*layout);
    if (auto* editor = HudConfigManager::Instance()) canvas.object().Remove(*editor);
    Add("MinimapPanel", {1, 1}, {-14, -96}, {250, 262}).object().Add<MovablePanel>("minimap", "", "");
    Object& hotbar = Add("HotbarPanel", {0.5f, 0}, {0, 94}, {600, 84}).object();
    hotbar.Add<MovablePanel>("hotbar", "", "");
    hotbar.Add<UiGroup>().direction = UiGroup::Direction::Row;
    Add("Bars", {0.5f, 0}, {0, 180}, {600, 50}).object().Add<MovablePanel>("bars", "", "");
    Add("Chat", {0, 0}, {12, 12}, {460, 252}).object().Add<MovablePanel>("chat", "", "");
    ZoomSliderStyle::AddTo(canvas.rect());
    HudLayout::AddTo(canvas.rect());
    HudConfigManager::AddTo(canvas.rect());
    Frame();
  }
  UiRect& Add(const char* name, Vec2 corner, Vec2 place, Vec2 size) {
    UiRect& rect = UiRect::Add(canvas.rect(), name).Put(corner, corner, place, size);
    rect.object().Add<UiImage>();
    return rect;
  }
  Rect AreaOf(const char* name) { return OnScreen<UiRect>(name).ScreenArea(); }
  void Drag(const char* panel, Vec2 way) {
    const Vec2 from = AreaOf(panel).Center();
    Press(from);
    MoveTo(from + way);
    Release();
  }
  HudConfigManager& editor() { return *HudConfigManager::Instance(); }
};

class Chart : public KitWindow {
  TitlePair Title() const override { return {"Harita", "Chart"}; }
  Vec2 Size() const override { return {300, 300}; }
  void BuildContent(UiRect&) override {}
};

TEST_F(ArrangedScreen, IsTheSameAfterAStartAndAtAnotherResolution) {
  const Rect home = AreaOf("MinimapPanel");
  editor().StartConfiguring();
  Frame();
  Drag("MinimapPanel", {-1600, 0});
  Drag("HotbarPanel", {0, 500});
  Key("Enter");
  EXPECT_FALSE(HudConfigManager::IsConfiguring());
  const Rect moved = AreaOf("MinimapPanel");
  EXPECT_FLOAT_EQ(moved.min.x, home.min.x - 1600);

  Build();
  EXPECT_NEAR(AreaOf("MinimapPanel").min.x, moved.min.x, 0.01);
  EXPECT_NEAR(AreaOf("HotbarPanel").min.y, 594, 0.01);
  input.screenSize = {3440, 1440};
  Frame();
  const float scale = canvas.ScaleFactor();
  EXPECT_NEAR(AreaOf("MinimapPanel").min.x, moved.min.x * scale, 0.1) << "as far from the left edge";
  EXPECT_NEAR(1440 - AreaOf("MinimapPanel").max.y, (1080 - moved.max.y) * scale, 0.1);

  HudLayout::Instance()->ResetAll();
  input.screenSize = {1920, 1080};
  Build();
  EXPECT_EQ(AreaOf("MinimapPanel").min, home.min);
}

TEST_F(ArrangedScreen, KeepsThePlacesOfOlderVersions) {
  const Rect home = AreaOf("MinimapPanel");
  program.preferences.Delete("HudPanelPos_hands");
  const std::pair<const char*, float> saved[] = {
      {"x", -500}, {"y", -96}, {"mouse_x", -300}, {"mouse_y", -96}};
  for (const auto& [value, number] : saved)
    program.preferences.SetFloat(std::string("HudPanelPos_minimap_") + value, number);
  for (int start = 0; start < 2; ++start) {
    Build();
    EXPECT_NEAR(AreaOf("MinimapPanel").min.x, home.min.x - 286, 0.01);
    EXPECT_EQ(program.preferences.GetFloat("HudPanelPos_minimap_fingers_x"), -500);
  }
}

TEST_F(ArrangedScreen, TheZoomMovesWithoutZoomingAndStaysWhole) {
  const auto& slider = *scene.First<UiSlider>();
  const float zoom = slider.value();
  editor().StartConfiguring();
  Frame();
  Drag("ZoomSlider", {500, -500});
  Key("Enter");
  EXPECT_EQ(slider.value(), zoom);
  const Rect area = AreaOf("ZoomSlider"), screen = {{}, input.screenSize};
  EXPECT_EQ(area.Intersection(screen), area);
}

TEST_F(ArrangedScreen, TakesBackWhatThePlayerDoesNotWant) {
  const Rect usual = AreaOf("MinimapPanel");
  HudLayout::SetMinimapSide(HudLayout::Side::Other);
  const Rect home = AreaOf("MinimapPanel");
  editor().StartConfiguring();
  Frame();
  EXPECT_EQ(AreaOf("MinimapPanel").min, usual.min);
  Drag("MinimapPanel", {-100, -50});
  Drag("MinimapPanel", {-100, -50});
  editor().Undo();
  EXPECT_NEAR(AreaOf("MinimapPanel").min.x, usual.min.x - 100, 0.01);
  Key("Escape");
  EXPECT_FALSE(HudConfigManager::IsConfiguring());
  EXPECT_EQ(AreaOf("MinimapPanel").min, home.min) << "on the side that he has chosen";
}

TEST_F(ArrangedScreen, TurnsARowIntoAColumn) {
  const auto direction = [this] { return OnScreen<UiGroup>("HotbarPanel").direction; };
  editor().StartConfiguring();
  Frame();
  Press(AreaOf("OrientationToggle").Center() + Vec2{8, 4});  // where the frame of the bars above is as well
  Release();
  EXPECT_EQ(direction(), UiGroup::Direction::Column);
  Key("Escape");
  Build();
  EXPECT_EQ(direction(), UiGroup::Direction::Column);
}

TEST_F(ArrangedScreen, EachPressOfEscapeClosesOneLayerAndTheLastOpensTheSettings) {
  auto& settings = SettingsMenuV2::AddTo(scene);
  auto& chart = scene.Add("Chart").Add<Chart>();
  chart.Open();
  editor().StartConfiguring();
  Frame();
  Key("Escape");
  EXPECT_FALSE(HudConfigManager::IsConfiguring());
  EXPECT_TRUE(chart.IsOpen());
  Key("Escape");
  EXPECT_FALSE(chart.IsOpen() || settings.IsOpen());
  Key("Escape");
  EXPECT_TRUE(settings.IsOpen());
  Key("Escape");
  EXPECT_FALSE(settings.IsOpen());
}

TEST_F(ArrangedScreen, HasTwoSides) {
  const Rect map = AreaOf("MinimapPanel"), bar = AreaOf("HotbarPanel");
  HudLayout::SetMinimapSide(HudLayout::Side::Other);
  HudLayout::SetBarsSide(HudLayout::Bars::Left);
  EXPECT_FLOAT_EQ(AreaOf("MinimapPanel").min.x, 1920 - map.max.x);
  EXPECT_FLOAT_EQ(AreaOf("HotbarPanel").min.x, 150);
  EXPECT_GT(AreaOf("Chat").min.y, AreaOf("Bars").max.y);
  HudLayout::SetBarsSide(HudLayout::Bars::Right);
  EXPECT_FLOAT_EQ(AreaOf("HotbarPanel").max.x, 1900);
  HudLayout::ResetToDefault();
  EXPECT_EQ(AreaOf("MinimapPanel").min, map.min);
  EXPECT_EQ(AreaOf("HotbarPanel").min, bar.min);
}

TEST_F(ArrangedScreen, ShowsOneMenuAtATime) {
  scene.Add("Group").Add<MenuWindowGroup>();
  auto &first = scene.Add("First").Add<Chart>(), &second = scene.Add("Second").Add<Chart>();
  second.Open();
  Frame();
  first.Open();
  Frame();
  EXPECT_TRUE(first.IsOpen());
  EXPECT_FALSE(second.IsOpen());
}

}  // namespace
