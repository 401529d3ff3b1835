// What the running program's last frame took, in milliseconds: for measurements.
#pragma once

struct FrameCost {
  double networkIn = 0, game = 0, routines = 0, networkOut = 0;
  double whole = 0;

  // Real time.
  static const FrameCost& OfLastFrame();
  // What its thread computed. On a busy machine a frame takes longer than that.
  static const FrameCost& ComputedInLastFrame();
};
