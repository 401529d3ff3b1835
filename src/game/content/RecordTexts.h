// The texts that the designers write into their records, under the keys by which the windows look them up.
// The rows in content/texts/localization add the other languages; their Turkish is the record's own.
#pragma once

#include <string>
#include <vector>

#include "game/content/Catalogues.h"

struct RecordText {
  std::string key, turkish, english;
};

std::vector<RecordText> RecordTexts(const Catalogues& catalogues);
