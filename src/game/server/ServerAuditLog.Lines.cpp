// The form of the lines: {"id":1,"t":1766430600000,"kind":"player.login","sev":0,"acc":7,"name":"Ali",…}
#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "base/Json.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "game/server/ServerAuditLog.h"

namespace {

// Reads one line from left to right. A search looks at millions of them, so nothing is built that nobody
// asked for.
class LineReader {
 public:
  explicit LineReader(std::string_view text) : text_(text) {}

  bool Take(char sign) {
    SkipBlanks();
    if (at_ >= text_.size() || text_[at_] != sign) return false;
    ++at_;
    return true;
  }

  // Calls `onMember(name)` for each member; it must read the value. False for what is no object.
  template <class OnMember>
  bool ReadObject(OnMember onMember) {
    if (!Take('{')) return false;
    if (Take('}')) return true;
    std::string name;
    do {
      if (!ReadText(name) || !Take(':') || !onMember(std::string_view(name))) return false;
    } while (Take(','));
    return Take('}');
  }

  // A null reads as empty.
  bool ReadText(std::string& to) {
    SkipBlanks();
    to.clear();
    if (text_.substr(at_, 4) == "null") {
      at_ += 4;
      return true;
    }
    if (!Take('"')) return false;
    while (true) {
      const size_t stop = text_.find_first_of("\"\\", at_);
      if (stop == text_.npos) return false;
      to.append(text_, at_, stop - at_);
      at_ = stop + 1;
      if (text_[stop] == '"') return true;
      if (!ReadEscape(to)) return false;
    }
  }

  int64_t ReadWhole() {
    SkipBlanks();
    int64_t value = 0;
    const auto [end, error] = std::from_chars(text_.data() + at_, text_.data() + text_.size(), value);
    at_ = static_cast<size_t>(end - text_.data());
    return error == std::errc() ? value : 0;
  }

  // The value as it stands; empty when there is none.
  std::string_view SkipValue() {
    SkipBlanks();
    const size_t start = at_;
    if (at_ < text_.size() && text_[at_] == '"') return SkipText() ? text_.substr(start, at_ - start) : "";
    if (at_ < text_.size() && (text_[at_] == '{' || text_[at_] == '[')) {
      int depth = 0;
      do {
        at_ = std::min(text_.find_first_of("\"{}[]", at_), text_.size());
        if (at_ == text_.size()) return {};
        if (text_[at_] == '"') {
          if (!SkipText()) return {};
          continue;
        }
        depth += text_[at_] == '{' || text_[at_] == '[' ? 1 : -1;
        ++at_;
      } while (depth > 0);
      return text_.substr(start, at_ - start);
    }
    at_ = std::min(text_.find_first_of(",}] ", at_), text_.size());
    return text_.substr(start, at_ - start);
  }

 private:
  void SkipBlanks() {
    while (at_ < text_.size() &&
           (text_[at_] == ' ' || text_[at_] == '\t' || text_[at_] == '\r' || text_[at_] == '\n'))
      ++at_;
  }

  bool SkipText() {
    for (++at_; at_ < text_.size(); ++at_) {
      if (text_[at_] == '\\')
        ++at_;
      else if (text_[at_] == '"')
        return ++at_, true;
    }
    return false;
  }

  std::optional<char32_t> ReadUnit() {
    const std::string_view digits = text_.substr(at_, 4);
    uint32_t unit = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), unit, 16);
    if (digits.size() < 4 || error != std::errc() || end != digits.data() + 4) return std::nullopt;
    at_ += 4;
    return unit;
  }

  bool ReadEscape(std::string& to) {
    if (at_ >= text_.size()) return false;
    const char sign = text_[at_++];
    if (sign == 'u') {
      auto character = ReadUnit();
      if (!character) return false;
      // Two halves of one character beyond U+FFFF.
      if (*character >= 0xD800 && *character < 0xDC00 && text_.substr(at_, 2) == "\\u") {
        at_ += 2;
        const auto second = ReadUnit();
        if (!second) return false;
        character = 0x10000 + ((*character - 0xD800) << 10) + (*second - 0xDC00);
      }
      const bool isCharacter = *character < 0xD800 || (*character > 0xDFFF && *character <= 0x10FFFF);
      AppendCharacter(to, isCharacter ? *character : 0xFFFD);
      return true;
    }
    constexpr std::string_view kSigns = "\"\\/bfnrt", kMeanings = "\"\\/\b\f\n\r\t";
    const size_t place = kSigns.find(sign);
    if (place == kSigns.npos) return false;
    to += kMeanings[place];
    return true;
  }

  std::string_view text_;
  size_t at_ = 0;
};

// The raw value of a member; empty when it is missing.
std::string_view MemberOf(std::string_view object, std::string_view key) {
  std::string_view found;
  LineReader reader(object);
  reader.ReadObject([&](std::string_view name) {
    const std::string_view value = reader.SkipValue();
    if (name == key) found = value;
    return !value.empty() && found.empty();
  });
  return found;
}

}  // namespace

std::string_view ServerAuditLog::CategoryOf(std::string_view kind) {
  const auto begins = [kind](auto... starts) { return (kind.starts_with(starts) || ...); };
  if (begins("money.")) return "money";
  if (begins("item.")) return "items";
  if (begins("staff.", "admin.")) return "staff";
  if (begins("guild.")) return "guild";
  if (begins("pvp.", "combat.")) return "combat";
  if (begins("server.") || kind == "console.start") return "system";
  if (begins("chat.") && kind != "chat.throttled") return "chat";
  if (begins("quest.", "player.")) return "player";
  if (begins("login.", "console.", "security.", "save.", "queue.", "bot.") || kind.ends_with(".throttled")) {
    return "security";
  }
  return "other";
}

void ServerAuditLog::AppendJsonLine(std::string& to, const Entry& entry) {
  fmt::format_to(std::back_inserter(to),
                 R"({{"id":{},"t":{},"kind":{},"sev":{},"acc":{},"name":{},"actor":{},"msg":{},"cat":"{}")",
                 entry.id, entry.unixMs, JsonString(entry.kind), static_cast<int32_t>(entry.severity),
                 entry.accountId, JsonString(entry.playerName),
                 entry.actor.empty() ? "null" : JsonString(entry.actor), JsonString(entry.message),
                 entry.category);
  if (!entry.dataJson.empty()) to.append(",\"data\":").append(entry.dataJson);
  to += "}\n";
}

bool ServerAuditLog::TryParseLine(std::string_view line, Entry& entry) {
  entry.id = entry.unixMs = entry.delta = 0;
  entry.accountId = 0;
  entry.severity = AuditSeverity::Info;
  for (std::string* text : {&entry.kind, &entry.playerName, &entry.actor, &entry.message, &entry.category,
                            &entry.dataJson, &entry.unit}) {
    text->clear();
  }
  LineReader reader(line);
  const bool good = reader.ReadObject([&](std::string_view name) {
    if (name == "id") return entry.id = reader.ReadWhole(), true;
    if (name == "t") return entry.unixMs = reader.ReadWhole(), true;
    if (name == "acc") return entry.accountId = static_cast<int32_t>(reader.ReadWhole()), true;
    if (name == "sev") {
      entry.severity = static_cast<AuditSeverity>(std::clamp<int64_t>(reader.ReadWhole(), 0, 3));
      return true;
    }
    if (name == "kind") return reader.ReadText(entry.kind);
    if (name == "name") return reader.ReadText(entry.playerName);
    if (name == "actor") return reader.ReadText(entry.actor);
    if (name == "msg") return reader.ReadText(entry.message);
    if (name == "cat") return reader.ReadText(entry.category);
    const std::string_view value = reader.SkipValue();
    if (name == "data") entry.dataJson = value;
    return !value.empty();
  });
  if (!good) return false;
  if (entry.category.empty()) entry.category = CategoryOf(entry.kind);
  if (const bool isMoney = entry.category == "money"; isMoney || entry.category == "items") {
    entry.unit = ExtractDataString(entry.dataJson, isMoney ? "cur" : "type");
    entry.delta = ParseInt64(MemberOf(entry.dataJson, "delta")).value_or(0);
  }
  return true;
}

std::string ServerAuditLog::ExtractDataString(std::string_view dataJson, std::string_view key) {
  std::string text;
  if (!LineReader(MemberOf(dataJson, key)).ReadText(text)) text.clear();
  return text;
}
