// What the running program's last frame took, in milliseconds of real time: for measurements.
#pragma once

struct FrameCost {
  double networkIn = 0, game = 0, routines = 0, networkOut = 0;
  double whole = 0;

  static const FrameCost& OfLastFrame();
};
