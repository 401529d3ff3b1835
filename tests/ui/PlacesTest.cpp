#include "TestScreen.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"
#include "ui/UiLayout.h"

namespace {

using Places = Screen;

TEST_F(Places, FollowFromAnchorsAndPivot) {
  UiRect& parent = UiRect::Add(canvas.rect(), "Window");
  parent.sizeDelta = {400, 200};
  UiRect& child = UiRect::Add(parent, "Child");
  EXPECT_EQ(child.Size(), (Vec2{100, 100}));
  EXPECT_EQ(child.LocalPosition(), (Vec2{0, 0}));

  // Over the right half, 10 away from its edges.
  child.anchorMin = {0.5f, 0};
  child.anchorMax = {1, 1};
  child.pivot = {0, 1};
  child.SetOffsets({10, 10}, {-10, -10});
  EXPECT_EQ(child.Size(), (Vec2{180, 180}));
  EXPECT_EQ(child.anchoredPosition, (Vec2{10, -10}));
  EXPECT_EQ(child.LocalPosition(), (Vec2{10, 90}));
  EXPECT_EQ(child.Area(), (Rect{{0, -180}, {180, 0}}));
  EXPECT_EQ(child.OffsetMax(), (Vec2{-10, -10}));

  // Only the pivot: the members stay, the element moves.
  child.pivot = {0.5f, 0.5f};
  EXPECT_EQ(child.anchoredPosition, (Vec2{10, -10}));
  EXPECT_EQ(child.LocalPosition(), (Vec2{110, -10}));

  parent.sizeDelta.x = 800;
  EXPECT_EQ(child.Size(), (Vec2{380, 180}));

  const Vec2 before = child.WorldPosition();
  child.SetWorldPosition(before + Vec2{7, -3});
  EXPECT_EQ(child.anchoredPosition, (Vec2{17, -13}));
  // Whoever moves the object itself is followed.
  child.object().SetPosition(before);
  EXPECT_EQ(child.WorldPosition(), before);
  EXPECT_EQ(child.anchoredPosition, (Vec2{10, -10}));
}

TEST_F(Places, TurnAndGrowAboutThePivot) {
  UiRect& child = UiRect::Add(canvas.rect(), "Child").Put({0, 0}, {0, 0}, {100, 50}, {20, 10});
  child.object().SetLocalScale({2, 2});
  child.object().SetLocalRotation(90);
  const auto corners = child.WorldCorners();
  EXPECT_EQ(corners[0], (Vec2{100, 50}));
  EXPECT_EQ(corners[2], (Vec2{80, 90}));
  EXPECT_EQ(child.FromScreen({80, 90}), (Vec2{20, 10}));
}

TEST_F(Places, ScaleWithTheScreen) {
  struct Case {
    Vec2 screen;
    UiCanvas::Scaling scaling;
    Vec2 reference;
    float factor;
  };
  const Case cases[] = {
      {{1920, 1080}, UiCanvas::Scaling::Match, {1920, 1080}, 1},
      {{1280, 720}, UiCanvas::Scaling::Match, {1920, 1080}, 2.0f / 3},
      {{3440, 1440}, UiCanvas::Scaling::Match, {1920, 1080}, std::sqrt(3440.0f / 1920 * 1440 / 1080)},
      {{5120, 1440}, UiCanvas::Scaling::Match, {1920, 1080}, 1.6f},
      {{3440, 1440}, UiCanvas::Scaling::Expand, {1920, 1080}, 4.0f / 3},
      {{1280, 720}, UiCanvas::Scaling::Expand, {1920 / 1.5f, 1080 / 1.5f}, 1},
      {{1280, 720}, UiCanvas::Scaling::Constant, {1920, 1080}, 2},
  };
  canvas.factor = 2;
  UiRect& corner = UiRect::Add(canvas.rect(), "Corner").Put({1, 1}, {1, 1}, {0, 0}, {30, 30});
  for (const Case& each : cases) {
    input.screenSize = each.screen;
    canvas.scaling = each.scaling;
    canvas.reference = each.reference;
    EXPECT_NEAR(canvas.ScaleFactor(), each.factor, 1e-5);
    EXPECT_NEAR(canvas.rect().Size().x, each.screen.x / each.factor, 0.01);
    EXPECT_NEAR(corner.WorldCorners()[2].x, each.screen.x, 0.01);
    EXPECT_NEAR(corner.ScreenArea().Width(), 30 * each.factor, 0.01);
  }
}

UiLabel& AddText(UiRect& parent, std::string text) {
  UiLabel& label = UiRect::Add(parent, "Text").object().Add<UiLabel>();
  label.text = std::move(text);
  return label;
}

TEST_F(Places, ColumnsKnowTheHeightOfWrappedTextAtOnce) {
  UiRect& column = UiRect::Add(canvas.rect(), "Column");
  column.sizeDelta = {200, 0};
  UiGroup& group = column.object().Add<UiGroup>();
  group.spacing = 5;
  group.padding = {10, 20, 10, 30};
  group.stretchesHeight = false;
  column.object().Add<UiFitContent>().height = true;
  UiLabel& words =
      AddText(column, "Wer über das Meer fährt, braucht einen langen Atem und ein dichtes Schiff.");
  UiLabel& hidden = AddText(column, "hidden");
  hidden.object().SetActive(false);
  UiLabel& last = AddText(column, "Ende");
  Interface::Current().LayOutNow(column.object());

  const float height = words.PreferredHeight(180);
  EXPECT_GT(words.Layout().lines.size(), 2u);
  EXPECT_EQ(words.rect().Size(), (Vec2{180, height}));
  EXPECT_NEAR(column.Size().y, 30 + height + 5 + last.PreferredSize().y + 20, 0.01);
  EXPECT_NEAR(last.rect().anchoredPosition.y, -30 - height - 5 - last.PreferredSize().y / 2, 0.01);

  // Switched off, it leaves all in its place.
  group.SetEnabled(false);
  const Vec2 place = last.rect().anchoredPosition;
  words.text = "short";
  Interface::Current().LayOutNow(column.object());
  EXPECT_EQ(last.rect().anchoredPosition, place);
}

TEST_F(Places, RowsShareTheirRoom) {
  UiRect& row = UiRect::Add(canvas.rect(), "Row");
  row.sizeDelta = {400, 40};
  UiGroup& group = row.object().Add<UiGroup>();
  group.direction = UiGroup::Direction::Row;
  group.stretchesWidth = false;
  const auto add = [&row](float least, float preferred, float flexible) -> UiRect& {
    UiRect& rect = UiRect::Add(row, "Cell");
    UiLayoutItem& item = rect.object().Add<UiLayoutItem>();
    item.least.x = least;
    item.preferred.x = preferred;
    item.flexible.x = flexible;
    return rect;
  };
  UiRect& a = add(50, 100, 0);
  UiRect& b = add(50, 100, 3);
  UiRect& c = add(0, 100, 1);
  Interface::Current().LayOutNow(row.object());
  EXPECT_EQ(a.Size(), (Vec2{100, 40}));
  EXPECT_EQ(b.Size(), (Vec2{175, 40}));
  EXPECT_EQ(c.LocalPosition().x, 200 - 125 / 2.0f);
  // Half of what lies between the least and the preferred is missing.
  row.sizeDelta.x = 200;
  Interface::Current().LayOutNow(row.object());
  EXPECT_EQ(a.Size().x, 75);
  EXPECT_EQ(c.Size().x, 50);
  // Children that keep their size stand where the alignment says.
  group.setsWidth = group.setsHeight = false;
  group.alignment = {1, 0};
  row.sizeDelta = {400, 100};
  a.sizeDelta = b.sizeDelta = c.sizeDelta = {20, 20};
  Interface::Current().LayOutNow(row.object());
  EXPECT_EQ(c.LocalPosition(), (Vec2{190, -40}));
}

TEST_F(Places, GridsFillRowsFromTheUpperLeft) {
  Object& object = UiRect::Add(canvas.rect(), "Grid").object();
  object.Get<UiRect>()->sizeDelta = {100, 10};
  UiGrid& grid = object.Add<UiGrid>();
  grid.cell = {30, 20};
  grid.spacing = {5, 2};
  object.Add<UiFitContent>().height = true;
  for (int i = 0; i < 5; ++i) UiRect::Add(*object.Get<UiRect>(), "Cell");
  Interface::Current().LayOutNow(object);
  const UiRect& last = *object.children()[4]->Get<UiRect>();
  EXPECT_EQ(last.anchoredPosition, (Vec2{35 + 15, -22 - 10}));  // three in the first row
  EXPECT_EQ(object.Get<UiRect>()->Size().y, 42);
  grid.columns = 2;
  Interface::Current().LayOutNow(object);
  EXPECT_EQ(last.anchoredPosition, (Vec2{15, -44 - 10}));
}

}  // namespace
