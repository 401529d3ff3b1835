#include "game/social/DuelCounters.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "base/Time.h"
#include "common/GameCalendar.h"
#include "common/saving/SavedText.h"
#include "engine/Clock.h"

namespace {

constexpr std::string_view kForm = "yyyy-MM-dd";

UtcTime DateNow() {
  return std::chrono::floor<std::chrono::days>(Clock::Current().UtcNow());
}

bool IsOver(const std::string& date) {
  const auto saved = ParseTime(date, kForm);
  return !saved || GameCalendar::HasTurned(*saved, DateNow());
}

}  // namespace

int64_t DuelCounters::Today(const std::string& key) const {
  const auto found = today_->counts.find(key);
  return found == today_->counts.end() || IsOver(today_->date) ? 0 : found->second;
}

void DuelCounters::Add(const std::string& key, int64_t amount) {
  today_.Change([&](Day& day) {
    if (IsOver(day.date)) day = {FormatTime(DateNow(), kForm), {}};
    day.counts[key] += amount;
  });
}

std::string DuelCounters::OfPair(char what, int32_t accountA, int32_t accountB) {
  const auto [lower, higher] = std::minmax(accountA, accountB);
  return Format("{0}{1}_{2}", std::string(1, what), lower, higher);
}

std::string DuelCounters::OfOne(char what, int32_t account) {
  return what + std::to_string(account);
}

DuelCounters::Day DuelCounters::Day::Read(const std::string& text) {
  const size_t end = std::min(text.find('\n') + 1, text.size());
  Day day{std::string(Trim(text.substr(0, end))), {}};
  for (const auto& line : SavedText::Table(std::string_view(text).substr(end), '\t', 2))
    day.counts[std::string(line[0])] = SavedText::Whole(line[1]);
  return day;
}

std::string DuelCounters::Day::Write(const Day& day) {
  std::string text = day.date + "\n";
  for (const auto& [key, count] : day.counts) text += Format("{0}\t{1}\n", key, count);
  return text;
}
