#include "game/progression/RankingRecord.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "game/progression/SeasonLeague.h"

RankingRecord RankingRecord::Read(int32_t accountId, std::string_view text) {
  RankingRecord record{.accountId = accountId};
  const std::pair<std::string_view, int64_t*> numbers[] = {{"Xp", &record.xp},
                                                           {"Elite", &record.elite},
                                                           {"Battle", &record.battle},
                                                           {"NpcDamage", &record.npcDamage},
                                                           {"PlayerDamage", &record.playerDamage},
                                                           {"RankPoint", &record.rankPoint},
                                                           {"SeasonBase", &record.seasonBase},
                                                           {"SeasonPrevScore", &record.previousScore}};
  for (std::string_view line : Split(text, '\n')) {
    if (line.ends_with('\r')) line.remove_suffix(1);
    const size_t tab = line.find('\t');
    if (tab == line.npos) continue;
    const std::string_view key = line.substr(0, tab), value = line.substr(tab + 1);
    for (const auto& [name, number] : numbers) {
      if (key == name) *number = ParseInt64(value).value_or(0);
    }
    if (key == "Name") record.name = value;
    if (key == "SeasonId") record.season = SeasonLeague::Parse(value);
    if (key == "SeasonPrevId") record.previousSeason = SeasonLeague::Parse(value);
  }
  return record;
}

std::string RankingRecord::Text() const {
  std::string text = Format(
      "Name\t{0}\nXp\t{1}\nElite\t{2}\nBattle\t{3}\nNpcDamage\t{4}\nPlayerDamage\t{5}\nRankPoint\t{6}\n",
      name, xp, elite, battle, npcDamage, playerDamage, rankPoint);
  if (season > 0) text += Format("SeasonId\t{0}\nSeasonBase\t{1}\n", SeasonLeague::Id(season), seasonBase);
  if (previousSeason > 0)
    text +=
        Format("SeasonPrevId\t{0}\nSeasonPrevScore\t{1}\n", SeasonLeague::Id(previousSeason), previousScore);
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
  }
  return 0;
}

int64_t RankingRecord::SeasonScore(int32_t ofSeason) const {
  if (ofSeason == season) return std::max<int64_t>(0, battle - seasonBase);
  return ofSeason == previousSeason ? previousScore : 0;
}

// A clock that is put back begins no season again. Points that are taken away never count against later ones.
void RankingRecord::SetBattle(int64_t points, int32_t currentSeason) {
  if (season < currentSeason) {
    if (season > 0) {
      previousScore = SeasonScore(season);
      previousSeason = season;
    }
    season = currentSeason;
    seasonBase = battle;
  }
  seasonBase = std::min(seasonBase, points);
  battle = points;
}
