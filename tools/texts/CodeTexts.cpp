#include "CodeTexts.h"

#include <algorithm>
#include <array>

#include "base/Format.h"
#include "base/Json.h"
#include "base/Text.h"
#include "base/TextFile.h"

namespace {

struct Literal {
  std::string text;
  int line = 0;
  std::string before;  // the code since the last one, without blanks
};

char Unescaped(char character) {
  return character == 'n' ? '\n' : character == 't' ? '\t' : character;
}

std::vector<Literal> LiteralsIn(std::string_view code) {
  std::vector<Literal> literals;
  std::string before;
  int line = 1;
  const auto isAt = [&code](size_t at, std::string_view text) { return code.substr(at).starts_with(text); };
  for (size_t at = 0; at < code.size(); ++at) {
    if (isAt(at, "//")) at = std::min(code.find('\n', at), code.size() - 1);
    line += code[at] == '\n';
    if (isAt(at, "'\"'")) {
      at += 2;
    } else if (code[at] != '"') {
      if (!std::isspace(static_cast<unsigned char>(code[at]))) before += code[at];
    } else {
      // "one " "text"
      if (literals.empty() || !before.empty())
        literals.push_back({.line = line, .before = std::move(before)});
      before.clear();
      std::string& text = literals.back().text;
      for (++at; at < code.size() && code[at] != '"'; ++at)
        text += code[at] == '\\' && at + 1 < code.size() ? Unescaped(code[++at]) : code[at];
    }
  }
  return literals;
}

// "MSG_NEW_SKIN_WON"
bool IsKey(std::string_view text) {
  return text.find('_', 1) != text.npos && text[0] != '_' &&
         text.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_") == text.npos;
}

// "Gemi" and "sail on", but no id, key, path or number.
bool IsForPlayers(std::string_view text) {
  const std::string_view words = Trim(text), first = Utf16Prefix(words, 1), rest = words.substr(first.size());
  if (words.find(' ') != words.npos) return true;
  return ToLower(first) != first && ToLower(rest) == rest &&
         rest.find_first_of("/_#=0123456789") == rest.npos;
}

bool HasTurkishLetter(std::string_view text) {
  return std::ranges::any_of(std::array{"ı", "İ", "ş", "Ş", "ğ", "Ğ", "ç", "Ç", "ö", "Ö", "ü", "Ü"},
                             [text](const char* letter) { return text.find(letter) != text.npos; });
}

// HudUi::L takes a Turkish text and its English, L a key and the Turkish: each shows the wrong words for what
// is meant for the other.
enum class Call { Other, ByTurkish, ByKey };

Call CallOf(const Literal& literal) {
  const auto isOneOf = [&literal](std::initializer_list<const char*> calls) {
    return std::ranges::any_of(calls, [&](const char* call) { return literal.before.ends_with(call); });
  };
  if (isOneOf({"HudUi::L(", "HudUi::In(", "HudUi::Pack("})) return Call::ByTurkish;
  return isOneOf({"L("}) ? Call::ByKey : Call::Other;
}

}  // namespace

std::vector<std::string> FindUntranslated(const Path& sourceFolder,
                                          const std::map<std::string, std::string>& turkishByKey,
                                          const std::set<std::string>& phrases) {
  std::vector<std::string> faults;
  const auto inspect = [&](const Path& file, std::string_view code) {
    const std::vector<Literal> literals = LiteralsIn(code);
    const auto has = [code](const char* text) { return code.find(text) != code.npos; };
    const bool hasPairs = std::ranges::any_of(std::array{"HudUi", "KitWindow", "turkish"}, has);
    for (size_t i = 0; i + 1 < literals.size(); ++i) {
      const std::string &first = literals[i].text, &second = literals[i + 1].text;
      if (literals[i + 1].before != ",") continue;
      const Call call = CallOf(literals[i]);
      const auto row = turkishByKey.find(first);
      const bool isKnownKey = row != turkishByKey.end(), isPhrase = phrases.contains(first);
      const bool isKey = call == Call::ByKey || (call == Call::Other && (isKnownKey || IsKey(first)));
      const bool isPair = call == Call::ByTurkish ||
                          (hasPairs && IsForPlayers(first) && IsForPlayers(second) && first != second &&
                           !HasTurkishLetter(second) && !phrases.contains(second));
      const bool isOtherTurkish = isKey && isKnownKey && IsForPlayers(second) && row->second != second;
      if (isOtherTurkish || (isKey ? !isKnownKey : isPair && !isPhrase)) {
        faults.push_back(
            Format("{0}:{1}: {2}, {3} has {4} in {5}", file.lexically_relative(sourceFolder).string(),
                   literals[i].line, JsonString(first), JsonString(second),
                   isOtherTurkish ? "another Turkish" : "no row", isKey ? "localization/" : "the phrases"));
      }
      if (isPair || isPhrase) ++i;  // what follows is its English
    }
  };
  for (const auto& entry : std::filesystem::recursive_directory_iterator(sourceFolder)) {
    if (entry.is_regular_file()) inspect(entry.path(), ReadText(entry.path()).value_or(""));
  }
  std::ranges::sort(faults);
  return faults;
}
