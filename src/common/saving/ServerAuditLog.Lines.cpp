// The form of the lines: {"id":1,"t":1766430600000,"kind":"player.login","sev":0,"acc":7,"name":"Ali",…}
#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "base/Json.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/saving/ServerAuditLog.h"

namespace {

std::optional<char32_t> ReadUnit(std::string_view digits) {
  uint32_t unit = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), unit, 16);
  if (digits.size() < 4 || error != std::errc() || end != digits.data() + 4) return std::nullopt;
  return unit;
}

// False for an escape that does not exist.
bool AppendUnescaped(std::string& to, std::string_view raw) {
  while (true) {
    const size_t slash = raw.find('\\');
    to += raw.substr(0, slash);
    if (slash == raw.npos) return true;
    const char sign = raw[slash + 1];
    raw.remove_prefix(slash + 2);
    if (sign == 'u') {
      auto character = ReadUnit(raw.substr(0, 4));
      if (!character) return false;
      raw.remove_prefix(4);
      // Two halves of one character beyond U+FFFF.
      if (*character >= 0xD800 && *character < 0xDC00 && raw.starts_with("\\u")) {
        const auto second = ReadUnit(raw.substr(2, 4));
        if (!second) return false;
        raw.remove_prefix(6);
        character = 0x10000 + ((*character - 0xD800) << 10) + (*second - 0xDC00);
      }
      const bool isCharacter = *character < 0xD800 || (*character > 0xDFFF && *character <= 0x10FFFF);
      AppendCharacter(to, isCharacter ? *character : 0xFFFD);
      continue;
    }
    constexpr std::string_view kSigns = "\"\\/bfnrt", kMeanings = "\"\\/\b\f\n\r\t";
    const size_t place = kSigns.find(sign);
    if (place == kSigns.npos) return false;
    to += kMeanings[place];
  }
}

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
    do {
      const auto name = ReadRawText();
      if (!name || !Take(':') || !onMember(*name)) return false;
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
    const auto raw = ReadRawText();
    return raw && AppendUnescaped(to, *raw);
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
    if (at_ < text_.size() && text_[at_] == '"') return ReadRawText() ? text_.substr(start, at_ - start) : "";
    if (at_ < text_.size() && (text_[at_] == '{' || text_[at_] == '[')) {
      int depth = 0;
      do {
        if (at_ >= text_.size()) return {};
        const char sign = text_[at_];
        if (sign == '"' && !ReadRawText()) return {};
        if (sign == '{' || sign == '[') ++depth;
        if (sign == '}' || sign == ']') --depth;
        if (sign != '"') ++at_;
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

  // What stands between the quotes, escapes and all.
  std::optional<std::string_view> ReadRawText() {
    if (!Take('"')) return std::nullopt;
    const size_t start = at_;
    for (size_t end = start; (end = text_.find('"', end)) != text_.npos; ++end) {
      size_t slashes = 0;
      while (end - slashes > start && text_[end - slashes - 1] == '\\') ++slashes;
      if (slashes % 2 != 0) continue;
      at_ = end + 1;
      return text_.substr(start, end - start);
    }
    return std::nullopt;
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
