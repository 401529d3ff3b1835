#include "game/sea/water/SeaWaveField.h"

#include <cmath>

#include "base/Numbers.h"
#include "engine/Clock.h"
#include "game/sea/water/SeaVisualMode.h"
#include "game/sea/water/SeaWaterStyle.h"

namespace {

constexpr float kWaveLength = 7, kAngle = 0.6f, kWaveHeight = 0.5f;  // in units and radians
constexpr float kSharpness = 1.75f, kGrouping = 0.6f, kTimeScale = 0.8f;
constexpr float kTurn = 2 * std::numbers::pi_v<float>, kGravity = 9.81f;

float Fraction(float value) {
  return value - std::floor(value);
}

// Where waves are high: from 0 to 1.
float Group(Vec2 at) {
  return Clamp01(std::cos(1.1f * at.y - 0.4f * at.x) * 0.38f *
                     std::sin(1.3f * at.x + 1.7f * std::sin(0.9f * at.y)) +
                 0.62f);
}

}  // namespace

std::optional<SeaWaveField::Wave> SeaWaveField::Sample(Vec2 place) {
  if (SeaWaterStyle::Current() <= 0 || SeaVisualMode::Active()) return std::nullopt;
  const auto time = static_cast<float>(Clock::Current().GameTime()) * kTimeScale;
  constexpr float kLongest = kTurn / kWaveLength;
  float number = kLongest, share = 1, shares = 0;
  Vec2 at = place;
  Wave sum;
  for (int octave = 0; octave < 5; ++octave) {
    const auto step = static_cast<float>(octave);
    const float angle = kAngle + 0.35f * std::sin(step * 2.39996f + 1.7f);
    const Vec2 way = {std::cos(angle), std::sin(angle)};
    const float phase = number * Dot(at, way) - 0.25f * std::sqrt(kGravity * number) * time +
                        kTurn * Fraction(step * 0.754878f + 0.618034f);
    const float crest = std::exp(kSharpness * (std::sin(phase) - 1));
    const float push = share / number * kSharpness * std::cos(phase) * crest;
    sum.height += share / number * crest;
    sum.slope += way * (number * push);
    at -= way * (0.35f * push);  // shorter waves ride on the longer ones
    shares += share;
    number *= 1.33f;
    share *= 0.72f;
  }
  const Vec2 ahead = {std::cos(kAngle), std::sin(kAngle)};
  const float drift = 0.125f * std::sqrt(kGravity / kLongest) * time;
  const float group = Group((place - ahead * drift) / (5 * kWaveLength) + Vec2{3.7f, 3.7f});
  const float scale = 0.6f * kWaveHeight * (1 + kGrouping * (1.25f * group - 1)) / shares;
  return Wave{sum.height * scale, sum.slope * scale};
}
