// What the designers' records need besides themselves: each name stands in the texts, in the same words, and
// each icon has its recipe, as has each body.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/Files.h"
#include "common/content/Catalogues.h"
#include "common/localization/LocalizationEntry.h"

// Those with a key, and the phrases, which have none.
std::vector<LocalizationEntry> WrittenTexts(const Resources& resources);

// The icons that the recipes of a content folder paint, by their resource paths.
std::set<std::string> PaintedIcons(const Path& contentFolder);

// The bodies of ships and monsters that they paint, each with its name.
std::map<std::string, std::string> PaintedBodies(const Path& contentFolder);

std::vector<std::string> FindRecordFaults(const Catalogues& content,
                                          const std::vector<LocalizationEntry>& texts,
                                          const std::set<std::string>& icons,
                                          const std::map<std::string, std::string>& bodies);
// Items that don't say what they do: each would be a speed stone.
std::vector<std::string> FindForgottenUses(const Catalogues& content, const Path& contentFolder);
