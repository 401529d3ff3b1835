#include "game/staff/InventoryIdResolver.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "base/Text.h"
#include "common/PlainLetters.h"
#include "common/content/Catalogues.h"

namespace {

using Entry = InventoryIdResolver::Entry;

template <class Record>
void AddAll(std::vector<Entry>& entries, InventoryKind kind, const Catalogue<Record>& catalogue) {
  for (const Record& record : catalogue) {
    if (const auto& id = Catalogue<Record>::IdOf(record); !id.empty())
      entries.push_back({kind, id, record.displayName});
  }
}

// The entry that is nearer than all others, when it is near enough.
std::optional<Entry> Nearest(const std::vector<Entry>& entries, const std::string& wanted) {
  constexpr int32_t kFar = 1000;
  const int32_t allowed = wanted.size() < 5 ? 0 : wanted.size() < 9 ? 1 : 2;
  std::optional<Entry> best;
  int32_t nearest = kFar, second = kFar;
  for (const Entry& entry : entries) {
    int32_t distance = InventoryIdResolver::Distance(wanted, InventoryIdResolver::Norm(entry.id));
    if (!entry.displayName.empty()) {
      distance = std::min(
          distance, InventoryIdResolver::Distance(wanted, InventoryIdResolver::Norm(entry.displayName)));
    }
    if (distance < nearest) {
      second = std::exchange(nearest, distance);
      best = entry;
    } else if (distance < second && entry.id != best->id) {
      second = distance;
    }
  }
  return nearest <= allowed && nearest < second ? best : std::nullopt;
}

}  // namespace

std::vector<Entry> InventoryIdResolver::All() {
  const Catalogues& content = Content();
  std::vector<Entry> entries;
  AddAll(entries, InventoryKind::Cannon, content.cannons);
  AddAll(entries, InventoryKind::Ammo, content.ammunition);
  AddAll(entries, InventoryKind::Sail, content.sails);
  AddAll(entries, InventoryKind::Harpoon, content.harpoons);
  AddAll(entries, InventoryKind::Item, content.items);
  return entries;
}

std::optional<Entry> InventoryIdResolver::Resolve(std::string_view typed) {
  typed = Trim(typed);
  if (typed.empty()) return std::nullopt;
  const std::vector<Entry> entries = All();
  const auto exact = std::ranges::find(entries, typed, &Entry::id);
  if (exact != entries.end()) return *exact;

  const std::string wanted = Norm(typed);
  if (wanted.empty()) return std::nullopt;
  const auto same = std::ranges::find_if(entries, [&](const Entry& entry) {
    return Norm(entry.id) == wanted || Norm(entry.displayName) == wanted;
  });
  return same != entries.end() ? *same : Nearest(entries, wanted);
}

std::string_view InventoryIdResolver::KindName(InventoryKind kind) {
  constexpr std::string_view kNames[] = {"", "top", "gülle", "yelken", "zıpkın", "eşya"};
  static_assert(std::size(kNames) == EnumEntries(InventoryKind{}).size());
  return kNames[static_cast<size_t>(kind)];
}

std::string InventoryIdResolver::Norm(std::string_view text) {
  std::string norm = PlainLetters(text);
  std::erase_if(norm,
                [](char each) { return !(each >= 'a' && each <= 'z') && !(each >= '0' && each <= '9'); });
  return norm;
}

int32_t InventoryIdResolver::Distance(std::string_view a, std::string_view b) {
  const auto rows = static_cast<int32_t>(a.size()), columns = static_cast<int32_t>(b.size());
  if (a.empty() || b.empty()) return std::max(rows, columns);
  if (std::abs(rows - columns) > 3) return 99;
  std::vector<int32_t> above(b.size() + 1), row(b.size() + 1);
  std::iota(above.begin(), above.end(), 0);
  for (size_t i = 1; i <= a.size(); ++i) {
    row[0] = static_cast<int32_t>(i);
    for (size_t j = 1; j <= b.size(); ++j)
      row[j] = std::min({row[j - 1] + 1, above[j] + 1, above[j - 1] + (a[i - 1] == b[j - 1] ? 0 : 1)});
    above.swap(row);
  }
  return above.back();
}
