// How much a session looks like a bot's, from 0 to 100: a logistic model over its features. Operators may
// train a better one than the built-in, and put it into <data>/bot_model.json.
#pragma once

#include <string>
#include <vector>

#include "base/Files.h"
#include "game/staff/bots/BotFeatures.h"

struct BotScoreModel {
  std::string source = "built-in";
  std::string trainedAt;
  // In the order of the features: what is usual among people, how far they differ, and what that tells.
  BotFeatures::Values mean = {2, 0.28f, 11, 5, 0.89f, 0.035f, 0.62f, 0.47f, 4.5f, 0.6f, 2.5f, 0.1f, 0.55f};
  BotFeatures::Values scale = {1.2f, 0.22f, 9, 4.5f, 0.12f, 0.075f, 0.3f, 0.25f, 3, 2.5f, 9, 0.2f, 0.3f};
  BotFeatures::Values weight = {-1.7f,  1.45f, 0.2f,  0.25f, 1.05f, -0.95f, 1,
                                -0.55f, 0.45f, -0.3f, 0.55f, 0.85f, 1.3f};
  float bias = -2.15f;

  // The file's, or the built-in one when there is no good file. Reads on the calling thread.
  static BotScoreModel Load(const Path& file);

  float Score(const BotFeatures& features) const;
  // What speaks most for a bot, "moveIntervalRegularity=0.875 (+3.92)".
  std::vector<std::string> TopReasons(const BotFeatures& features, size_t most) const;
  std::string DescribeJson() const;

 private:
  BotFeatures::Values Contributions(const BotFeatures& features) const;
};
