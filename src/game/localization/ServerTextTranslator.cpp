/*
 * Turns texts that come from the server into the player's language. Translate first puts item
 * names right, then unpacks a packed text or looks the text up in a TextMemory, as a whole and
 * then line by line. The memory is built once for each database and kept in Knowledge;
 * PrewarmAsync can have a worker build it beforehand, and MemoryOf collects the result or builds
 * it on the spot. Text that isn't recognised comes back unchanged.
 */
#include "game/localization/ServerTextTranslator.h"

#include "base/Text.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "game/localization/HudUi.h"
#include "game/localization/ItemNameLocalizer.h"
#include "game/localization/LocalizationManager.h"
#include "game/localization/TextMemory.h"
#include "game/localization/TextPlaces.h"

namespace {

using Database = std::shared_ptr<const LocalizationDatabase>;
using Memory = std::shared_ptr<const TextMemory>;

// The memory belongs to builtFor, and the work under way to warmingFor. Both hold their database,
// so a new one can't get the same address and be taken for the old one.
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
      // Blocks until the worker is done, which costs no more than the rest of its work. If the
      // worker failed, memory stays empty and is built below.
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

// One line, or the whole of a text that has several. Nothing when it is unknown or in the player's language
// already.
std::optional<std::string> TranslateLine(const LocalizationManager& manager, const TextMemory& memory,
                                         std::string_view line, TextMemory::Rows rows) {
  const std::string_view trimmed = Trim(line);
  if (trimmed.empty() || memory.IsIn(manager.CurrentLanguage(), trimmed)) return std::nullopt;
  const auto withOuterBlanks = [&](std::string_view translated) {
    const size_t start = line.find(trimmed);
    std::string whole(line.substr(0, start));
    return whole.append(translated).append(line.substr(start + trimmed.size()));
  };
  // A phrase known word for word goes before the templates, which need a search and filled places.
  if (const std::string* key = memory.KeyOf(trimmed)) return withOuterBlanks(manager.Get(*key, trimmed));

  auto found = memory.FindTemplate(trimmed, rows);
  if (!found) return std::nullopt;
  // Arguments can be known phrases themselves, such as a name inside a sentence, and are then
  // translated too. Others, such as numbers, stay as they are.
  for (std::string& argument : found->arguments) {
    if (const std::string* key = memory.KeyOf(Trim(argument))) argument = manager.Get(*key, argument);
  }
  const auto filled = FillPlaces(manager.Get(found->key), found->arguments);
  return filled ? std::optional(withOuterBlanks(*filled)) : std::nullopt;
}

std::string TranslateTemplates(const std::string& text) {
  if (text.empty()) return text;
  if (text.front() == HudUi::kPackMark) return HudUi::Unpack(text);
  const LocalizationManager* manager = LocalizationManager::Instance();
  if (!manager) return text;
  const TextMemory& memory = MemoryOf(manager->database);

  const bool hasLines = text.find('\n') != text.npos;
  // A text of several lines is first compared as a whole with the rows that have several lines
  // themselves; rows of one line get their turn below, line by line.
  const auto rows = hasLines ? TextMemory::Rows::MultiLineOnly : TextMemory::Rows::All;
  if (auto whole = TranslateLine(*manager, memory, text, rows)) return *whole;
  if (!hasLines) return text;

  std::string lines;
  for (std::string_view line : Split(text, '\n')) {
    while (line.ends_with('\r')) line.remove_suffix(1);
    // The address tells the first line from the others even when it is empty. For "\nShip" nothing
    // has been collected when the second line comes, yet its break must be kept. This needs Split
    // to return views into the text itself.
    if (!lines.empty() || line.data() != text.data()) lines += '\n';
    lines += TranslateLine(*manager, memory, line, TextMemory::Rows::All).value_or(std::string(line));
  }
  return lines;
}

}  // namespace

std::string ServerTextTranslator::Translate(std::string_view text) {
  return TranslateTemplates(ItemNameLocalizer::Localize(text));
}

void ServerTextTranslator::PrewarmAsync() {
  const LocalizationManager* manager = LocalizationManager::Instance();
  Knowledge& known = *knowledge;
  // Does nothing when the memory for this database is there or already ordered, so repeated calls
  // are cheap.
  if (!manager || known.builtFor == manager->database || known.warmingFor == manager->database) return;
  known.warmingFor = manager->database;
  known.warming = Program::Current().workers.Run(
      [database = manager->database] { return Memory(std::make_shared<TextMemory>(database)); });
}
