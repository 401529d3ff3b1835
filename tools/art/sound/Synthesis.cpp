#include "sound/Synthesis.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>
#include <stdexcept>

namespace {

constexpr double pi = std::numbers::pi;

size_t Count(double seconds) {
  return static_cast<size_t>(std::lround(seconds * sampleRate));
}

class Dice {
 public:
  explicit Dice(uint32_t seed) : source_(seed) {}
  // Evenly between the two. The standard library's own distributions may differ from one machine to the next.
  double Between(double least, double most) { return least + (most - least) * source_() / 4294967295.0; }

 private:
  std::mt19937 source_;
};

// Two poles, and its corner may move while it runs.
class Filter {
 public:
  void SetCorner(double hertz) {
    const double g = std::tan(pi * std::clamp(hertz, 10.0, 0.45 * sampleRate) / sampleRate);
    g_ = g, scale_ = 1 / (1 + g * (g + damping));
  }
  struct Parts {
    double low, high;
  };
  Parts Run(double input) {
    const double high = (input - (damping + g_) * band_ - low_) * scale_;
    const double band = g_ * high + band_, low = g_ * band + low_;
    band_ = g_ * high + band, low_ = g_ * band + low;
    return {low, high};
  }

 private:
  static constexpr double damping = 1.4142;
  double g_ = 0, scale_ = 1, band_ = 0, low_ = 0;
};

double Glide(double from, double to, double share) {
  return from * std::pow(to / from, std::clamp(share, 0.0, 1.0));
}

void CutBand(Samples& samples, const std::vector<float>& band) {
  Filter low, high;
  for (size_t i = 0; i < samples.size(); ++i) {
    if (i % 32 == 0) {
      const double share = static_cast<double>(i) / static_cast<double>(samples.size());
      low.SetCorner(band.size() == 4 ? Glide(band[0], band[2], share) : band[0]);
      high.SetCorner(band.size() == 4 ? Glide(band[1], band[3], share) : band[1]);
    }
    samples[i] = static_cast<float>(high.Run(low.Run(samples[i]).high).low);
  }
}

// The loudness of a layer from 0 to 1: a quick rise, then a fall by 60 dB.
double Envelope(const SoundLayer& layer, double time) {
  if (time < layer.attack) return std::sin(pi / 2 * time / layer.attack);
  return std::exp(-6.9 * (time - layer.attack) / layer.decay);
}

Samples Tone(const SoundLayer& layer, size_t count, double pitch) {
  Samples samples(count);
  double phase = 0;
  for (size_t i = 0; i < count; ++i) {
    samples[i] = static_cast<float>(std::sin(phase));
    const double share = static_cast<double>(i) / sampleRate / (layer.attack + layer.decay * 0.5);
    phase += 2 * pi * pitch * Glide(layer.tone.front(), layer.tone.back(), share) / sampleRate;
  }
  return samples;
}

Samples StruckBody(const SoundLayer& layer, size_t count, double pitch) {
  Samples samples(count);
  for (size_t mode = 0; mode < layer.modes.size(); ++mode) {
    const double step = 2 * pi * pitch * layer.modes[mode] / sampleRate;
    const double fall = std::sqrt(layer.modes[mode] / layer.modes.front()) - 1;
    const double loud = 1 / (1 + 0.5 * static_cast<double>(mode));
    for (size_t i = 0; i < count; ++i) {
      const double time = static_cast<double>(i) / sampleRate;
      const double left = std::exp(-6.9 * fall * time / layer.decay);
      samples[i] += static_cast<float>(loud * left * std::sin(step * static_cast<double>(i)));
    }
  }
  return samples;
}

Samples Noise(size_t count, Dice& dice) {
  Samples samples(count);
  for (float& sample : samples) sample = static_cast<float>(dice.Between(-1, 1));
  return samples;
}

// Lets the sound through in irregular gusts, never quite silent.
void Flutter(Samples& samples, double rate, Dice& dice) {
  double from = 1, to = 1;
  size_t start = 0, end = 0;
  for (size_t i = 0; i < samples.size(); ++i) {
    if (i >= end) {
      start = end, end = i + Count(dice.Between(0.5, 1.5) / rate) + 1;
      from = to, to = std::pow(dice.Between(0, 1), 2.5);
    }
    const double share = static_cast<double>(i - start) / static_cast<double>(end - start);
    samples[i] *= static_cast<float>(0.05 + 0.95 * (from + (to - from) * share * share * (3 - 2 * share)));
  }
}

void AddLayer(const SoundLayer& layer, bool loop, size_t loopLength, Samples& mix, Dice& dice) {
  for (int n = 0; n < layer.times; ++n) {
    const double late = n == 0 ? 0 : dice.Between(0, 1);
    const double pitch = 1 + layer.vary * dice.Between(-1, 1);
    const size_t start = loop ? 0 : Count(layer.at + late * layer.spread);
    if (start >= mix.size()) continue;
    const size_t count = loop ? mix.size() : std::min(mix.size() - start, Count(layer.attack + layer.decay));
    Samples voice = !layer.tone.empty()    ? Tone(layer, count, pitch)
                    : !layer.modes.empty() ? StruckBody(layer, count, pitch)
                                           : Noise(count, dice);
    if (!layer.band.empty()) CutBand(voice, layer.band);
    if (layer.flutter > 0) Flutter(voice, layer.flutter, dice);
    const double loud = layer.gain * (1 - 0.7 * late);
    for (size_t i = 0; i < count; ++i) {
      const double turn = static_cast<double>(i) / static_cast<double>(loopLength);
      const double shape = !loop ? Envelope(layer, static_cast<double>(i) / sampleRate)
                           : layer.swells == 0
                               ? 1
                               : 0.15 + 0.85 * std::pow(std::sin(pi * (layer.swells * turn + layer.at)), 2);
      mix[start + i] += static_cast<float>(loud * shape * voice[i]);
    }
  }
}

// Four delays that feed each other; each round trip loses some of its highs, as over water.
void AddEcho(Samples& samples, double amount, double seconds) {
  constexpr size_t lengths[] = {1931, 2473, 3089, 3671};
  std::vector<double> lines[4];
  double dull[4] = {};
  for (int line = 0; line < 4; ++line) lines[line].assign(lengths[line], 0);
  for (size_t i = 0; i < samples.size(); ++i) {
    double out[4], sum = 0;
    for (int line = 0; line < 4; ++line) {
      out[line] = lines[line][i % lengths[line]];
      sum += out[line];
    }
    for (int line = 0; line < 4; ++line) {
      const double keep = std::pow(0.001, static_cast<double>(lengths[line]) / sampleRate / seconds);
      dull[line] += 0.45 * (out[line] - sum / 2 - dull[line]);
      lines[line][i % lengths[line]] = samples[i] + keep * dull[line];
    }
    samples[i] += static_cast<float>(amount * sum / 2);
  }
}

// The ear hardly hears the lowest notes: what is left without them, over the loudest fifth of a second.
double HeardLoudness(const Samples& samples) {
  Filter ear;
  ear.SetCorner(160);
  const size_t window = std::min(samples.size(), Count(0.2));
  std::vector<double> power(samples.size());
  double sum = 0, most = 1e-12;
  for (size_t i = 0; i < samples.size(); ++i) {
    power[i] = std::pow(ear.Run(samples[i]).high, 2);
    sum += power[i] - (i >= window ? power[i - window] : 0);
    most = std::max(most, sum / static_cast<double>(window));
  }
  return 10 * std::log10(most);
}

// Bends peaks instead of cutting them off.
float Soften(double sample) {
  constexpr double straight = 0.55, most = 0.89;
  const double size = std::abs(sample);
  if (size <= straight) return static_cast<float>(sample);
  const double bent = straight + (most - straight) * std::tanh((size - straight) / (most - straight));
  return static_cast<float>(std::copysign(bent, sample));
}

void CheckLayer(const SoundLayer& layer, float seconds) {
  const auto sound = [](float hertz) { return hertz >= 10 && hertz <= sampleRate / 2; };
  const bool heard = std::ranges::all_of(layer.tone, sound) && std::ranges::all_of(layer.modes, sound) &&
                     std::ranges::all_of(layer.band, sound);
  if (!heard) throw std::runtime_error("a pitch is out of hearing");
  if (layer.band.size() != 0 && layer.band.size() != 2 && layer.band.size() != 4) {
    throw std::runtime_error("a band needs two values or four");
  }
  if (layer.attack <= 0 || layer.decay <= 0) throw std::runtime_error("attack and decay must be above 0");
  if (layer.at < 0 || layer.at >= seconds) throw std::runtime_error("a layer begins outside the sound");
}

Samples Channel(const Sound& sound, uint32_t seed) {
  Dice dice(seed);
  const size_t length = Count(sound.seconds), overlap = sound.loop ? length / 4 : 0;
  Samples mix(length + overlap);
  for (const SoundLayer& layer : sound.layers) AddLayer(layer, sound.loop, length, mix, dice);
  if (sound.echo > 0) AddEcho(mix, sound.echo, sound.echoSeconds);

  // What would follow the end fades out over the start, which fades in: there the loop closes.
  for (size_t i = 0; i < overlap; ++i) {
    const double share = pi / 2 * static_cast<double>(i) / static_cast<double>(overlap);
    mix[i] = static_cast<float>(mix[i] * std::sin(share) + mix[length + i] * std::cos(share));
  }
  mix.resize(length);
  return mix;
}

void FadeEnds(Samples& samples) {
  Filter steady;  // a lasting offset would click at both ends
  steady.SetCorner(25);
  for (float& sample : samples) sample = static_cast<float>(steady.Run(sample).high);
  const size_t out = std::min(samples.size(), Count(0.06));
  for (size_t i = 0; i < out; ++i) {
    samples[samples.size() - 1 - i] *=
        static_cast<float>(std::pow(std::sin(pi / 2 * static_cast<double>(i) / static_cast<double>(out)), 2));
  }
}

}  // namespace

std::vector<Samples> Synthesize(const Sound& sound) {
  if (sound.seconds <= 0 || sound.seconds > 60) throw std::runtime_error("a sound lasts up to a minute");
  for (const SoundLayer& layer : sound.layers) CheckLayer(layer, sound.seconds);
  std::vector<Samples> channels = {Channel(sound, 1)};
  if (sound.loop) channels.push_back(Channel(sound, 2));
  for (Samples& channel : channels) {
    if (!sound.loop) FadeEnds(channel);
    const double gain = std::pow(10, (sound.loudness - HeardLoudness(channel)) / 20);
    for (float& sample : channel) sample = Soften(sample * gain);
  }
  return channels;
}

std::string ToWave(const std::vector<Samples>& channels) {
  std::string bytes;
  const auto add = [&bytes](uint32_t value, int size) {
    for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * i & 0xFF);
  };
  const auto width = static_cast<uint32_t>(2 * channels.size());
  const auto size = static_cast<uint32_t>(width * channels.front().size());
  bytes += "RIFF", add(36 + size, 4);
  bytes += "WAVEfmt ", add(16, 4);
  add(1, 2), add(width / 2, 2), add(sampleRate, 4), add(sampleRate * width, 4), add(width, 2), add(16, 2);
  bytes += "data", add(size, 4);
  for (size_t i = 0; i < channels.front().size(); ++i) {
    for (const Samples& channel : channels) add(static_cast<uint32_t>(std::lround(channel[i] * 32767)), 2);
  }
  return bytes;
}
