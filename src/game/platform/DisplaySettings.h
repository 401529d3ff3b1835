// What the player chose for the picture. Each choice holds at once and after the next start.
#pragma once

#include "engine/Program.h"

struct DisplaySettings {
  // Frames a second when no limit is set: more than any screen shows.
  static constexpr int kNoLimit = 240;

  static void Start(Program& program);

  static int FrameLimit();
  static void SetFrameLimit(int framesPerSecond);
  static bool IsSynchronised();
  static void SetSynchronised(bool on);
  // The first start fills the screen.
  static bool IsFullScreen();
  static void SetFullScreen(bool on);
  // Of the whole interface, 50 to 200 in steps of 25.
  static int ScalePercent();
  static void SetScalePercent(int percent);

  // ---- The sea
  static constexpr const char *kWavesKey = "Graphics_Waves", *kFogKey = "Graphics_CloudFog",
                              *kSnowKey = "Graphics_WinterSnow";
  static bool ShowsWaves();
  static bool ShowsFog();
  static bool ShowsSnow();

  static void Reset();
};
