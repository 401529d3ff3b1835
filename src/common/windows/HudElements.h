// The play screen's colours and elements. Sprites are named below "HudV2/"; a missing or unnamed one leaves a
// plain colour.
//
//   UiLabel& name = HudUi::Txt("Name", plate.rect(), HudUi::L("Gemi", "Ship"), 14, HudUi::Gold);
#pragma once

#include <string>
#include <string_view>

#include "base/Color.h"
#include "engine/Event.h"
#include "render/Sprite.h"
#include "render/text/TextStyle.h"

class Object;
class UiButton;
class UiImage;
class UiLabel;
class UiRect;

namespace HudUi {

constexpr Color Navy = {0.05f, 0.10f, 0.20f, 1};
constexpr Color NavyDeep = {0.03f, 0.06f, 0.13f, 0.96f};
constexpr Color TextColor = {0.93f, 0.95f, 1.00f, 1};
constexpr Color SubText = {0.62f, 0.68f, 0.78f, 1};
constexpr Color Gold = {0.92f, 0.82f, 0.56f, 1};
constexpr Color Accent = {0.33f, 0.72f, 0.95f, 1};

SpritePtr Sprite(std::string_view name);
UiImage& Img(std::string name, UiRect& parent, std::string_view sprite, Color color, bool sliced = false,
             bool takesPointer = false);
// In one line that ends in "…" when it is too long. A text of L follows the language by itself.
UiLabel& Txt(std::string name, UiRect& parent, std::string text, float size, Color color,
             TextAlign align = {});
UiButton& Btn(std::string name, UiRect& parent, std::string_view sprite, Color baseColor,
              OwnedCall onClick = {});
// The colours of a button's states, from its base colour.
void Tint(UiButton& button, Color baseColor);
// Neither seen nor touched, but still at work.
void Conceal(Object& object);

}  // namespace HudUi
