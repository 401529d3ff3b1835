#include "common/localization/ServerTextTranslator.h"

#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/TextMemory.h"
#include "common/localization/TextPlaces.h"
#include "common/localization/UiStrings.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Routine.h"
#include "engine/Workers.h"

namespace {

using Database = std::shared_ptr<const LocalizationDatabase>;
using Memory = std::shared_ptr<const TextMemory>;

struct Knowledge {
  Database builtFor, warmingFor;
  Memory memory;
  std::optional<Later<Memory>> warming;
};
const ProgramLocal<Knowledge> knowledge;

const TextMemory& MemoryOf(const Database& database) {
  Knowledge& known = *knowledge;
  if (known.builtFor == database) return *known.memory;
  known.memory.reset();
  if (known.warming && known.warmingFor == database) {
    try {
      known.memory = known.warming->Wait();
    } catch (const std::exception& error) {
      LogWarning("[ServerTextTranslator] Prewarming failed: {}", error.what());
    }
    known.warming.reset();
  }
  if (!known.memory) known.memory = std::make_shared<TextMemory>(database);
  known.builtFor = database;
  return *known.memory;
}

// A rank or another text of the game, or words with the names of goods in them.
std::string TranslateArgument(const LocalizationManager& manager, const TextMemory& memory,
                              std::string_view argument) {
  const std::string* key = memory.KeyOf(Trim(argument));
  return key ? manager.Get(*key, argument) : ItemNameLocalizer::Localize(argument);
}

// "+500 Demir Gülle", though other texts end in "Gülle" as well.
std::optional<std::string> TranslateGoods(std::string_view line) {
  const size_t name = line.starts_with('+') ? line.find(' ') : line.npos;
  if (name == line.npos) return std::nullopt;
  const std::string_view turkish = line.substr(name + 1);
  const std::string local = ItemNameLocalizer::LocalizeName(turkish);
  return local == turkish ? std::nullopt : std::optional(std::string(line.substr(0, name + 1)) + local);
}

// One line, or the whole of a text that has several. Nothing when it is unknown or in the player's language
// already.
std::optional<std::string> TranslateLine(const LocalizationManager& manager, const TextMemory& memory,
                                         std::string_view line, TextMemory::Rows rows) {
  const std::string_view trimmed = Trim(line);
  if (trimmed.empty() || memory.IsIn(manager.CurrentLanguage(), trimmed)) return std::nullopt;
  const auto withOuterBlanks = [&](std::string_view translated) {
    const size_t start = line.find(trimmed);
    std::string whole(line.substr(0, start));
    return whole.append(Trim(translated)).append(line.substr(start + trimmed.size()));
  };
  if (const std::string* key = memory.KeyOf(trimmed)) return withOuterBlanks(manager.Get(*key, trimmed));

  if (const auto goods = TranslateGoods(trimmed)) return withOuterBlanks(*goods);

  auto found = memory.FindTemplate(trimmed, rows);
  if (!found) return std::nullopt;
  for (size_t place = 0; place < found->arguments.size(); ++place) {
    std::string& argument = found->arguments[place];
    if (!found->row.HoldsName(place)) argument = TranslateArgument(manager, memory, argument);
  }
  const auto filled = FillPlaces(manager.Get(found->row.key), found->arguments);
  return filled ? std::optional(withOuterBlanks(*filled)) : std::nullopt;
}

std::string TranslatePlain(const LocalizationManager& manager, std::string_view text) {
  const TextMemory& memory = MemoryOf(manager.database);
  const bool hasLines = text.find('\n') != text.npos;
  const auto rows = hasLines ? TextMemory::Rows::MultiLineOnly : TextMemory::Rows::All;
  if (auto whole = TranslateLine(manager, memory, text, rows)) return *whole;
  if (!hasLines) return ItemNameLocalizer::Localize(text);

  std::string lines;
  for (std::string_view line : Split(text, '\n')) {
    while (line.ends_with('\r')) line.remove_suffix(1);
    if (line.data() != text.data()) lines += '\n';
    const auto translated = TranslateLine(manager, memory, line, TextMemory::Rows::All);
    lines += translated ? *translated : ItemNameLocalizer::Localize(line);
  }
  return lines;
}

std::string TranslatePacked(std::string_view packed) {
  // A mark, the two formats, then the arguments.
  constexpr size_t kFirstArgument = 3;
  const auto parts = Split(packed, HudUi::kPackMark);
  std::string localized(parts[0]);
  for (size_t i = 1; i < parts.size(); ++i) {
    localized += HudUi::kPackMark;
    const bool isGiven = i < kFirstArgument || UiStrings::HoldsName(parts[1], i - kFirstArgument);
    localized += isGiven ? std::string(parts[i]) : ItemNameLocalizer::Localize(parts[i]);
  }
  return HudUi::Unpack(localized);
}

}  // namespace

// Names of goods are replaced in arguments and in texts that nobody knows, never in a text that has yet to be
// found: "Tamirci John {0} gün aktif edildi." is found by its Turkish words alone.
std::string ServerTextTranslator::Translate(std::string_view text) {
  const LocalizationManager* manager = LocalizationManager::Instance();
  if (!manager) return HudUi::Unpack(text);
  return text.starts_with(HudUi::kPackMark) ? TranslatePacked(text) : TranslatePlain(*manager, text);
}

void ServerTextTranslator::PrewarmAsync() {
  const LocalizationManager* manager = LocalizationManager::Instance();
  Knowledge& known = *knowledge;
  if (!manager || known.builtFor == manager->database || known.warmingFor == manager->database) return;
  ItemNameLocalizer::Prewarm();
  known.warmingFor = manager->database;
  known.warming = Program::Current().workers.Run(
      [database = manager->database] { return Memory(std::make_shared<TextMemory>(database)); });
}
