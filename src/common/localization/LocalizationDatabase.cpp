#include "common/localization/LocalizationDatabase.h"

#include "base/Log.h"
#include "base/Text.h"
#include "base/TextFile.h"

namespace {

// French "Oui !" and German "5 %": no line begins with such a sign, and none ends with "«".
void KeepSignsInLine(std::string& text) {
  for (const std::string sign : {":", ";", "!", "?", "%", "»"})
    text = ReplaceAll(text, " " + sign, "\u00A0" + sign);
  text = ReplaceAll(text, "« ", "«\u00A0");
}

}  // namespace

std::vector<LocalizationEntry> ReadTexts(const Resources& resources, const Path& folder) {
  std::vector<LocalizationEntry> all;
  for (const Path& root : resources.folders()) {
    for (const Path& file : ListFiles(root / folder, ".json")) {
      try {
        auto entries = FromJson<std::vector<LocalizationEntry>>(ReadText(file).value_or(""));
        for (LocalizationEntry& entry : entries) {
          KeepSignsInLine(entry.german);
          KeepSignsInLine(entry.french);
        }
        all.insert(all.end(), std::make_move_iterator(entries.begin()),
                   std::make_move_iterator(entries.end()));
      } catch (const JsonError& error) {
        LogError("[Texts] {}: {}", file.string(), error.what());
      }
    }
  }
  return all;
}

LocalizationDatabase LocalizationDatabase::Load(const Resources& resources) {
  return {ReadTexts(resources, "texts/localization")};
}

TextTable ByTurkish(std::vector<LocalizationEntry> entries) {
  TextTable table;
  for (LocalizationEntry& entry : entries) {
    const std::string turkish = entry.turkish;
    if (!table.Contains(turkish)) table.Set(turkish, std::move(entry));
  }
  return table;
}
