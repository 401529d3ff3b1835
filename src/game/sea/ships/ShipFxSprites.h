// Small pictures around ships that are made by formula rather than painted: each once per program.
#pragma once

#include "render/Sprite.h"

struct ShipFxSprites {
  // A thin ring, one unit wide with its margin.
  static SpritePtr RingOuter();
  // A gun-sight of the same size: four thick arcs and an arrow between each two, with a dark rim.
  static SpritePtr Sight();
  // A white plus with soft corners, to tint.
  static SpritePtr Plus();
  // Pills that can be stretched: the frame of a bar in brass around dark glass, and a grey filling to tint.
  static SpritePtr BarFrame();
  static SpritePtr BarFill();
};
