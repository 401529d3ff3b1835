// A box over a window, which waits meanwhile: a question, or a closer look at something. Escape closes it.
//
//   KitLayer::Ask(*window(), HudUi::L("Satın alma onayı", "Confirm purchase"), question,
//                 HudUi::L("Satın Al", "Buy"), UiKit::Variant::Coin, {*this, [this] { Buy(); }});
#pragma once

#include <string>

#include "common/windows/KitWindow.h"

class KitLayer : public TakesEscape {
 public:
  // What it shows goes into `body`.
  static KitLayer& Over(UiRect& window, std::string title, Vec2 size);
  // With a button that does it and one that doesn't. What takes something away looks dangerous.
  static KitLayer& Ask(UiRect& window, std::string title, std::string question, std::string yes,
                       UiKit::Variant look, OwnedCall onYes);

  Ref<UiRect> body;
  void Close() { object().Destroy(); }
};
