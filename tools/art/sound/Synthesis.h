// Sounds made from nothing: noise, gliding tones and struck bodies, each cut out by filters and shaped by an
// attack and a decay. Recipes stand in content/art/sounds.json; the same recipe gives the same samples on
// every machine.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

using Samples = std::vector<float>;  // from -1 to 1, 44,100 a second
constexpr int sampleRate = 44100;

// One voice of a sound. Without a tone or modes it is noise.
struct SoundLayer {
  float at = 0;  // seconds from the start
  float gain = 1;
  float attack = 0.002f;     // seconds until it is at its loudest
  float decay = 0.2f;        // … and from there until it is gone (60 dB down)
  std::vector<float> tone;   // Hz, gliding from the first value to the last
  std::vector<float> modes;  // Hz at which a struck body rings; the higher ones are weaker and die sooner
  std::vector<float>
      band;           // Hz: what is below the first and above the second is cut off; two more: where both end
  float flutter = 0;  // how many times a second it breaks up, irregularly
  int32_t times = 1;  // so many of them …
  float spread = 0;   // … scattered over so many seconds, the later the softer
  float vary = 0;     // by how much of itself each one's pitch differs
  float swells = 0;   // for loops: how many times it grows and fades from one end to the other
};
JSON_RECORD(SoundLayer, at, gain, attack, decay, tone, modes, band, flutter, times, spread, vary, swells)

struct Sound {
  float seconds = 1;
  float loudness =
      -16;         // dB below the loudest that a file can hold, as an ear hears its loudest fifth of a second
  float echo = 0;  // how much comes back from around, and …
  float echoSeconds = 1;  // … until that is gone
  bool loop = false;      // its end runs into its start without a seam, left and right differ
  std::vector<SoundLayer> layers;
};
JSON_RECORD(Sound, seconds, loudness, echo, echoSeconds, loop, layers)

// One list for each channel. Throws std::runtime_error for a recipe that makes no sense.
std::vector<Samples> Synthesize(const Sound& sound);

// A sound file (RIFF WAVE, 16 bits).
std::string ToWave(const std::vector<Samples>& channels);
