// The sounds of menus, at the volume the player chose.
#pragma once

struct UIAudioManager {
  static void PlayOpen();
  static void PlayClose();
};
