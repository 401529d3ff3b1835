// Paints the letters of the game's languages one by one, a frame each, so that no window has to wait for them
// when it opens.
#pragma once

#include "engine/Component.h"

class Program;

class GlyphWarmer : public Component {
 public:
  static void Start(Program& program);
  void OnFrame() override;

 private:
  size_t next_ = 0;
};
