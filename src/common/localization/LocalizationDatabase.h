// The texts that have a key, in all languages. Read once, never changed, so workers may read it too.
#pragma once

#include <string_view>
#include <vector>

#include "base/OrderedMap.h"
#include "common/localization/LocalizationEntry.h"
#include "engine/Resources.h"

struct LocalizationDatabase {
  std::vector<LocalizationEntry> entries;

  // Those of texts/localization.
  static LocalizationDatabase Load(const Resources& resources);
};

// All files of a folder, in the order of their names. The log names one that cannot be read, and its texts
// are missing then: a comma keeps nobody from playing. The build's check of the texts is stricter.
std::vector<LocalizationEntry> ReadTexts(const Resources& resources, const Path& folder);

// A table without keys of its own: its texts are found by their exact Turkish.
using TextTable = OrderedMap<std::string, LocalizationEntry>;
// Of equal ones the first counts.
TextTable ByTurkish(std::vector<LocalizationEntry> entries);
