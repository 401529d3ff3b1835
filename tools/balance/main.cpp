// balance CONTENT: plays a captain's way through the designers' tables, prints it, and fails when a table is
// faulty or the economy breaks one of its laws.
#include <cstdio>

#include "Career.h"
#include "Laws.h"
#include "base/Format.h"
#include "game/content/ContentLoader.h"

namespace {

std::string Span(double from, double to, std::string_view form) {
  const std::string first = Format(form, from), last = Format(form, to);
  return first == last ? first : first + " → " + last;
}

// A dash when there is nothing left to buy.
std::string Time(double value, std::string_view form) {
  return value > 0 ? Format(form, value) : "–";
}

void Print(const Catalogues& catalogues, const Career& career) {
  std::puts(
      "level | reached after | guns | volley damage | main crew HP | volleys | fight | HP lost in a fight | "
      "gold per hour: ships + quests | pearls/h | XP/h | next gun | next deck");
  for (int32_t level = 1; level <= kMaxLevel; ++level) {
    const LevelPlay& play = career.Level(level);
    const std::string line = Format(
        "{0} | {1:F1} h | {2} | {3} | {4:N0} | {5} | {6} s | {7:N0} of {8:N0} | {9:N0}k + {10:N0}k | {11:N0} "
        "| {12:N0} | "
        "{13} | {14}",
        level, play.reachedAfterHours, Span(play.guns[0], play.guns[1], "{0}"),
        Span(play.volleyDamage[0], play.volleyDamage[1], "{0:N0}"), play.crew->maxHp,
        Span(play.volleys[0], play.volleys[1], "{0}"),
        Span(play.fightSeconds[0], play.fightSeconds[1], "{0:F0}"), play.hpLost, play.shipHp,
        play.goldFromShips / 1000, play.goldFromQuests / 1000, play.pearls, play.xp, play.nextGunMinutes,
        play.nextDeckHours);
    std::puts(line.c_str());
  }
  int32_t level = 0;
  for (const auto& map : catalogues.bonusMaps->maps) {
    level += 3;  // each is made for captains three levels further on
    const double minutes = BonusMapMinutes(catalogues, career, map, level);
    std::puts(Format("{0}, at level {1}: {2:F0} min", map.displayNameEnglish, level, minutes).c_str());
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::fputs("usage: balance CONTENT\n", stderr);
    return 2;
  }
  try {
    const Catalogues catalogues = LoadCatalogues(Resources({arguments[1]}));
    const Career career = PlayCareer(catalogues);
    Print(catalogues, career);
    const auto broken = BrokenLaws(catalogues, career);
    for (const std::string& law : broken) std::fprintf(stderr, "%s\n", law.c_str());
    return broken.empty() ? 0 : 1;
  } catch (const ContentError& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
