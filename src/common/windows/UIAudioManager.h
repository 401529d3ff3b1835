// How loud the player wants each kind of sound, and the sounds that come from nowhere at sea.
#pragma once

#include <string>

struct UIAudioManager {
  struct Channel {
    const char *onKey, *volumeKey;  // of the preferences

    bool IsOn() const;
    float Volume() const;
    // 0 while it is off: whoever plays a sound multiplies its volume by it.
    float Heard() const { return IsOn() ? Volume() : 0; }
    void SetOn(bool on) const;
    void SetVolume(float volume) const;
    void Reset() const;
  };
  static constexpr Channel Effects = {"Sound_EffectsOn", "Sound_EffectsVolume"};
  // The guns of other ships; they are as loud as all effects.
  static constexpr Channel OtherShots = {"Sound_OtherShotsOn", "Sound_EffectsVolume"};
  static constexpr Channel Ambience = {"Sound_AmbienceOn", "Sound_AmbienceVolume"};

  static float EffectsVolume() { return Effects.Heard(); }
  // As loud as the player wants effects.
  static void Play(std::string clip);
  static void PlayOpen();
  static void PlayClose();
};
