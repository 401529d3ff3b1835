// The sounds of menus, at the volume the player chose.
#pragma once

struct UIAudioManager {
  // 0 when they are switched off.
  static float EffectsVolume();
  static void PlayOpen();
  static void PlayClose();
};
