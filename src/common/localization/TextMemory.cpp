#include "common/localization/TextMemory.h"

#include <algorithm>
#include <cstring>

#include "base/Text.h"
#include "common/localization/TextPlaces.h"

namespace {

constexpr size_t kTrace = sizeof(uint32_t);

uint32_t TraceAt(std::string_view text, size_t position) {
  uint32_t trace;
  std::memcpy(&trace, text.data() + position, kTrace);
  return trace;
}

template <class Visit>
void ForEachTrace(std::string_view text, Visit visit) {
  for (size_t position = 0; position + kTrace <= text.size(); ++position) visit(TraceAt(text, position));
}

}  // namespace

TextMemory::TextMemory(std::shared_ptr<const LocalizationDatabase> database)
    : database_(std::move(database)) {
  for (const LocalizationEntry& entry : database_->entries) {
    if (IsBlank(entry.key)) continue;
    for (const auto& [name, language] : EnumEntries(GameLanguage{})) Remember(entry, language);
  }
  std::stable_sort(templates_.begin(), templates_.end(), [](const Template& a, const Template& b) {
    return a.pattern.literalLength() > b.pattern.literalLength();
  });
  IndexTemplates();
}

void TextMemory::Remember(const LocalizationEntry& entry, GameLanguage language) {
  const std::string_view text = Trim(entry.In(language));
  if (text.empty()) return;
  if (!NextPlace(text)) {
    texts_[static_cast<size_t>(language)].insert(text);
    if (Utf16Length(text) > 1) keys_.try_emplace(text, &entry.key);
    return;
  }
  // Languages often share a text like "HP: {0} / {1}".
  for (const auto& [name, earlier] : EnumEntries(GameLanguage{})) {
    if (earlier == language) break;
    if (Trim(entry.In(earlier)) == text) return;
  }
  if (auto pattern = TextPattern::Make(text)) {
    templates_.push_back({&entry, std::move(*pattern), text.find('\n') != text.npos});
  }
}

void TextMemory::IndexTemplates() {
  std::unordered_map<uint32_t, int> uses;
  for (const Template& each : templates_) {
    ForEachTrace(each.pattern.anchor(), [&](uint32_t trace) { ++uses[trace]; });
  }
  traceMayExist_.resize(1 << 16);
  for (uint32_t i = 0; i < templates_.size(); ++i) {
    const std::string& anchor = templates_[i].pattern.anchor();
    if (anchor.size() < kTrace) {
      templatesWithoutTrace_.push_back(i);
      continue;
    }
    uint32_t rarest = TraceAt(anchor, 0);
    ForEachTrace(anchor, [&](uint32_t trace) {
      if (uses[trace] < uses[rarest]) rarest = trace;
    });
    templatesByTrace_[rarest].push_back(i);
    traceMayExist_[rarest & 0xFFFF] = true;
  }
}

const std::string* TextMemory::KeyOf(std::string_view trimmed) const {
  const auto found = keys_.find(trimmed);
  return found == keys_.end() ? nullptr : found->second;
}

std::optional<TextMemory::Found> TextMemory::FindTemplate(std::string_view trimmed, Rows rows) const {
  std::vector<uint32_t> candidates = templatesWithoutTrace_;
  ForEachTrace(trimmed, [&](uint32_t trace) {
    if (!traceMayExist_[trace & 0xFFFF]) return;
    const auto found = templatesByTrace_.find(trace);
    if (found != templatesByTrace_.end()) {
      candidates.insert(candidates.end(), found->second.begin(), found->second.end());
    }
  });
  std::sort(candidates.begin(), candidates.end());
  for (const uint32_t candidate : candidates) {
    const Template& each = templates_[candidate];
    if (rows == Rows::MultiLineOnly && !each.multiLine) continue;
    if (trimmed.find(each.pattern.anchor()) == trimmed.npos) continue;
    if (auto arguments = each.pattern.Match(trimmed)) return Found{*each.row, std::move(*arguments)};
  }
  return std::nullopt;
}

bool TextMemory::IsIn(GameLanguage language, std::string_view trimmed) const {
  return texts_[IsGameLanguage(language) ? static_cast<size_t>(language) : 0].contains(trimmed);
}
