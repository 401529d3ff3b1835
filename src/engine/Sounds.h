// What the player hears. Whoever wants a sound asks for it here; a program without a loudspeaker stays
// silent, and a test listens to `asked`.
//
//   Sounds::Current().Play("SFX/cannon_small", volume);
#pragma once

#include <string>

#include "engine/Event.h"

struct SoundRequest {
  std::string clip;  // by its resource path, without ending
  float volume = 1;  // 0 to 1
  float pitch = 1;   // 2 is an octave higher, and twice as fast
};

class Sounds {
 public:
  static Sounds& Current();

  // Once, from everywhere and nowhere.
  void Play(std::string clip, float volume = 1, float pitch = 1) {
    asked.Raise({std::move(clip), volume, pitch});
  }

  // Over and over, until another takes its place; none with an empty clip. May be said each frame.
  void SetAmbience(std::string clip, float volume = 1) {
    if (clip == ambience_.clip && volume == ambience_.volume) return;
    ambience_ = {std::move(clip), volume};
    ambienceChanged.Raise(ambience_);
  }

  Event<const SoundRequest&> asked, ambienceChanged;

 private:
  SoundRequest ambience_;
};
