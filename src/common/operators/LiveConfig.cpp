/*
 * Holds three operator settings in memory and replaces each one as a whole when its file changes.
 * Open hands each setting to Follow, which ties its Parse, its log texts and its place in
 * `contents` to a LiveFile. The getters just read `contents`, so until a text has been taken they
 * give the neutral state: multipliers of 1, no beta players and no codes.
 */
#include "common/operators/LiveConfig.h"

#include <algorithm>
#include <unordered_set>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/PurchaseDefinitions.h"
#include "common/operators/LiveFile.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"

namespace {

constexpr int kHighestBoost = 100;

// The lines without comments and outer blanks.
std::vector<std::string_view> MeantLines(std::string_view text) {
  auto lines = Split(text, '\n');
  // "xp = 2 # weekend" becomes "xp = 2". Without a '#', find gives npos and the whole line stays.
  // A line that is just a comment becomes empty, and the parsers skip it without a warning.
  for (std::string_view& line : lines) line = Trim(line.substr(0, line.find('#')));
  return lines;
}

void NamePassedOver(std::string_view file, std::string_view line) {
  constexpr size_t kMostShown = 60;
  LogWarning("[LiveConfig] {}: '{}' anlaşılmadı, bu satır sayılmıyor.", file, Utf16Prefix(line, kMostShown));
}

struct Boosts {
  static constexpr std::string_view kFile = "boosts.cfg", kOld = "eski ayar";
  static constexpr std::string_view kRemoved = "boosts.cfg kaldırıldı — hızlandırmalar normale döndü.";
  int xp = 1, loot = 1, quest = 1;

  std::string Describe() const {
    return fmt::format("Hızlandırmalar: XP x{}, ganimet x{}, görev adımı {}", xp, loot, quest);
  }

  // Starts from the neutral values, so a boost the text leaves out falls back to 1 instead of
  // keeping its former value. When a key appears twice, the later line counts.
  static Boosts Parse(std::string_view text) {
    Boosts boosts;
    for (const std::string_view line : MeantLines(text)) {
      if (line.empty()) continue;
      const size_t equals = line.find('=');
      const std::string key = ToLower(Trim(line.substr(0, equals)));
      int* boost = key == "xp"      ? &boosts.xp
                   : key == "loot"  ? &boosts.loot
                   : key == "quest" ? &boosts.quest
                                    : nullptr;
      const auto value = equals == line.npos ? std::nullopt : ParseInt(line.substr(equals + 1));
      // A number out of range is pulled in, not refused: "xp = 250" gives 100 and "xp = 0" gives
      // 1. An unknown key, a missing '=' or a value that is no number leaves the boosts alone and
      // is named in the log.
      if (boost && value)
        *boost = std::clamp(*value, 1, kHighestBoost);
      else
        NamePassedOver(kFile, line);
    }
    return boosts;
  }
};

struct BetaPlayers {
  static constexpr std::string_view kFile = "beta_players.txt", kOld = "eski liste";
  static constexpr std::string_view kRemoved = "beta_players.txt kaldırıldı.";
  std::unordered_set<int32_t> accounts;

  std::string Describe() const { return fmt::format("Beta katılımcıları: {} hesap", accounts.size()); }

  static BetaPlayers Parse(std::string_view text) {
    BetaPlayers players;
    for (const std::string_view line : MeantLines(text)) {
      // An empty optional compares as less than 0, so this one test turns away both text that is
      // no number and ids below 1.
      if (const auto account = ParseInt(line); account > 0)
        players.accounts.insert(*account);
      else if (!line.empty())
        NamePassedOver(kFile, line);
    }
    return players;
  }
};

// The optional tells a missing "codes" from an empty list: the first is refused, the second is
// valid and leaves no code.
struct LiveRedeemCodeList {
  std::optional<std::vector<RedeemCodeDefinition>> codes;
};
JSON_RECORD(LiveRedeemCodeList, codes)

struct LiveRedeemCodesAsWritten {
  std::vector<JsonValue> codes;
};
JSON_RECORD(LiveRedeemCodesAsWritten, codes)

struct CodeList {
  static constexpr std::string_view kFile = "redeem_codes.json", kOld = "eski liste";
  static constexpr std::string_view kRemoved = "redeem_codes.json kaldırıldı — dosya kodları kapandı.";
  // Never null, even after a reset to the default, so whoever asks for the codes gets at least an
  // empty map.
  std::shared_ptr<const LiveConfig::Codes> byCode = std::make_shared<LiveConfig::Codes>();

  // The codes themselves are worth money and never go to the log.
  std::string Describe() const { return fmt::format("Kullan-kodları yüklendi: {}", byCode->size()); }

  // Reads the JSON twice: once leniently into definitions, then entry by entry with unknown
  // members forbidden. One misspelt entry thus costs that code alone, while a fault in the first
  // reading throws and leaves the former list in place.
  static CodeList Parse(std::string_view text) {
    const JsonValue json = JsonValue::Parse(text);
    auto list = FromJsonValue<LiveRedeemCodeList>(json);
    if (!list.codes) throw std::runtime_error("\"codes\" listesi yok");
    RestWhatIsMisspelt(*list.codes, FromJsonValue<LiveRedeemCodesAsWritten>(json).codes);
    LiveConfig::Codes codes;
    for (RedeemCodeDefinition& definition : *list.codes) {
      definition.code = ToUpper(Trim(definition.code));
      if (definition.code.empty()) continue;
      // The key is a copy, because the definition that holds the code is moved into the map by the
      // same call. "abc" and " ABC" both become "ABC", and the later entry wins.
      std::string code = definition.code;
      codes.insert_or_assign(std::move(code), std::move(definition));
    }
    return {std::make_shared<LiveConfig::Codes>(std::move(codes))};
  }

  // Who redeems a code with a "goldRewrad" would never get its gold. One without any gift stays open.
  static void RestWhatIsMisspelt(std::vector<RedeemCodeDefinition>& codes,
                                 const std::vector<JsonValue>& asWritten) {
    // Both lists come from the same array, so the same index means the same entry.
    for (size_t i = 0; i < codes.size(); ++i) {
      try {
        FromJsonValue<RedeemCodeDefinition>(asWritten[i], JsonMembersAllowed::KnownOnly);
      } catch (const JsonError& error) {
        LogError("[LiveConfig] {}: {}. kod anlaşılmadı, düzeltilene kadar kullanılamaz: {}", kFile, i + 1,
                 error.what());
        // Keeps the code and sets the rest of the definition to its defaults. The log names the
        // entry by its position, counted from 1.
        codes[i] = {.code = std::move(codes[i].code)};
      }
    }
  }
};

struct Contents {
  Boosts boosts;
  BetaPlayers betaPlayers;
  CodeList redeemCodes;
};
const ProgramLocal<Contents> contents;

// `Content` is what its file says. Its default is the neutral state, and its Parse throws what is to be
// logged.
template <class Content>
void Follow(Component& server, Content& content) {
  // `wasThere` lives on between calls. It lets the removal be logged once, and not at a start
  // without the file.
  const auto take = [&content, wasThere = false](const std::optional<std::string>& text) mutable {
    if (text) {
      // Parse finishes before the assignment. If it throws, `content` and `wasThere` both stay as
      // they were, and LiveFile passes the fault to `refuse`.
      content = Content::Parse(*text);
      LogInfo("[LiveConfig] {}", content.Describe());
    } else {
      content = {};
      if (wasThere) LogInfo("[LiveConfig] {}", Content::kRemoved);
    }
    wasThere = text.has_value();
  };
  const auto refuse = [](const std::string& fault, bool isOldKept) {
    LogError("[LiveConfig] {} okunamadı ({} {}): {}", Content::kFile, Content::kOld,
             isOldKept ? "korunuyor" : "yok, düzeltilene kadar geçersiz", fault);
  };
  LiveFile::Follow(server, {LiveConfig::Dir() / Content::kFile, take, refuse});
}

}  // namespace

void LiveConfig::Open(Component& server) {
  Follow(server, contents->boosts);
  Follow(server, contents->betaPlayers);
  Follow(server, contents->redeemCodes);
}

Path LiveConfig::Dir() {
  return Program::Current().dataFolder / "live";
}

int LiveConfig::XpMultiplier() {
  return contents->boosts.xp;
}
int LiveConfig::LootMultiplier() {
  return contents->boosts.loot;
}
int LiveConfig::QuestStep() {
  return contents->boosts.quest;
}

bool LiveConfig::IsBetaPlayer(int accountId) {
  return contents->betaPlayers.accounts.contains(accountId);
}

std::shared_ptr<const LiveConfig::Codes> LiveConfig::RedeemCodes() {
  // A caller may hold on to this list: a new reading puts another object in its place and does not
  // alter this one.
  return contents->redeemCodes.byCode;
}
