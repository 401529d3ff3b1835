#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "base/Files.h"
#include "sound/Synthesis.h"

namespace {

double Level(const Samples& samples, size_t from, size_t count) {
  double sum = 0;
  for (size_t i = from; i < from + count; ++i) sum += samples[i] * samples[i];
  return std::sqrt(sum / static_cast<double>(count));
}

// Whoever edits a recipe hears neither clipping nor a click where a sound begins, ends or starts over.
TEST(Sounds, NeitherClipNorClick) {
  const auto recipes = FromJson<std::map<std::string, Sound>>(
      ReadFile(Path(CORVANE_SOURCE_DIR) / "content/art/sounds.json").value());
  for (const auto& [path, sound] : recipes) {
    SCOPED_TRACE(path);
    for (const Samples& channel : Synthesize(sound)) {
      EXPECT_LT(std::ranges::max(channel), 0.9f);
      EXPECT_GT(std::ranges::min(channel), -0.9f);
      if (sound.loop) {
        const size_t moment = sampleRate / 10;
        const double before = Level(channel, channel.size() - moment, moment),
                     after = Level(channel, 0, moment);
        EXPECT_NEAR(after / before, 1, 0.25);
        EXPECT_LT(std::abs(channel.front() - channel.back()), 2 * before);
      } else {
        EXPECT_LT(sound.seconds, 3);
        EXPECT_LT(std::abs(channel.front()), 0.01f);
        EXPECT_LT(std::abs(channel.back()), 0.001f);
      }
    }
  }
}

}  // namespace
