/*
 * Scores a session with a logistic model. Each feature is measured as its distance from the mean
 * in units of its scale, then weighted; the sum with the bias is pressed into 0 to 100. Score and
 * TopReasons both use Contributions, so the reasons shown are the very terms of the score. Load
 * replaces the built-in numbers with those of a JSON file.
 */
#include "game/staff/bots/BotScoreModel.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Json.h"
#include "base/Log.h"

namespace {

// Vectors rather than fixed arrays, so that a list of the wrong length can be read and then
// refused.
struct ModelFile {
  std::string trainedAt;
  std::vector<float> mean, scale, weight;
  float bias = 0;
};
JSON_RECORD(ModelFile, trainedAt, mean, scale, weight, bias)

}  // namespace

BotScoreModel BotScoreModel::Load(const Path& file) {
  BotScoreModel model;
  try {
    const auto text = ReadFile(file);
    // Without a file to read, the built-in model is used and no warning is logged.
    if (!text) return model;
    const auto read = FromJson<ModelFile>(*text);
    const std::pair<const std::vector<float>&, BotFeatures::Values&> parts[] = {
        {read.mean, model.mean}, {read.scale, model.scale}, {read.weight, model.weight}};
    // All three lists are checked before the first is copied. With 12 or 14 numbers in one of
    // them, the model stays wholly built-in instead of a mixture.
    if (std::ranges::any_of(parts,
                            [](const auto& part) { return part.first.size() != BotFeatures::Count; })) {
      LogWarning(
          "[BotDetection] bot_model.json geçersiz (alan sayısı uyuşmuyor) — gömülü ağırlıklar kullanılıyor.");
      return model;
    }
    for (const auto& [from, to] : parts) std::ranges::copy(from, to.begin());
    model.bias = read.bias;
    model.source = "bot_model.json";
    model.trainedAt = read.trainedAt;
    LogInfo("[BotDetection] Model dosyadan yüklendi: {}", file.string());
  } catch (const std::exception& error) {
    LogWarning("[BotDetection] bot_model.json okunamadı, gömülü ağırlıklar kullanılıyor: {}", error.what());
  }
  return model;
}

BotFeatures::Values BotScoreModel::Contributions(const BotFeatures& features) const {
  BotFeatures::Values values = features.ToArray();
  for (size_t i = 0; i < values.size(); ++i) {
    // A scale of almost zero would blow up the quotient, so the distance is then left undivided.
    const float unit = std::fabs(scale[i]) < 0.000001f ? 1 : scale[i];
    // With the built-in numbers, a moveIntervalCv of 0.8 gives −1.7 × (0.8 − 2) / 1.2 = +1.7: less
    // variation than usual speaks for a bot, because the weight is negative.
    values[i] = weight[i] * (values[i] - mean[i]) / unit;
  }
  return values;
}

float BotScoreModel::Score(const BotFeatures& features) const {
  double sum = bias;
  for (const float contribution : Contributions(features)) sum += contribution;
  // A sum of 0 gives 50. A session with every feature at its built-in mean has only the bias,
  // −2.15, and scores about 10.4.
  return static_cast<float>(100 / (1 + std::exp(-sum)));
}

std::vector<std::string> BotScoreModel::TopReasons(const BotFeatures& features, size_t most) const {
  const auto contributions = Contributions(features), values = features.ToArray();
  std::array<size_t, BotFeatures::Count> order;
  for (size_t i = 0; i < order.size(); ++i) order[i] = i;
  // Sorts indexes, not contributions, so that names and values can still be found by them.
  std::ranges::sort(order, std::greater(), [&](size_t i) { return contributions[i]; });

  std::vector<std::string> reasons;
  for (const size_t i : order) {
    // The order is descending, so the first weak contribution ends the list. It may hold fewer
    // than asked for, or none.
    if (reasons.size() == most || contributions[i] <= 0.05f) break;
    reasons.push_back(
        Format("{0}={1:0.###} (+{2:0.##})", BotFeatures::Names[i], values[i], contributions[i]));
  }
  return reasons;
}

std::string BotScoreModel::DescribeJson() const {
  std::string features;
  // Only the weights are listed, to three decimals; mean, scale and bias are left out.
  for (size_t i = 0; i < weight.size(); ++i) {
    features += fmt::format(R"({}{{"name":"{}","weight":{}}})", i > 0 ? "," : "", BotFeatures::Names[i],
                            FormatNumber(weight[i], "0.###"));
  }
  return fmt::format(R"({{"source":{},"trainedAt":{},"features":[{}]}})", JsonString(source),
                     JsonString(trainedAt), features);
}
