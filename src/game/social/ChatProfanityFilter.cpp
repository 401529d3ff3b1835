#include "game/social/ChatProfanityFilter.h"

#include <algorithm>
#include <memory>

#include "base/Log.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/ChatWordLists.h"
#include "engine/ProgramLocal.h"

namespace {

std::string Normalize(std::string_view text) {
  std::string letters;
  for (size_t position = 0; position < text.size();) {
    const char32_t character = NextCharacter(text, position);
    if (IsLetter(character)) AppendCharacter(letters, character);
  }
  return ToTurkishLower(letters);
}

// At any white space, also such as no keyboard has.
std::vector<std::string> WordsOf(std::string_view text) {
  std::vector<std::string> words(1);
  for (size_t position = 0; position < text.size();) {
    const char32_t character = NextCharacter(text, position);
    if (IsWhiteSpace(character))
      words.emplace_back();
    else
      AppendCharacter(words.back(), character);
  }
  return words;
}

std::set<std::string> NormalizeAll(const std::vector<std::string>& words) {
  std::set<std::string> normalized;
  for (const std::string& word : words) normalized.insert(Normalize(word));
  normalized.erase("");
  return normalized;
}

}  // namespace

ChatProfanityFilter::ChatProfanityFilter(const ChatWordLists& words)
    : banned_(NormalizeAll(words.bannedWords)),
      wholeWordOnly_(NormalizeAll(words.wholeWordOnlyWords)),
      exceptions_(NormalizeAll(words.falsePositiveExceptions)) {
  for (const std::string& word : wholeWordOnly_) {
    if (banned_.erase(word) > 0)
      LogWarning("[ChatProfanityFilter] '{}' is on both lists. It is banned as a whole word only.", word);
  }
}

const ChatProfanityFilter& ChatProfanityFilter::Current() {
  static const ProgramLocal<std::unique_ptr<ChatProfanityFilter>> filter;
  if (!*filter) *filter = std::make_unique<ChatProfanityFilter>(ContentOf<ChatWordLists>());
  return **filter;
}

bool ChatProfanityFilter::ContainsBannedWord(std::string_view message) const {
  const std::string letters = Normalize(message);
  const auto isIn = [&letters](const std::string& word) { return letters.find(word) != letters.npos; };
  if (!exceptions_.contains(letters) && std::ranges::any_of(banned_, isIn)) return true;
  return std::ranges::any_of(WordsOf(message), [this](const std::string& word) {
    const std::string normalized = Normalize(word);
    return !exceptions_.contains(normalized) && wholeWordOnly_.contains(normalized);
  });
}
