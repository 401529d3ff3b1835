// The words that the chat filter refuses.
#pragma once

#include <string>
#include <vector>

#include "base/Json.h"

struct ChatWordLists {
  std::vector<std::string> bannedWords;  // wherever their letters stand in a row, across blanks too
  std::vector<std::string> wholeWordOnlyWords;
  std::vector<std::string> falsePositiveExceptions;
};
JSON_RECORD(ChatWordLists, bannedWords, wholeWordOnlyWords, falsePositiveExceptions)
