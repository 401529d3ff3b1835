#include "TextRules.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <set>

#include "CodeTexts.h"
#include "base/Text.h"
#include "base/TextFile.h"
#include "common/localization/LocalizationEntry.h"
#include "common/localization/TextPlaces.h"

namespace {

// Buttons have room for a third more than the Turkish, and for twelve letters in any case.
constexpr double kButtonRoom = 1.3;
constexpr size_t kButtonLetters = 12;

using Parts = std::multiset<std::string_view>;
// By their keys, where the texts stand that were read before.
using Known = std::map<std::string, std::string>;

std::set<std::string> KeysOf(const Known& known) {
  const auto keys = std::views::keys(known);
  return {keys.begin(), keys.end()};
}

Parts PlacesOf(std::string_view text) {
  Parts places;
  for (auto place = NextPlace(text); place; place = NextPlace(text, place->end)) {
    places.insert(text.substr(place->start, place->end - place->start));
  }
  return places;
}

Parts TagsOf(std::string_view text) {
  Parts tags;
  for (size_t start = text.find('<'); start != text.npos; start = text.find('<', start + 1)) {
    const size_t end = text.find('>', start);
    const bool isTag = start + 1 < text.size() && (std::isalpha(text[start + 1]) || text[start + 1] == '/');
    if (end != text.npos && isTag) tags.insert(text.substr(start, end + 1 - start));
  }
  return tags;
}

std::string List(const Parts& parts) {
  std::string list;
  for (const std::string_view part : parts) list += (list.empty() ? "" : " ") + std::string(part);
  return list.empty() ? "none" : list;
}

class Inspector {
 public:
  enum class Key { OfItsOwn, TheTurkish };

  void Inspect(const std::string& file, const JsonValue& rows, Key kind, Known& known) {
    const auto* list = rows.As<JsonValue::Array>();
    if (!list) return faults.push_back(file + ": expected a list of texts"), void();
    for (size_t i = 0; i < list->size(); ++i) {
      place_ = file + ", row " + std::to_string(i + 1);
      InspectRow((*list)[i], kind, known);
    }
  }

  std::vector<std::string> faults;
  std::map<std::string, std::string> turkishByKey;

 private:
  void Fault(const std::string& reason) { faults.push_back(place_ + ": " + reason); }

  void InspectRow(JsonValue row, Key kind, Known& known) {
    const std::string here = place_;
    bool isButton = false;
    if (auto* members = row.As<JsonValue::Object>()) {
      isButton = std::erase_if(*members, [](const auto& member) { return member.first == "button"; }) > 0;
    }
    LocalizationEntry entry;
    try {
      entry = FromJsonValue<LocalizationEntry>(row, JsonMembersAllowed::KnownOnly);
    } catch (const JsonError& error) {
      return Fault(error.what());
    }
    const std::string& key = kind == Key::OfItsOwn ? entry.key : entry.turkish;
    place_ += ", " + JsonString(key);
    if (kind == Key::OfItsOwn && IsBlank(key)) Fault("the key is missing");
    if (kind == Key::TheTurkish && !entry.key.empty()) Fault("the Turkish text is the key of this table");
    if (kind == Key::OfItsOwn) turkishByKey.try_emplace(key, entry.turkish);
    if (const auto [before, isNew] = known.try_emplace(key, here); !isNew)
      Fault("stands in " + before->second + " already");
    for (const size_t name : entry.names) {
      const std::string place = "{" + std::to_string(name) + "}";
      if (!PlacesOf(entry.turkish).contains(place)) Fault("has no place " + place + " for a name");
    }
    for (const auto& [name, language] : EnumEntries(GameLanguage{})) {
      const std::string& text = entry.In(language);
      const bool mayBeEmpty = kind == Key::TheTurkish && language == GameLanguage::Turkish;
      if (IsBlank(text) && !mayBeEmpty)
        Fault(std::string(name) + " is missing");
      else
        CompareWithTurkish(entry.turkish, std::string(name), text, isButton);
    }
  }

  void CompareWithTurkish(std::string_view turkish, const std::string& language, std::string_view text,
                          bool isButton) {
    if (PlacesOf(text) != PlacesOf(turkish)) {
      Fault(language + " has the places " + List(PlacesOf(text)) + ", Turkish " + List(PlacesOf(turkish)));
    }
    if (TagsOf(text) != TagsOf(turkish)) {
      Fault(language + " has the tags " + List(TagsOf(text)) + ", Turkish " + List(TagsOf(turkish)));
    }
    if (std::count(text.begin(), text.end(), '\n') != std::count(turkish.begin(), turkish.end(), '\n')) {
      Fault(language + " has other line breaks than Turkish");
    }
    // A unit (" sn") may stand closer to its number, and what ends with "%" in Turkish has the sign behind
    // the number.
    const bool isUnit = Utf16Length(Trim(turkish)) <= 2;
    if (!isUnit && text.starts_with(' ') != turkish.starts_with(' '))
      Fault(language + " begins unlike Turkish");
    if (!turkish.ends_with('%') && text.ends_with(' ') != turkish.ends_with(' ')) {
      Fault(language + " ends unlike Turkish");
    }
    const size_t room = std::max(kButtonLetters, static_cast<size_t>(Utf16Length(turkish) * kButtonRoom));
    if (isButton && Utf16Length(text) > room) {
      Fault(language + " is " + std::to_string(Utf16Length(text)) +
            " letters long, the button has room for " + std::to_string(room));
    }
  }

  std::string place_;
};

}  // namespace

std::vector<std::string> FindTextFaults(const Path& textFolder, const Path& sourceFolder) {
  Inspector inspector;
  const auto read = [&](const Path& file) {
    try {
      return JsonValue::Parse(ReadText(file).value_or(""));
    } catch (const JsonError& error) {
      inspector.faults.push_back(file.filename().string() + ": " + error.what());
      return JsonValue(JsonValue::Array());
    }
  };
  Known keys, phrases, shipNames;
  const auto inspectFolder = [&](const std::string& folder, Inspector::Key kind, Known& known) {
    for (const Path& file : ListFiles(textFolder / folder, ".json"))
      inspector.Inspect(folder + "/" + file.filename().string(), read(file), kind, known);
  };
  inspectFolder("localization", Inspector::Key::OfItsOwn, keys);
  inspectFolder("phrases", Inspector::Key::TheTurkish, phrases);
  const JsonValue tables = read(textFolder / "ship-names.json");
  for (const std::string table : {"countries", "colors", "classes", "flamas", "nouns"}) {
    const JsonValue* rows = tables.Find(table);
    inspector.Inspect("ship-names.json, " + table, rows ? *rows : JsonValue(), Inspector::Key::TheTurkish,
                      shipNames);
  }
  std::ranges::move(FindUntranslated(sourceFolder, inspector.turkishByKey, KeysOf(phrases)),
                    std::back_inserter(inspector.faults));
  return inspector.faults;
}
