// One text in the eight languages of the game: a row of the files in content/texts.
#pragma once

#include <string>
#include <vector>

#include "base/Json.h"
#include "common/localization/GameLanguage.h"

struct LocalizationEntry {
  std::string key;  // empty in tables whose key is the Turkish text
  std::string turkish, english, portuguese, german, italian, french, spanish, romanian;
  // The places that hold a name, a captain's for instance. It is the same in every language, also when it is
  // a word of the game: nobody translates Hunter.
  std::vector<size_t> names;

  // Turkish, the language the game is written in, for any value that is no language.
  const std::string& In(GameLanguage language) const;
  bool HoldsName(size_t place) const;
};
JSON_RECORD(LocalizationEntry, key, turkish, english, portuguese, german, italian, french, spanish, romanian,
            names)
