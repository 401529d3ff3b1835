#include "game/website/LeaderboardWebSync.h"

#include "base/Json.h"
#include "base/Log.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/website/AskWeb.h"
#include "net/Network.h"

struct GuildPlace {
  int32_t rank = 0, guildId = 0;
  std::string guildName, guildTag;
  int64_t totalXp = 0;
};
JSON_RECORD(GuildPlace, rank, guildId, guildName, guildTag, totalXp)
JSON_RECORD(RankingEntry, rank, accountId, playerName, score)

namespace {

constexpr double kSyncSeconds = 300;
constexpr size_t kPlaces = 10;

struct Leaderboards {
  std::string apiKey;
  std::vector<RankingEntry> xp, elite, battle;
  std::vector<GuildPlace> fleets;
};

JSON_RECORD(Leaderboards, apiKey, xp, elite, battle, fleets)

}  // namespace

void LeaderboardWebSync::OnStart() {
  if (Network::Current().IsServer() && !Program::Current().dataFolder.empty()) Tell();
}

Routine LeaderboardWebSync::Tell() {
  const auto reading = ReadSiteKey("gameKeyFile", "/etc/corvane/game_api_key.txt");
  const std::string key = co_await reading;
  if (key.empty()) {
    LogInfo("[LeaderboardWebSync] Key dosyası bulunamadı. Sync devre dışı.");
    co_return;
  }
  while (true) {
    co_await Until{[] { return RankingManagerOnline::Instance() != nullptr; }};  // the records are read first
    auto& rankings = *RankingManagerOnline::Instance();
    const auto top = [&](RankingType type) { return rankings.ServerGetTop(type, kPlaces).top; };
    Leaderboards all{key,
                     top(RankingType::ExperiencePoints),
                     top(RankingType::ElitePoints),
                     top(RankingType::BattlePoints),
                     {}};
    for (const auto& guild : rankings.ServerGetTopGuilds(kPlaces))
      all.fleets.push_back({guild.rank, guild.guildId, guild.guildName, guild.guildTag, guild.totalXp});
    // The key is part of this text, as the website expects it.
    const auto telling = AskWeb("POST", SiteApi("leaderboard-update"), ToJson(all));
    const HttpAnswer answer = co_await telling;
    constexpr int kFirstBad = 400;
    if (answer.status == 0 || answer.status >= kFirstBad)
      LogWarning("[LeaderboardWebSync] Gönderim hatası: HTTP {} {}", answer.status, answer.error);
    co_await RealSeconds{kSyncSeconds};
  }
}
