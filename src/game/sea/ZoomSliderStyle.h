// The zoom of the sea at the screen's edge: a slider of wood and gold between "+" and "−".
#pragma once

class UiRect;

struct ZoomSliderStyle {
  // After the scene's camera, which it then drives.
  static void AddTo(UiRect& hud);
};
