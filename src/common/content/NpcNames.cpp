#include "common/content/NpcNames.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/NpcTemplate.h"
#include "engine/ProgramLocal.h"

namespace {

struct NameTable {
  std::unordered_map<std::string, std::string> byLowerName;
  // Only names that differ. Longest first: "Admiral Red Korsar" must go before "Red Korsar".
  std::vector<std::pair<std::string, std::string>> byLength;

  NameTable() {
    for (const NpcTemplate& npc : ContentOf<Catalogue<NpcTemplate>>()) {
      byLowerName.emplace(ToLower(npc.npcName), npc.displayName);
      if (npc.npcName != npc.displayName) byLength.emplace_back(npc.npcName, npc.displayName);
    }
    std::ranges::stable_sort(byLength, [](auto& a, auto& b) { return a.first.size() > b.first.size(); });
  }
};
const ProgramLocal<NameTable> names;

bool IsWholeWord(std::string_view text, size_t begin, size_t end) {
  const auto letterAt = [&](size_t position) { return IsLetterOrDigit(NextCharacter(text, position)); };
  if (end < text.size() && letterAt(end)) return false;
  if (begin == 0) return true;
  size_t before = begin - 1;
  while (before > 0 && (text[before] & 0xC0) == 0x80) --before;
  return !letterAt(before);
}

}  // namespace

std::string NpcNames::Display(std::string_view internalName) {
  const auto found = names->byLowerName.find(ToLower(Trim(internalName)));
  return found == names->byLowerName.end() ? std::string(internalName) : found->second;
}

std::string NpcNames::DisplayInText(std::string_view text) {
  std::string result(text);
  for (const auto& [internal, display] : names->byLength) {
    for (size_t at = 0; (at = result.find(internal, at)) != std::string::npos;) {
      const bool isShown = result.compare(at, display.size(), display) == 0;
      if (!isShown && IsWholeWord(result, at, at + internal.size())) {
        result.replace(at, internal.size(), display);
        at += display.size();
      } else {
        at += internal.size();
      }
    }
  }
  return result;
}
