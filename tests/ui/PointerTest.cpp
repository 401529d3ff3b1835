#include "TestScreen.h"
#include "ui/UiControl.h"
#include "ui/UiImage.h"
#include "ui/UiScroll.h"
#include "ui/UiTextField.h"

namespace {

// Writes down what it hears.
struct Ear : Component, HandlesHover, HandlesPress, HandlesClick {
  Ear(std::string& out, std::string name) : out_(out), name_(std::move(name)) {}
  void Note(std::string_view what) { out_ += name_ + std::string(what) + ' '; }
  void OnPointerEnter(const PointerEvent&) override { Note("enter"); }
  void OnPointerExit(const PointerEvent&) override { Note("exit"); }
  void OnPointerDown(const PointerEvent&) override { Note("down"); }
  void OnPointerUp(const PointerEvent&) override { Note("up"); }
  void OnPointerClick(const PointerEvent&) override { Note("click"); }
  std::string& out_;
  std::string name_;
};
struct DragEar : Ear, HandlesDrag {
  using Ear::Ear;
  void OnDragBegin(const PointerEvent&) override { Note("begin"); }
  void OnDrag(const PointerEvent&) override { Note("drag"); }
  void OnDragEnd(const PointerEvent&) override { Note("end"); }
};
struct DropEar : Component, HandlesDrop {
  explicit DropEar(std::string& out) : out_(out) {}
  void OnDrop(const PointerEvent& event) override { out_ += "drop:" + event.dragged->name() + ' '; }
  std::string& out_;
};

class Pointer : public Screen {
 protected:
  Object& AddBox(std::string name, Vec2 at, Vec2 size, Object* parent = nullptr) {
    UiRect& rect = UiRect::Add(parent ? *parent->Get<UiRect>() : canvas.rect(), std::move(name))
                       .Put({0, 0}, {0, 0}, at, size);
    rect.object().Add<UiImage>();
    return rect.object();
  }
  std::string Take() { return std::exchange(heard, {}); }
  std::string Hits(Vec2 at) {
    std::string names;
    for (const Object* object : Interface::Current().HitsAt(at)) names += object->name();
    return names;
  }
  std::string heard;
};

TEST_F(Pointer, TellsItsStoryInOrder) {
  Object& window = AddBox("W", {100, 100}, {200, 200});
  window.Add<Ear>(heard, "W");
  Object& slot = AddBox("S", {10, 10}, {50, 50}, &window);
  slot.Add<DragEar>(heard, "S");
  AddBox("T", {500, 100}, {50, 50}).Add<DropEar>(heard);

  MoveTo({120, 120});
  EXPECT_EQ(Take(), "Senter Wenter ");
  Press({120, 120});
  Release();
  EXPECT_EQ(Take(), "Sdown Sup Sclick ");
  Press({120, 120});
  MoveTo({126, 127});  // 9.2 pixels
  EXPECT_EQ(Take(), "Sdown ");
  MoveTo({128, 128});
  EXPECT_EQ(Take(), "Sbegin Sdrag ");
  MoveTo({510, 110});
  EXPECT_EQ(Take(), "Sexit Wexit Sdrag ");
  Release();
  EXPECT_EQ(Take(), "Sup drop:S Send ");
  // Beside the slot the window is pressed; let go elsewhere, it is no click.
  Press({250, 250});
  MoveTo({130, 130});
  Release();
  EXPECT_EQ(Take(), "Wenter Wdown Senter Wup ");
}

TEST_F(Pointer, FindsWhatIsOnTopAndOpenToIt) {
  Object& a = AddBox("a", {0, 0}, {100, 100});
  Object& b = AddBox("b", {0, 0}, {100, 100});
  Object& inner = AddBox("i", {0, 0}, {300, 100}, &b);
  EXPECT_EQ(Hits({50, 50}), "iba");
  // A canvas of its own goes up with its order, but is deaf without a hit-tester.
  UiCanvas& raised = a.Add<UiCanvas>();
  raised.hasOwnOrder = true;
  raised.order = 5;
  EXPECT_EQ(Hits({50, 50}), "ib");
  raised.takesPointer = true;
  EXPECT_EQ(Hits({50, 50}), "aib");
  raised.SetEnabled(false);
  EXPECT_EQ(Hits({50, 50}), "ib");

  EXPECT_EQ(Hits({150, 50}), "i");
  UiMask& mask = b.Add<UiMask>();
  EXPECT_EQ(Hits({150, 50}), "");
  mask.SetEnabled(false);
  UiFade& fade = b.Add<UiFade>();
  fade.alpha = 0;
  EXPECT_EQ(Hits({150, 50}), "i");
  fade.blocksPointer = false;
  EXPECT_EQ(Hits({150, 50}), "");
  fade.blocksPointer = true;
  inner.Get<UiImage>()->pointerMargins = {-20, 0, 260, 0};
  EXPECT_EQ(Hits({50, 50}), "b");
  EXPECT_EQ(Hits({-10, 50}), "i");

  EXPECT_FALSE(Interface::Current().IsPointerOver());
  input.fingers = {{.id = 3, .at = {20, 20}, .wentDown = true}};
  MoveTo({800, 800});
  EXPECT_FALSE(Interface::Current().IsPointerOver());
  EXPECT_TRUE(Interface::Current().IsPointerOver(3));
}

// The sea behind it would take it for a click of its own.
TEST_F(Pointer, AQuickClickStaysOnAButtonThatGoesWithIt) {
  const auto addButton = [this] {
    Object& box = AddBox("B", {0, 0}, {100, 40});
    box.Add<UiButton>().onClick.Subscribe(box, [&box] { box.Destroy(); });
    return Ref<Object>(box);
  };
  const Ref<Object> clicked = addButton();
  input.PressButton(0);
  input.ReleaseButton(0);
  MoveTo({50, 20});
  EXPECT_FALSE(clicked);
  EXPECT_TRUE(Interface::Current().IsPointerOver());
  MoveTo({50, 20});
  EXPECT_FALSE(Interface::Current().IsPointerOver());

  const Ref<Object> tapped = addButton();
  input.fingers = {{.id = 3, .at = {50, 20}, .wentDown = true, .wentUp = true}};
  MoveTo({800, 800});
  EXPECT_FALSE(tapped);
  EXPECT_TRUE(Interface::Current().IsPointerOver(3));
  input.fingers.clear();
  MoveTo({800, 800});
  EXPECT_FALSE(Interface::Current().IsPointerOver(3));
}

TEST_F(Pointer, ButtonsObeyGroupsAndHands) {
  Object& panel = AddBox("P", {0, 0}, {300, 300});
  Object& object = AddBox("B", {0, 0}, {100, 40}, &panel);
  UiButton& button = object.Add<UiButton>();
  button.target = object.Get<UiImage>();
  button.colors.normal = {1, 1, 1, 0};
  int presses = 0;
  button.onClick.Subscribe(button, [&presses] { ++presses; });
  MoveTo({800, 800});
  EXPECT_EQ(button.target->Tint(), button.colors.normal) << "at once, without a flash of white";
  Click({50, 20});
  EXPECT_EQ(presses, 1);
  MoveTo({50, 20});
  Frame(1);
  EXPECT_EQ(button.target->Tint(), button.colors.hovered);

  panel.Add<UiFade>().acceptsInput = false;
  Click({50, 20});
  EXPECT_FALSE(Send(panel, &HandlesClick::OnPointerClick, PointerEvent{}));
  EXPECT_TRUE(Send(object, &HandlesClick::OnPointerClick, PointerEvent{}));
  EXPECT_EQ(presses, 1);
  Frame(1);
  EXPECT_EQ(button.target->Tint(), button.colors.disabled);
  EXPECT_THAT(scene.Describe(&panel),
              testing::HasSubstr("B (0, 0) UiRect{100x40} UiImage{plain} UiButton{disabled}"));
  button.Press();
  EXPECT_EQ(presses, 2);
}

TEST_F(Pointer, AFingerThatStaysIsTheOtherButton) {
  struct OtherEar : Component, HandlesOtherClick {
    explicit OtherEar(std::string& out) : out_(out) {}
    void OnOtherClick() override { out_ += "other "; }
    std::string& out_;
  };
  Object& slot = AddBox("S", {0, 0}, {50, 50});
  slot.Add<Ear>(heard, "S");
  slot.Add<OtherEar>(heard);
  input.mouse = {20, 20};
  input.PressButton(1);
  Frame();
  input.ReleaseButton(1);
  Frame();
  EXPECT_EQ(Take(), "Senter Sdown Sup other ") << "and no click";
  MoveTo({800, 800});
  Take();

  const auto touch = [&](double seconds) {
    input.fingers = {{.id = 3, .at = {20, 20}, .wentDown = true}};
    Frame();
    input.fingers = {{.id = 3, .at = {22, 20}}};
    Frame(seconds);
    input.fingers = {{.id = 3, .at = {22, 20}, .wentUp = true}};
    Frame();
    input.fingers.clear();
    return Take();
  };
  EXPECT_EQ(touch(0.2), "Senter Sdown Sup Sclick Sexit ");
  EXPECT_EQ(touch(0.7), "Senter Sdown other Sup Sexit ");
}

TEST_F(Pointer, DragsAScrollViewByItsButtons) {
  UiScroll& scroll = UiScroll::Add(*AddBox("P", {100, 100}, {214, 300}).Get<UiRect>(), "List");
  scroll.content->sizeDelta.y = 1200;
  Object& object = AddBox("B", {0, 0}, {200, 1200}, &scroll.content->object());
  object.Add<Ear>(heard, "B");
  Frame();
  EXPECT_EQ(scroll.Position().y, 1);
  EXPECT_EQ(scroll.verticalBar->size, 0.25f);

  Press({200, 200});
  MoveTo({200, 212});
  MoveTo({200, 302});
  EXPECT_EQ(Take(), "Benter Bdown Bup ");
  EXPECT_NEAR(scroll.Position().y, 0.9, 1e-4);
  Release();
  Frames(120);
  EXPECT_EQ(Take(), "");
  EXPECT_LT(scroll.Position().y, 0.9);

  scroll.SetPosition({0, 0.5f});
  input.wheel = 1;
  Frame();
  EXPECT_NEAR(scroll.Position().y, 0.6, 1e-4);
  // Pulled beyond its end it comes back.
  scroll.SetPosition({0, 1});
  Press({200, 350});
  MoveTo({200, 330});
  MoveTo({200, 150});
  EXPECT_GT(scroll.Position().y, 1.02);
  Release();
  Frame(1);
  Frame(1);
  EXPECT_NEAR(scroll.Position().y, 1, 1e-4);

  object.Get<UiRect>()->sizeDelta.y = scroll.content->sizeDelta.y = 200;
  Frame();
  EXPECT_FALSE(scroll.verticalBar->object().IsActive());
}

TEST_F(Pointer, ADoubleClickEndsOnWhatItCloses) {
  Object& box = AddBox("B", {100, 100}, {100, 100});
  UiButton& button = box.Add<UiButton>();
  button.onClick.Subscribe(button, [&box] { box.SetActive(false); });
  Click(Vec2{150, 150});
  Press({150, 150});
  EXPECT_TRUE(Interface::Current().IsPointerOver()) << "the sea behind it was not meant";
  Release();
  Frame(0.5);
  Press({150, 150});
  EXPECT_FALSE(Interface::Current().IsPointerOver());
}

TEST_F(Pointer, ADoubleClickLeavesAloneWhatLayBehind) {
  AddBox("W", {0, 0}, {400, 400}).Add<Ear>(heard, "W");
  Object& question = AddBox("Q", {100, 100}, {100, 100});
  UiButton& yes = question.Add<UiButton>();
  yes.onClick.Subscribe(yes, [&question] { question.Destroy(); });
  MoveTo({150, 150});
  for (int i = 0; i < 2; ++i) Click(Vec2{150, 150});
  EXPECT_EQ(Take(), "Wenter ");
  Frame(0.5);
  for (int i = 0; i < 2; ++i) Click(Vec2{150, 150});
  EXPECT_EQ(Take(), "Wdown Wup Wclick Wdown Wup Wclick ");

  // What closes an open menu from beside it.
  Object& unseen = AddBox("U", {0, 0}, {400, 400});
  unseen.Get<UiImage>()->color.a = 0;
  UiButton& closes = unseen.Add<UiButton>();
  closes.onClick.Subscribe(closes, [&unseen] { unseen.Destroy(); });
  for (int i = 0; i < 2; ++i) Click(Vec2{350, 350});
  EXPECT_EQ(Take(), "Wexit Wenter Wdown Wup Wclick ");
}

TEST_F(Pointer, AFingerReadsScrollsAndRolls) {
  struct Hint : Component, ExplainsItself {
    bool HasHint() const override { return true; }
  };
  struct DraggedRow : DragEar, ExplainsItself {
    using DragEar::DragEar;
    bool HasHint() const override { return false; }
  };
  UiScroll& scroll = UiScroll::Add(*AddBox("P", {100, 100}, {214, 300}).Get<UiRect>(), "List");
  scroll.content->sizeDelta.y = 1200;
  AddBox("R", {0, 900}, {200, 300}, &scroll.content->object()).Add<DraggedRow>(heard, "R");
  UiTextField& field = UiTextField::Add(*scroll.content, "Field");
  field.rect().Put({0, 0}, {0, 0}, {0, 1000}, {200, 40});
  Object& hint = AddBox("H", {600, 100}, {100, 100});
  hint.Add<Ear>(heard, "H");
  hint.Add<Hint>();
  Frame();
  input.dotsPerInch = 400;  // 1.5 mm are 24 pixels
  const auto touch = [&](Vec2 from, Vec2 way, double seconds = 0.1) {
    input.fingers = {{.id = 3, .at = from, .wentDown = true}};
    Frame();
    input.fingers.front().at += way / 2;
    Frame(seconds);
    input.fingers.front().at += way / 2;
    Frame();
    input.fingers.front().wentUp = true;
    Frame();
    return Take();
  };
  EXPECT_EQ(touch({650, 150}, {15, 15}), "Henter Hdown Hup Hclick Hexit ");
  EXPECT_EQ(touch({650, 150}, {}, 0.7), "Henter Hdown Hup Hexit ") << "it was read";

  EXPECT_EQ(touch({200, 150}, {80, 20}), "Renter Rdown Rbegin Rdrag Rdrag Rup Rend Rexit ")
      << "across the list";
  EXPECT_EQ(scroll.Position().y, 1);
  const Vec2 onField = field.rect().ScreenArea().Center();
  touch(onField, {10, 80});
  EXPECT_LT(scroll.Position().y, 1);
  EXPECT_EQ(touch(field.rect().ScreenArea().Center(), {}), "") << "it only stops the list";
  EXPECT_FALSE(field.HasKeyboard());
  touch(field.rect().ScreenArea().Center(), {});
  EXPECT_TRUE(field.HasKeyboard());
}

TEST_F(Pointer, SlidersFollowIt) {
  UiSlider& slider = UiSlider::Add(canvas.rect(), "Volume");
  slider.rect().Put({0, 0}, {0, 0}, {0, 0}, {112, 20});
  slider.most = 10;
  slider.isWhole = true;
  std::vector<float> values;
  slider.onChange.Subscribe(slider, [&values](float value) { values.push_back(value); });
  slider.SetSilently(5);
  Press({6 + 71, 10});
  MoveTo({400, 10});
  Release();
  EXPECT_THAT(values, testing::ElementsAre(7, 10));
}

}  // namespace
