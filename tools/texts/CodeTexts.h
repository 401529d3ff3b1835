// Texts that stand in the code: in Turkish and English, with the other six languages in the phrase table, or
// by their key with the Turkish. One that is in no table is a fault, and so is another Turkish than there:
// the server sends its own, and clients know a text by its words.
//
// The code is read as text. Two literals side by side are taken for such a pair where HudUi asks for them,
// and anywhere else when both look like words that players read: HudUi::L("Gemi", "Ship"), {"ship", "Gemi",
// "Ship"}.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/Files.h"

// `hud/TopPanelUI.cpp:12: "Gemi", "Ship" has no row in the phrases`
std::vector<std::string> FindUntranslated(const Path& sourceFolder,
                                          const std::map<std::string, std::string>& turkishByKey,
                                          const std::set<std::string>& phrases);
