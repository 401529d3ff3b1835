// Knows every text of the database in every language and finds the one that a finished text was made from, so
// that a text written in one language can be shown in another. Building it takes some ten milliseconds;
// asking, microseconds.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "base/OrderedMap.h"
#include "common/localization/LocalizationDatabase.h"
#include "common/localization/TextPattern.h"

class TextMemory {
 public:
  explicit TextMemory(std::shared_ptr<const LocalizationDatabase> database);

  // The key of a text without places. Null when no row has it.
  const std::string* KeyOf(std::string_view trimmed) const;

  struct Found {
    const LocalizationEntry& row;
    std::vector<std::string> arguments;
  };
  // The row with the most fixed text that `trimmed` can have been made from.
  enum class Rows { All, MultiLineOnly };
  std::optional<Found> FindTemplate(std::string_view trimmed, Rows rows) const;

  // Whether the text, without places, is one of that language already.
  bool IsIn(GameLanguage language, std::string_view trimmed) const;

 private:
  struct Template {
    const LocalizationEntry* row;
    TextPattern pattern;
    bool multiLine;
  };
  void Remember(const LocalizationEntry& entry, GameLanguage language);
  void IndexTemplates();

  std::shared_ptr<const LocalizationDatabase> database_;  // all views and pointers below lead into it
  std::unordered_map<std::string_view, const std::string*> keys_;
  std::array<std::unordered_set<std::string_view>, kGameLanguages> texts_;

  std::vector<Template> templates_;  // most fixed text first
  // Four bytes that a template's anchor has and few others share, and which templates those are. A text is
  // only compared with the templates whose four bytes it has.
  std::unordered_map<uint32_t, std::vector<uint32_t>> templatesByTrace_;
  std::vector<uint32_t> templatesWithoutTrace_;
  std::vector<bool> traceMayExist_;  // by the trace's lower 16 bits; answers most questions without the map
};
