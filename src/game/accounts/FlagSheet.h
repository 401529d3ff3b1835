// "Flags/flags.json": one picture with a cell for each flag, row by row from its upper left corner. The art
// builder writes it, the game reads it.
#pragma once

#include <string>
#include <vector>

#include "base/Json.h"

struct FlagSheet {
  struct Flag {
    std::string code, tr, en;
  };
  int32_t cellW = 0, cellH = 0, flagW = 0, flagH = 0, pad = 0, cols = 1, atlasW = 0, atlasH = 0;
  std::vector<Flag> flags;
};
JSON_RECORD(FlagSheet::Flag, code, tr, en)
JSON_RECORD(FlagSheet, cellW, cellH, flagW, flagH, pad, cols, atlasW, atlasH, flags)
