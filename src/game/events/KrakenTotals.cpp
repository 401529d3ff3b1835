#include "game/events/KrakenTotals.h"

#include <algorithm>
#include <stdexcept>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"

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
  ranks.clear();
  for (const TotalRow& row : Sorted()) ranks[row.acc] = {static_cast<int32_t>(ranks.size()) + 1};
}

void KrakenTotals::BeginAnew(std::string newEvent) {
  *this = {.event = std::move(newEvent), .revoked = std::move(revoked)};
}

// ---- The file: a record a line, with tabs between its fields

std::string KrakenTotals::Write(const KrakenTotals& totals) {
  std::string text = Format("event\t{0}\nended\t{1}\n", totals.event, totals.isEnded ? 1 : 0);
  for (const int32_t acc : totals.revoked) text += Format("revoked\t{0}\n", acc);
  for (const auto& [acc, rank] : totals.ranks)
    text += Format("rank\t{0}\t{1}\t{2}\n", acc, rank.rank, rank.isHandled ? 1 : 0);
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
  for (std::string_view line : Split(text, '\n')) {
    if (line.ends_with('\r')) line.remove_suffix(1);
    const auto fields = Split(line, '\t');
    const auto acc = ParseInt(fields.size() > 1 ? fields[1] : "");
    if (fields.size() == 2) {
      if (fields[0] == "event") read.event = fields[1];
      if (fields[0] == "ended") read.isEnded = fields[1] == "1";
      if (fields[0] == "revoked" && acc) read.revoked.insert(*acc);
    } else if (fields.size() == 4 && acc) {
      const auto value = ParseInt64(fields[2]);
      if (!value) continue;
      if (fields[0] == "rank") read.ranks[*acc] = {static_cast<int32_t>(*value), fields[3] == "1"};
      if (fields[0] == "total") read.totals[*acc] = {*acc, std::string(fields[3]), *value};
    }
  }
  if (read.event.empty() || !text.ends_with('\n')) throw std::runtime_error("it is cut off or overwritten");
  return read;
}
