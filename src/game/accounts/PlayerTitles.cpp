#include "game/accounts/PlayerTitles.h"

#include <algorithm>
#include <set>

#include "common/Captain.h"
#include "common/content/LevelRequirements.h"
#include "common/localization/HudUi.h"
#include "common/operators/AccountsNamed.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/progression/PlayerBattleRankOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"

namespace {

using Deeds = const CaptainDeeds&;

constexpr PlayerTitles::Def kTitles[] = {
    {"captain_8", "Usta Kaptan", "Master Captain", "8. seviyeye ulaş", "Reach level 8",
     [](Deeds deeds) { return deeds.level >= std::min(8, kMaxLevel); }},
    {"elite_5", "Elit Denizci", "Elite Sailor", "Elite 5. seviye", "Elite level 5",
     [](Deeds deeds) { return deeds.eliteLevel >= 5; }},
    {"elite_10", "Efsanevi Elit", "Legendary Elite", "Elite 10. seviye", "Elite level 10",
     [](Deeds deeds) { return deeds.eliteLevel >= 10; }},
    {"elite_15", "Elit Efsanesi", "Elite Legend", "Elite 15. seviye", "Elite level 15",
     [](Deeds deeds) { return deeds.eliteLevel >= 15; }},
    {"captain_12", "Marrowind", "Marrowind", "12. seviyeye ulaş", "Reach level 12",
     [](Deeds deeds) { return deeds.level >= 12; }},
    {"battle_10", "Savaş Gazisi", "War Veteran", "10. savaş rütbesi", "Battle rank 10",
     [](Deeds deeds) { return deeds.battleRank >= 10; }},
    {"battle_30", "Savaş Lordu", "Warlord", "30. savaş rütbesi", "Battle rank 30",
     [](Deeds deeds) { return deeds.battleRank >= 30; }},
    {"hunter", "Korsan Avcısı", "Pirate Hunter", "NPC'lere toplam 10.000.000 hasar",
     "10.000.000 total damage to NPCs", [](Deeds deeds) { return deeds.npcDamage >= 10'000'000; }},
    {"trophies_10", "Kupa Koleksiyoncusu", "Trophy Collector", "10 kupa aç", "Unlock 10 trophies",
     [](Deeds deeds) { return deeds.trophies >= 10; }},
    {"quests_50", "Görev Ustası", "Quest Master", "50 görev tamamla", "Complete 50 quests",
     [](Deeds deeds) { return deeds.quests >= 50; }},
    {"fleet_leader", "Filo Amirali", "Fleet Admiral", "Bir filonun lideri ol", "Lead a fleet",
     [](Deeds deeds) { return deeds.leadsFleet; }},
    {"season_top10", "Sezon Yıldızı", "Season Star", "Bir Sezon Ligi'nde ilk 10", "Top 10 in a Season League",
     [](Deeds deeds) { return deeds.bestSeasonPlace >= 1 && deeds.bestSeasonPlace <= 10; }},
    {"season_champion", "Sezon Şampiyonu", "Season Champion", "Bir Sezon Ligi'nde 1.", "Win a Season League",
     [](Deeds deeds) { return deeds.bestSeasonPlace == 1; }},
    {"kraken_founder", "Kraken Kurucusu", "Kraken Founder", "Kraken Paketi'nin ilk alıcılarına özel",
     "Exclusive to the first Kraken Pack buyers", [](Deeds deeds) { return deeds.isKrakenFounder; }},
};

// The accounts of a sale long past.
struct KrakenFounders {
  std::set<int32_t> accounts = AccountsNamed("krakenFounders");
};
const ProgramLocal<KrakenFounders> krakenFounders;

}  // namespace

std::span<const PlayerTitles::Def> PlayerTitles::All() {
  return kTitles;
}

const PlayerTitles::Def* PlayerTitles::Find(std::string_view id) {
  const auto found = std::ranges::find(kTitles, id, &Def::id);
  return found == std::end(kTitles) ? nullptr : found;
}

std::string PlayerTitles::Display(std::string_view id) {
  const Def* title = Find(id);
  return title ? HudUi::L(title->tr, title->en) : "";
}

bool PlayerTitles::ServerIsEarned(const Object* ship, std::string_view id) {
  const Def* title = Find(id);
  return title && ship && title->earned(DeedsOf(*ship));
}

std::vector<std::string> PlayerTitles::ServerEarned(const Object* ship) {
  std::vector<std::string> earned;
  if (!ship) return earned;
  const CaptainDeeds deeds = DeedsOf(*ship);
  for (const Def& each : kTitles) {
    if (each.earned(deeds)) earned.emplace_back(each.id);
  }
  return earned;
}

int32_t PlayerTitles::BestSeasonPlace(const Object& ship) {
  const int32_t account = Captain::Of(ship).account;
  const auto* ranking = RankingManagerOnline::Instance();
  return account > 0 && ranking ? ranking->ServerGetBestSeasonPlace(account) : 0;
}

CaptainDeeds PlayerTitles::DeedsOf(const Object& ship) {
  CaptainDeeds deeds{.bestSeasonPlace = BestSeasonPlace(ship),
                     .isKrakenFounder = krakenFounders->accounts.contains(Captain::Of(ship).account)};
  if (const auto* level = ship.Get<PlayerLevelOnline>(); level && level->levelDataLoaded) {
    deeds.level = level->currentLevel;
  }
  if (const auto* stats = ship.Get<PlayerStatsOnline>(); stats && stats->IsStatsLoaded()) {
    deeds.eliteLevel = stats->eliteLevel;
  }
  if (const auto* rank = ship.Get<PlayerBattleRankOnline>()) deeds.battleRank = rank->battleRankId;
  if (const auto* ranking = ship.Get<PlayerRankingStatsOnline>(); ranking && ranking->IsLoaded()) {
    deeds.npcDamage = ranking->npcDamageTotal;
  }
  if (const auto* trophies = ship.Get<PlayerTrophyOnline>(); trophies && trophies->IsLoaded()) {
    deeds.trophies = trophies->UnlockedTrophyCount();
  }
  if (const auto* quests = ship.Get<PlayerQuestOnline>()) deeds.quests = quests->CompletedQuestCount();
  if (const auto* guild = ship.Get<PlayerGuildOnline>()) {
    deeds.leadsFleet = guild->guildId >= 1 && guild->guildRank.Get() == GuildRank::Leader;
  }
  return deeds;
}
