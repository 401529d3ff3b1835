#include "base/Random.h"

#include <algorithm>
#include <numbers>
#include <random>

#include "base/Text.h"

namespace {

constexpr int32_t kModulus = 2147483647;

int32_t WrappingSubtract(int32_t a, int32_t b) {
  return static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
}

}  // namespace

struct Random::Source {
  std::mt19937_64 next;
};

Random::Random() : source_(std::make_unique<Source>()) {
  std::random_device device;
  std::seed_seq seed{device(), device(), device(), device()};
  source_->next.seed(seed);
}
Random::Random(uint64_t seed) : source_(std::make_unique<Source>()) {
  source_->next.seed(seed);
}
Random::~Random() = default;

double Random::Draw() {
  return static_cast<double>(source_->next() >> 11) / static_cast<double>((1ull << 53) - 1);
}

float Random::UnitBelowOne() {
  return std::min(Unit(), 0x1.fffffep-1f);
}

int32_t Random::Whole(int32_t least, int32_t end) {
  if (end <= least) return least;
  const int64_t count = static_cast<int64_t>(end) - least;
  return static_cast<int32_t>(least +
                              std::min(static_cast<int64_t>(Draw() * static_cast<double>(count)), count - 1));
}

Vec2 Random::InUnitDisc() {
  const Vec2 direction = Direction();
  return direction * std::sqrt(Unit());
}

Vec2 Random::Direction() {
  const float angle = UnitBelowOne() * 2 * std::numbers::pi_v<float>;
  return {std::cos(angle), std::sin(angle)};
}

SubtractiveRandom::SubtractiveRandom(int32_t seed) {
  int32_t previous = WrappingSubtract(161803398, seed);
  int32_t value = 1;
  state_[55] = previous;
  for (int i = 1; i < 55; ++i) {
    const int at = 21 * i % 55;
    state_[at] = value;
    value = WrappingSubtract(previous, value);
    if (value < 0) value += kModulus;
    previous = state_[at];
  }
  for (int round = 0; round < 4; ++round) {
    for (int i = 1; i < 56; ++i) {
      state_[i] = WrappingSubtract(state_[i], state_[1 + (i + 30) % 55]);
      if (state_[i] < 0) state_[i] += kModulus;
    }
  }
}

int32_t SubtractiveRandom::Sample() {
  next_ = next_ % 55 + 1;
  behind_ = behind_ % 55 + 1;
  int32_t sample = WrappingSubtract(state_[next_], state_[behind_]);
  if (sample == kModulus) --sample;
  if (sample < 0) sample += kModulus;
  return state_[next_] = sample;
}

int32_t StableHash(std::string_view text) {
  uint32_t hash = 2166136261u;
  ForEachUtf16Unit(text, [&hash](char16_t unit) { hash = (hash ^ unit) * 16777619u; });
  return static_cast<int32_t>(hash & 0x7FFFFFFF);
}
