// The uniform look of windows: pictures by name, and controls that are made or restyled with them.
//
//   UiButton& buy = UiKit::Btn("Buy", body, HudUi::L("Satın Al", "Buy"), UiKit::Variant::Success,
//                              {*this, [this] { Buy(); }});
//
// Everything accepts null and then does nothing; missing pictures leave the element plain.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "ui/UiDropdown.h"
#include "ui/UiImage.h"
#include "ui/UiTextField.h"

struct UiKit {
  enum class Variant { Normal, Primary, Danger, Success, Coin };

  static constexpr Color Title = {0.95f, 0.86f, 0.60f, 1};
  static constexpr Color Text = {0.92f, 0.95f, 1.00f, 1};
  static constexpr Color Sub = {0.60f, 0.68f, 0.80f, 1};
  static constexpr Color Ink = {0.25f, 0.14f, 0.02f, 1};  // on polished brass

  // Whether the kit's pictures are there. Without them no window is built.
  static bool Ready();
  // "HudV2/Kit/" and the name; null when it is missing.
  static SpritePtr S(std::string_view name);
  static std::string_view SpriteFor(Variant variant);
  static void Set(UiImage* image, std::string_view sprite, bool sliced = true);

  // How far a thing has come into view after a share of its time: fast at first, then ever slower.
  static float EaseOut(float share);

  // ---- New elements
  static UiImage& Img(std::string name, UiRect& parent, std::string_view sprite = {},
                      bool takesPointer = false);
  static UiLabel& Txt(std::string name, UiRect& parent, std::string text, float size, Color color,
                      TextAlign align = {});
  // Without an action or a text when these are empty.
  static UiButton& Btn(std::string name, UiRect& parent, std::string text, Variant variant = Variant::Normal,
                       OwnedCall onClick = {}, float fontSize = 15);
  // A field with a hint for what belongs there; `onEnter` may be empty.
  static UiTextField& Input(std::string name, UiRect& parent, std::string hint, OwnedCall onEnter = {},
                            float fontSize = 16);
  // One of several of which one is chosen. The chosen one has a brass rim and a golden label.
  static UiButton& Tab(std::string name, UiRect& parent, std::string text, OwnedCall onClick = {},
                       float fontSize = 15);
  static void Choose(UiButton* tab, bool isChosen);
  // How much is behind a tab of a column, at its right end. The tab's own text moves to the left.
  static UiLabel& Counter(UiButton& tab);
  // Fills its parent; what it shows goes into `content` of the result.
  static UiScroll& Scroll(std::string name, UiRect& parent);

  // ---- Elements that are there
  static void StyleButton(UiButton* button, Variant variant = Variant::Normal);
  static void StyleScrollbar(UiScrollbar* bar);
  static void StyleScroll(UiScroll* scroll);
  static void StyleInput(UiTextField* field);
  static void StyleDropdown(UiDropdown* dropdown);
  static void StyleSlider(UiSlider* slider);
};

// Scales a button softly while it is pointed at or pressed.
class SmoothButton : public Component, public HandlesHover, public HandlesPress {
 public:
  void OnDisable() override;
  void OnFrame() override;
  void OnPointerEnter(const PointerEvent&) override;
  void OnPointerExit(const PointerEvent&) override;
  void OnPointerDown(const PointerEvent&) override;
  void OnPointerUp(const PointerEvent&) override;

 private:
  bool AcceptsInput() const;
  float target_ = 1, current_ = 1;
  bool over_ = false;
};

// Lets the wheel glide over a scroll view; notches that come meanwhile add up. Whoever else moves the content
// ends the glide.
class SmoothScroll : public Component, public HandlesWheel {
 public:
  void OnAfterFrame() override;
  void OnWheel(const PointerEvent& event) override;

 private:
  static constexpr float kIdle = -1;
  float target_ = kIdle;
  Vec2 place_;  // of the content, when the glide last moved it
};
