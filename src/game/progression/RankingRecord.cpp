#include "game/progression/RankingRecord.h"

#include <algorithm>

#include "base/Format.h"
#include "common/saving/SavedText.h"
#include "game/progression/SeasonLeague.h"

RankingRecord RankingRecord::Read(const std::string& text) {
  const auto lines = SavedText::Table(text, '\t', 2);
  const auto number = [&lines](std::string_view name) {
    return SavedText::Whole(SavedText::ValueOf(lines, name));
  };
  RankingRecord record{.xp = number("Xp"),
                       .elite = number("Elite"),
                       .battle = number("Battle"),
                       .npcDamage = number("NpcDamage"),
                       .playerDamage = number("PlayerDamage"),
                       .rankPoint = number("RankPoint"),
                       .name = std::string(SavedText::ValueOf(lines, "Name"))};
  // Only of those who have played one.
  const auto season = [&lines](std::string_view name) {
    const bool isThere = std::ranges::any_of(lines, [name](const auto& line) { return line[0] == name; });
    return isThere ? SeasonLeague::Parse(SavedText::ValueOf(lines, name)) : 0;
  };
  if ((record.season = season("SeasonId")) > 0) record.seasonBase = number("SeasonBase");
  if ((record.previousSeason = season("SeasonPrevId")) > 0) record.previousScore = number("SeasonPrevScore");
  return record;
}

std::string RankingRecord::Write(const RankingRecord& record) {
  std::string text = Format(
      "Name\t{0}\nXp\t{1}\nElite\t{2}\nBattle\t{3}\nNpcDamage\t{4}\nPlayerDamage\t{5}\nRankPoint\t{6}\n",
      record.name, record.xp, record.elite, record.battle, record.npcDamage, record.playerDamage,
      record.rankPoint);
  if (record.season > 0)
    text += Format("SeasonId\t{0}\nSeasonBase\t{1}\n", SeasonLeague::Id(record.season), record.seasonBase);
  if (record.previousSeason > 0)
    text += Format("SeasonPrevId\t{0}\nSeasonPrevScore\t{1}\n", SeasonLeague::Id(record.previousSeason),
                   record.previousScore);
  return text;
}

int64_t RankingRecord::Score(RankingType type) const {
  switch (type) {
    case RankingType::ExperiencePoints:
      return xp;
    case RankingType::ElitePoints:
      return elite;
    case RankingType::BattlePoints:
      return battle;
    case RankingType::NpcDamage:
      return npcDamage;
    case RankingType::PlayerDamage:
      return playerDamage;
    case RankingType::GuildXp:
      break;
  }
  return 0;
}

int64_t RankingRecord::SeasonScore(int32_t ofSeason) const {
  if (ofSeason == season) return std::max<int64_t>(0, battle - seasonBase);
  return ofSeason == previousSeason ? previousScore : 0;
}

void RankingRecord::SetBattle(int64_t points, int32_t currentSeason) {
  // Either the later one began under a wrong clock, or the clock is behind now.
  const bool isBack = previousSeason > 0 && previousSeason <= currentSeason && season > currentSeason &&
                      SeasonLeague::IsMistake(season);
  if (isBack || SeasonLeague::HasTurned(season, currentSeason)) {
    // So both keep their points, and each goes on with them whenever the clock shows it.
    const int64_t there = SeasonScore(currentSeason);
    if (season > 0) {
      previousScore = SeasonScore(season);
      previousSeason = season;
    }
    season = currentSeason;
    seasonBase = battle - there;
  }
  // Points that are taken away never count against later ones.
  seasonBase = std::min(seasonBase, points);
  battle = points;
}
