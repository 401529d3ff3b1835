#include "common/operators/LiveConfig.h"

#include <algorithm>
#include <unordered_set>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "base/TextFile.h"
#include "common/content/PurchaseDefinitions.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"

namespace {

constexpr double kCheckInterval = 3;
constexpr int kHighestBoost = 100;

// One file that is read again when it has changed. `Content` is what it says; its default is the neutral
// state.
template <class Content>
class LiveFile {
 public:
  using Parse = Content (*)(std::string_view text);  // throws what is to be logged

  LiveFile(std::string_view name, std::string_view whenUnreadable, Parse parse)
      : name_(name), whenUnreadable_(whenUnreadable), parse_(parse) {}

  const Content& Get() {
    const double now = Clock::Current().RealTime();
    if (now - checkedAt_ < kCheckInterval) return content_;
    checkedAt_ = now;
    const Path file = LiveConfig::Dir() / name_;
    const auto stamp = LastWriteTime(file);
    if (stamp == stamp_) return content_;
    stamp_ = stamp;
    if (!stamp) {
      content_ = {};
      LogInfo("[LiveConfig] {}", Content::kRemoved);
      return content_;
    }
    try {
      content_ = parse_(ReadText(file).value_or(""));
      LogInfo("[LiveConfig] {}", content_.Describe());
    } catch (const std::exception& error) {
      LogError("[LiveConfig] {} okunamadı ({} korunuyor): {}", name_, whenUnreadable_, error.what());
    }
    return content_;
  }

 private:
  std::string_view name_, whenUnreadable_;
  Parse parse_;
  double checkedAt_ = -kCheckInterval;
  std::optional<UtcTime> stamp_;
  Content content_;
};

// The lines without comments and outer blanks.
std::vector<std::string_view> MeantLines(std::string_view text) {
  auto lines = Split(text, '\n');
  for (std::string_view& line : lines) line = Trim(line.substr(0, line.find('#')));
  return lines;
}

struct Boosts {
  static constexpr std::string_view kRemoved = "boosts.cfg kaldırıldı — hızlandırmalar normale döndü.";
  int xp = 1, loot = 1, quest = 1;

  std::string Describe() const {
    return fmt::format("Hızlandırmalar: XP x{}, ganimet x{}, görev adımı {}", xp, loot, quest);
  }

  static Boosts Parse(std::string_view text) {
    Boosts boosts;
    for (const std::string_view line : MeantLines(text)) {
      const size_t equals = line.find('=');
      if (equals == line.npos) continue;
      const std::string key = ToLower(Trim(line.substr(0, equals)));
      int* boost = key == "xp"      ? &boosts.xp
                   : key == "loot"  ? &boosts.loot
                   : key == "quest" ? &boosts.quest
                                    : nullptr;
      const auto value = ParseInt(line.substr(equals + 1));
      if (boost && value) *boost = std::clamp(*value, 1, kHighestBoost);
    }
    return boosts;
  }
};

struct BetaPlayers {
  static constexpr std::string_view kRemoved = "beta_players.txt kaldırıldı.";
  std::unordered_set<int32_t> accounts;

  std::string Describe() const { return fmt::format("Beta katılımcıları: {} hesap", accounts.size()); }

  static BetaPlayers Parse(std::string_view text) {
    BetaPlayers players;
    for (const std::string_view line : MeantLines(text)) {
      if (const auto account = ParseInt(line); account > 0) players.accounts.insert(*account);
    }
    return players;
  }
};

struct LiveRedeemCodeList {
  std::optional<std::vector<RedeemCodeDefinition>> codes;
};
JSON_RECORD(LiveRedeemCodeList, codes)

struct CodeList {
  static constexpr std::string_view kRemoved = "redeem_codes.json kaldırıldı — dosya kodları kapandı.";
  std::shared_ptr<const LiveConfig::Codes> byCode = std::make_shared<LiveConfig::Codes>();

  // The codes themselves are worth money and never go to the log.
  std::string Describe() const { return fmt::format("Kullan-kodları yüklendi: {}", byCode->size()); }

  static LiveRedeemCodeList ReadList(std::string_view text) {
    try {
      return FromJson<LiveRedeemCodeList>(text);
    } catch (const JsonError& error) {
      // The parser quotes what it read last.
      const std::string_view reason = error.what();
      throw std::runtime_error(std::string(reason.substr(0, reason.find("; last read"))));
    }
  }

  static CodeList Parse(std::string_view text) {
    auto list = ReadList(text);
    if (!list.codes) throw std::runtime_error("\"codes\" listesi yok");
    LiveConfig::Codes codes;
    for (RedeemCodeDefinition& definition : *list.codes) {
      definition.code = ToUpper(Trim(definition.code));
      if (definition.code.empty()) continue;
      std::string code = definition.code;
      codes.insert_or_assign(std::move(code), std::move(definition));
    }
    return {std::make_shared<LiveConfig::Codes>(std::move(codes))};
  }
};

struct LiveFiles {
  LiveFile<Boosts> boosts{"boosts.cfg", "eski ayar", Boosts::Parse};
  LiveFile<BetaPlayers> betaPlayers{"beta_players.txt", "eski liste", BetaPlayers::Parse};
  LiveFile<CodeList> redeemCodes{"redeem_codes.json", "eski liste", CodeList::Parse};
};

ProgramLocal<LiveFiles> files;

}  // namespace

Path LiveConfig::Dir() {
  return Program::Current().dataFolder / "live";
}

int LiveConfig::XpMultiplier() {
  return files->boosts.Get().xp;
}
int LiveConfig::LootMultiplier() {
  return files->boosts.Get().loot;
}
int LiveConfig::QuestStep() {
  return files->boosts.Get().quest;
}

bool LiveConfig::IsBetaPlayer(int accountId) {
  return files->betaPlayers.Get().accounts.contains(accountId);
}

std::shared_ptr<const LiveConfig::Codes> LiveConfig::RedeemCodes() {
  return files->redeemCodes.Get().byCode;
}
