#include "common/windows/KitLayer.h"

#include "common/localization/HudUi.h"
#include "ui/Interface.h"

KitLayer& KitLayer::Over(UiRect& window, std::string title, Vec2 size) {
  constexpr float kBar = 34;
  // Another finger may rest on something in the window, which would open a second box when it has stayed.
  Interface::Current().ForgetPresses(window.object());
  UiImage& cover = UiKit::Img("Layer", window, {}, true);
  cover.color = {0.01f, 0.02f, 0.05f, 0.65f};
  cover.rect().Stretch(5, 5, 5, 5);
  auto& layer = cover.object().Add<KitLayer>();
  layer.onEscape.Subscribe(layer, [&layer] { layer.Close(); });
  UiImage& box = UiKit::Img("Box", cover.rect(), "win_bg", true);
  box.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {0, -kBar / 2}, size);
  UiRect& bar = UiKit::Img("Bar", box.rect(), "win_title").rect();
  bar.anchorMin = {0, 1};
  bar.anchorMax = {1, 1};
  bar.SetOffsets({0, -1}, {0, kBar - 1});
  UiLabel& name =
      UiKit::Txt("Title", bar, std::move(title), 16, UiKit::Title, {TextSide::Left, TextHeight::Glyphs});
  name.rect().Stretch(14, 0, 44, 0);
  UiButton& close =
      UiKit::Btn("CloseLayer", bar, "", UiKit::Variant::Normal, {layer, [&layer] { layer.Close(); }});
  close.rect().Put({1, 0.5f}, {1, 0.5f}, {-4, 0}, {26, 26});
  close.target->pointerMargins = {-8, -6, -4, -6};  // for fingers
  UiKit::Set(close.object().Get<UiImage>(), "close", false);
  layer.body = UiRect::Add(box.rect(), "Body").Stretch(14, 14, 14, 12);
  return layer;
}

KitLayer& KitLayer::Ask(UiRect& window, std::string title, std::string question, std::string yes,
                        UiKit::Variant look, OwnedCall onYes) {
  KitLayer& layer = Over(window, std::move(title), {480, 190});
  UiLabel& text = UiKit::Txt("Question", *layer.body, std::move(question), 16, UiKit::Text,
                             {TextSide::Center, TextHeight::Middle});
  text.style.wraps = true;
  text.style.minSize = 11;
  text.rect().Stretch(0, 54, 0, 0);
  const auto button = [&layer](const char* name, std::string label, UiKit::Variant variant, float side) {
    UiButton& made = UiKit::Btn(name, *layer.body, std::move(label), variant, {}, 16);
    made.rect().Put({0.5f, 0}, {0.5f - side / 2, 0}, {6 * side, 0}, {180, 42});
    return &made;
  };
  button("No", HudUi::L("Vazgeç", "Cancel"), UiKit::Variant::Normal, -1)->onClick.Subscribe(layer, [&layer] {
    layer.Close();
  });
  button("Yes", std::move(yes), look, 1)
      ->onClick.Subscribe(*onYes.owner, [&layer, call = std::move(onYes.call)] {
        layer.Close();
        call();
      });
  return layer;
}
