// The look of the water on every sea sprite at once, and where the sea lies in the drawing order. All that
// floats on or lies under the water sorts itself by this record, and keeps its own defaults while there is no
// sea.
//
// A sea sprite is tiled and at least 60 by 60 units.
#pragma once

#include <vector>

#include "engine/Event.h"
#include "engine/Program.h"
#include "render/SpriteRenderer.h"

class SeaWaterStyle {
 public:
  static constexpr std::string_view PrefKey = "SeaWaterStyle_v5";
  static constexpr int RealisticStyle = 8, DefaultStyle = RealisticStyle;

  // From the first scene on: shows the default style, now and after every scene load.
  static void Start(Program& program);

  // 0 gives every sprite the material that it had before the first style.
  static void Apply(int style, bool force);
  static void Cycle();

  static int Current();  // −1: none yet
  static MaterialPtr CurrentMaterial() { return Current() < 0 ? nullptr : GetMaterial(Current()); }
  static MaterialPtr GetMaterial(int style);
  // The default, whatever was stored.
  static int Saved() { return DefaultStyle; }
  static void SetSaved(int style);

  // ---- The record: the topmost sea sprite
  static bool HasSea();
  static int SeaSortingLayerID();
  static int SeaSortingOrder();
  static float SeaZ();

  // After each application, for what is built upon the sea.
  static Event<>& Applied();

  static std::vector<SpriteRenderer*> FindSeaRenderers();
  // A sea sprite that lies on an equal one of its parent is not drawn.
  static void HideDuplicateSeas();
};
