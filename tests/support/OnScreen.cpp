#include "support/OnScreen.h"

#include "engine/Input.h"
#include "game/hud/TopBarDrawers.h"
#include "support/AtSea.h"
#include "ui/UiRect.h"

void PressButton(std::string_view name, double seconds) {
  if (!TopBarDrawers::Press(name)) {
    Input& input = Input::Current();
    input.mouse = OnScreen<UiRect>(name).ScreenArea().Center();
    input.PressButton(0);
    Sail(0.1);
    input.ReleaseButton(0);
  }
  Sail(seconds);
}
