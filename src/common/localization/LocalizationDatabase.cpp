#include "common/localization/LocalizationDatabase.h"

#include "base/TextFile.h"

LocalizationDatabase LocalizationDatabase::Load(const Resources& resources) {
  LocalizationDatabase database;
  for (const Path& folder : resources.folders()) {
    for (const Path& file : ListFiles(folder / "texts/localization", ".json")) {
      try {
        auto entries = FromJson<std::vector<LocalizationEntry>>(ReadText(file).value_or(""));
        database.entries.insert(database.entries.end(), std::make_move_iterator(entries.begin()),
                                std::make_move_iterator(entries.end()));
      } catch (const JsonError& error) {
        throw JsonError(file.string() + ": " + error.what());
      }
    }
  }
  return database;
}

TextTable ByTurkish(std::vector<LocalizationEntry> entries) {
  TextTable table;
  for (LocalizationEntry& entry : entries) {
    const std::string turkish = entry.turkish;
    if (table.Contains(turkish)) throw JsonError(JsonString(turkish) + " is there twice");
    table.Set(turkish, std::move(entry));
  }
  return table;
}
