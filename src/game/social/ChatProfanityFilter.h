// Finds the designers' banned words in what captains write. It compares letters alone, in small ones of the
// Turkish kind, so nobody hides a word behind blanks, dots or digits.
#pragma once

#include <set>
#include <string>
#include <string_view>

struct ChatWordLists;

class ChatProfanityFilter {
 public:
  explicit ChatProfanityFilter(const ChatWordLists& words);
  // With the words of the running program.
  static const ChatProfanityFilter& Current();

  bool ContainsBannedWord(std::string_view message) const;

 private:
  std::set<std::string> banned_;  // wherever their letters follow one another
  std::set<std::string> wholeWordOnly_;
  std::set<std::string> exceptions_;
};
