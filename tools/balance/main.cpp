// balance CONTENT: plays a captain's way through the designers' tables, prints it, and fails when the economy
// breaks one of its laws, with kFaulty when no game would start with these tables.
#include <cstdio>
#include <initializer_list>
#include <string>

#include "Career.h"
#include "Laws.h"
#include "base/Format.h"

namespace {

constexpr int kFaulty = 3;

std::string Span(double from, double to, std::string_view form) {
  const std::string first = Format(form, from), last = Format(form, to);
  return first == last ? first : first + " → " + last;
}

// A dash when there is nothing left to buy.
std::string Time(double value, std::string_view form) {
  return value > 0 ? Format(form, value) : "–";
}

void PrintRow(std::initializer_list<std::string> cells) {
  std::string line;
  for (const std::string& cell : cells) line += (line.empty() ? "" : " | ") + cell;
  std::puts(line.c_str());
}

void Print(const Catalogues& catalogues, const Career& career) {
  PrintRow({"level", "reached after", "guns", "volley damage", "main crew HP", "volleys", "fight",
            "HP lost in a fight", "repairs", "gold per hour from ships + quests", "pearls/h", "XP/h",
            "next gun", "next deck"});
  for (int32_t level = 1; level <= kMaxLevel; ++level) {
    const LevelPlay& play = career.Level(level);
    PrintRow({std::to_string(level), Format("{0:F1} h", play.reachedAfterHours),
              Span(play.guns[0], play.guns[1], "{0}"),
              Span(play.volleyDamage[0], play.volleyDamage[1], "{0:N0}"), Format("{0:N0}", play.crew->maxHp),
              Span(play.volleys[0], play.volleys[1], "{0}"),
              Span(play.fightSeconds[0], play.fightSeconds[1], "{0:F0}") + " s",
              Format("{0:N0} of {1:N0}", play.hpLost, play.shipHp), Format("{0:F0} %", play.repairs * 100),
              Format("{0:N0}k + {1:N0}k", play.goldFromShips / 1000, play.goldFromQuests / 1000),
              Format("{0:N0}", play.pearls), Format("{0:N0}", play.xp),
              Time(play.nextGunMinutes, "{0:F1} min"), Time(play.nextDeckHours, "{0:F1} h")});
  }
  int32_t level = 0;
  for (const auto& map : catalogues.bonusMaps->maps) {
    level += 3;  // each is made for captains three levels further on
    const auto play = PlayBonusMap(catalogues, map, career.Level(level).volleyDamage[0], 7);
    std::puts(
        Format("{0}, at level {1}: {2:F0} min", map.displayNameEnglish, level, play.seconds / 60).c_str());
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::fputs("usage: balance CONTENT\n", stderr);
    return 2;
  }
  int fault = kFaulty;
  try {
    const Catalogues catalogues = LoadCatalogues(Resources({arguments[1]}));
    fault = 1;  // games start with them
    const Career career = PlayCareer(catalogues);
    Print(catalogues, career);
    const auto broken = BrokenLaws(catalogues, career);
    for (const std::string& law : broken) std::fprintf(stderr, "%s\n", law.c_str());
    return broken.empty() ? 0 : fault;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return fault;
  }
}
