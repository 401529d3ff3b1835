#include "support/OnScreen.h"

#include <algorithm>

#include "engine/Input.h"
#include "game/hud/TopBarDrawers.h"
#include "support/AtSea.h"
#include "ui/Interface.h"
#include "ui/UiScroll.h"

void PressButton(std::string_view name, double seconds) {
  if (!TopBarDrawers::Press(name)) {
    Input& input = Input::Current();
    const UiRect& element = OnScreen<UiRect>(name);
    for (Object* above = element.object().parent(); above; above = above->parent()) {
      if (auto* list = above->Get<UiScroll>()) list->Show(element);
    }
    input.mouse = element.ScreenArea().Center();
    const auto hits = Interface::Current().HitsAt(input.mouse);
    if (std::ranges::none_of(hits, [&](const Object* hit) {
          return hit == &element.object() || hit->IsBelow(element.object());
        }))
      throw std::runtime_error(std::string(name) + " is out of sight");
    input.PressButton(0);
    Sail(0.1);
    input.ReleaseButton(0);
  }
  Sail(seconds);
}
