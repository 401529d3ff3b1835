#include "common/windows/HudElements.h"

#include "common/localization/LabelTexts.h"
#include "ui/UiControl.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"

SpritePtr HudUi::Sprite(std::string_view name) {
  return Sprites::Load("HudV2/" + std::string(name));
}

UiImage& HudUi::Img(std::string name, UiRect& parent, std::string_view sprite, Color color, bool sliced,
                    bool takesPointer) {
  UiImage& image = UiRect::Add(parent, std::move(name)).object().Add<UiImage>();
  if (!sprite.empty()) image.sprite = Sprite(sprite);
  if (sliced && image.sprite && !image.sprite->border.IsNone()) image.mode = SpriteMode::Sliced;
  image.color = color;
  image.isPointerTarget = takesPointer;
  return image;
}

UiLabel& HudUi::Txt(std::string name, UiRect& parent, std::string text, float size, Color color,
                    TextAlign align) {
  UiLabel& label = UiRect::Add(parent, std::move(name)).object().Add<UiLabel>();
  label.text = std::move(text);
  label.color = color;
  label.isPointerTarget = false;
  label.style.size = size;
  label.style.align = align;
  label.style.wraps = false;
  label.style.overflow = TextOverflow::Ellipsis;
  label.style.characterSpacing = 0.5f;
  LiveText::Track(label);
  return label;
}

UiButton& HudUi::Btn(std::string name, UiRect& parent, std::string_view sprite, Color baseColor,
                     OwnedCall onClick) {
  UiImage& image = Img(std::move(name), parent, sprite, {}, true, true);
  UiButton& button = image.object().Add<UiButton>();
  button.target = image;
  Tint(button, baseColor);
  if (onClick.owner) button.onClick.Subscribe(*onClick.owner, std::move(onClick.call));
  return button;
}

void HudUi::Tint(UiButton& button, Color base) {
  button.colors = {.normal = base,
                   .hovered = Mix(base, {1, 1, 1, 1}, 0.18f),
                   .pressed = Mix(base, {0, 0, 0, 1}, 0.15f),
                   .selected = base,
                   .disabled = base * Color{0.5f, 0.5f, 0.5f, 0.5f},
                   .multiplier = 1,
                   .fadeSeconds = 0.08f};
}

void HudUi::Conceal(Object& object) {
  UiFade& fade = object.GetOrAdd<UiFade>();
  fade.alpha = 0;
  fade.acceptsInput = fade.blocksPointer = false;
}
