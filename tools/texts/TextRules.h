// What every text of the game must keep to, in all eight languages:
//
//   - no language is missing, and no key comes twice
//   - the same places ("{0}"), tags and line breaks as the Turkish, and the same blanks at its ends
//   - "names" tells only of places that the text has
//   - a row marked "button": true fits the button that was drawn for the Turkish
//   - what stands in the code has a row
#pragma once

#include <string>
#include <vector>

#include "base/Files.h"

// One line for each fault: `phrases/duels.json, row 12, "Gemi": German is missing`.
std::vector<std::string> FindTextFaults(const Path& textFolder, const Path& sourceFolder);
