#include "game/events/KrakenTotals.h"

#include <algorithm>
#include <stdexcept>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "game/events/KrakenRewards.h"

void KrakenTotals::Add(int32_t acc, const std::string& name, int64_t damage) {
  if (acc < 1 || damage < 1) return;
  TotalRow& row = totals[acc];
  row = {acc, name, SaturatingAdd(row.damage, damage)};
}

int64_t KrakenTotals::DamageOf(int32_t acc) const {
  const auto found = totals.find(acc);
  return found == totals.end() ? 0 : found->second.damage;
}

std::vector<KrakenTotals::TotalRow> KrakenTotals::Sorted() const {
  std::vector<TotalRow> rows;
  for (const auto& [acc, row] : totals) rows.push_back(row);
  std::ranges::stable_sort(rows, std::greater{}, &TotalRow::damage);
  return rows;
}

void KrakenTotals::End() {
  isEnded = true;
  int32_t place = 0;
  for (const TotalRow& row : Sorted()) ranks[row.acc].rank = ++place;
}

void KrakenTotals::GoOn() {
  isEnded = endedLate = false;
  // Who has done too little was only told so.
  std::erase_if(ranks, [this](const auto& each) {
    return !each.second.isHandled || DamageOf(each.first) < KrakenReward::LeastDamage;
  });
}

void KrakenTotals::BeginAnew(KrakenDays newDays) {
  std::vector<Prize> waiting = Waiting();
  std::erase_if(waiting, [](const Prize& prize) { return prize.damage < KrakenReward::LeastDamage; });
  *this = {.days = newDays, .revoked = std::move(revoked), .earlier = std::move(waiting)};
}

std::vector<KrakenTotals::Prize> KrakenTotals::Waiting() const {
  std::vector<Prize> waiting = earlier;
  if (!isEnded) return waiting;
  for (const auto& [acc, rank] : ranks) {
    if (!rank.isHandled) waiting.push_back({acc, rank.rank, DamageOf(acc)});
  }
  return waiting;
}

void KrakenTotals::SetHandled(const Prize& prize) {
  const auto old = std::ranges::find(earlier, prize);
  if (old == earlier.end())
    ranks.at(prize.acc).isHandled = true;
  else
    earlier.erase(old);
}

// ---- The file: a record a line, with tabs between its fields

std::string KrakenTotals::Write(const KrakenTotals& totals) {
  std::string text = Format("event\t{0}\nended\t{1}\n", totals.days.EventKey(), totals.isEnded ? 1 : 0);
  if (totals.endedLate) text += "late\t1\n";
  for (const int32_t acc : totals.revoked) text += Format("revoked\t{0}\n", acc);
  for (const auto& [acc, rank] : totals.ranks)
    text += Format("rank\t{0}\t{1}\t{2}\n", acc, rank.rank, rank.isHandled ? 1 : 0);
  for (const Prize& prize : totals.earlier)
    text += Format("earlier\t{0}\t{1}\t{2}\n", prize.acc, prize.rank, prize.damage);
  for (const auto& [acc, row] : totals.totals) {
    std::string name = row.name;
    std::ranges::replace_if(
        name, [](char sign) { return sign == '\t' || sign == '\n' || sign == '\r'; }, ' ');
    text += Format("total\t{0}\t{1}\t{2}\n", acc, row.damage, name);
  }
  return text;
}

KrakenTotals KrakenTotals::Read(const std::string& text) {
  KrakenTotals read;
  bool hasEvent = false;
  for (std::string_view line : Split(text, '\n')) {
    if (line.ends_with('\r')) line.remove_suffix(1);
    const auto fields = Split(line, '\t');
    const auto acc = ParseInt(fields.size() > 1 ? fields[1] : "");
    if (fields.size() == 2) {
      if (fields[0] == "event") {
        read.days = KrakenDays::FromEventKey(fields[1]);
        hasEvent = !fields[1].empty();
      }
      if (fields[0] == "ended") read.isEnded = fields[1] == "1";
      if (fields[0] == "late") read.endedLate = fields[1] == "1";
      if (fields[0] == "revoked" && acc) read.revoked.insert(*acc);
    } else if (fields.size() == 4 && acc) {
      const auto value = ParseInt64(fields[2]);
      if (!value) continue;
      if (fields[0] == "rank") read.ranks[*acc] = {static_cast<int32_t>(*value), fields[3] == "1"};
      if (const auto damage = ParseInt64(fields[3]); fields[0] == "earlier" && damage)
        read.earlier.push_back({*acc, static_cast<int32_t>(*value), *damage});
      if (fields[0] == "total") read.totals[*acc] = {*acc, std::string(fields[3]), *value};
    }
  }
  if (!hasEvent || !text.ends_with('\n')) throw std::runtime_error("it is cut off or overwritten");
  return read;
}
