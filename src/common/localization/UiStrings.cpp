#include "common/localization/UiStrings.h"

#include "common/localization/LocalizationDatabase.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Resources.h"

namespace {

struct Translations {
  TextTable table = ByTurkish(ReadTexts(Program::Current().resources, "texts/phrases"));
};
const ProgramLocal<Translations> translations;

}  // namespace

const std::string* UiStrings::Get(std::string_view turkish, GameLanguage language) {
  if (language < GameLanguage::Portuguese || !IsGameLanguage(language)) return nullptr;
  const LocalizationEntry* row = translations->table.Find(turkish);
  return row ? &row->In(language) : nullptr;
}

bool UiStrings::HoldsName(std::string_view turkish, size_t place) {
  const LocalizationEntry* row = translations->table.Find(turkish);
  return row && row->HoldsName(place);
}
