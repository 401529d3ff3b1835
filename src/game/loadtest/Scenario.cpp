#include "game/loadtest/Scenario.h"

#include "base/Numbers.h"
#include "common/Captain.h"
#include "common/content/Catalogues.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/WorldBlocker.h"
#include "common/saving/PlayerModule.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Object.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/npc/NpcSpawner.h"
#include "game/staff/console/AdminConsoleOps.h"

namespace {

struct Entry {
  std::string_view word;  // the switch
  std::string_view file;  // "{}" is the switch's value
  Scenario::Play play;
};
constexpr Entry kScenarios[] = {
    {"-trophytest", "trophy_server.csv", PlayTrophies},
    {"-speedtest", "speed_server.csv", PlaySpeed},
    {"-trophydemoserver", "trophydemo_server.csv", PlayTrophyDemo},
    {"-questtest", "quest_server.csv", PlayQuests},
    {"-rankcycle", "rank_server_{}.csv", PlayRankCycle},
    {"-halloweentest", "halloween_server.csv", PlayHalloween},
    {"-freedomtest", "freedom_server.csv", PlayFreedom},
    {"-helptest", "help_server.csv", PlayHelpCall},
    {"-towerrepairtest", "towerrepair_server.csv", PlayTowerRepair},
    {"-pveiptest", "pveip_server.csv", PlayPveItems},
    {"-towerregentest", "towerregen_server.csv", PlayTowerRegeneration},
    {"-topbarserver", "pumpkin_server.csv", PlayTopBar},
    {"-skintest", "skin_server.csv", PlaySkins},
    {"-v35server", "v35_server.csv", PlayV35},
    {"-inviteuiserver", "inviteui_server.csv", PlayInvitations},
    {"-castleuiserver", "castleui_server.csv", PlayCastles},
    {"-bonusmapuiserver", "bonusmapui_server.csv", PlayBonusMapWindow},
    {"-loginbonustest", "loginbonus_server.csv", PlayLoginBonus},
    {"-coinbuytest", "purchases_server.csv", PlayPurchases},
    {"-buyalltest", "purchases_server.csv", PlayPurchases},
    {"-dailytest", "dailymissions_server.csv", PlayDailyMissions},
};

}  // namespace

void Scenario::StartAll(Object& object) {
  const CommandLine& words = Program::Current().commandLine;
  for (const auto& [word, file, play] : kScenarios) {
    if (!words.Has(word)) continue;
    object.Add<Scenario>(fmt::format(fmt::runtime(file), words.Choice(word, "1")), play);
  }
}

Scenario::Scenario(std::string_view file, Play play) : file_(LoadTestMode::LogDir() / file), play_(play) {}

Routine Scenario::Run() {
  try {
    co_await play_(*this);
  } catch (const std::exception& error) {
    Row("error", "{}", error.what());
  }
}

void Scenario::MayLeave(int32_t bot) {
  ships_.erase(ships_.begin() + bot);
}

// Before the routines go on.
void Scenario::OnFrame() {
  if (HasEnded()) return;
  const auto left = std::find_if(ships_.begin(), ships_.end(), [](const Ref<Object>& ship) { return !ship; });
  if (left == ships_.end()) return;
  StopAllRoutines();
  Row("error", "bot {} has left", FirstBot() + (left - ships_.begin()));
  ships_.clear();
}

void Scenario::AddTo(std::string_view file, std::string_view line) {
  rows_.Add(file_.parent_path() / file, line);
}

int32_t Scenario::FirstBot() const {
  return ParseInt(Program::Current().commandLine.Value("-trophybot").value_or("")).value_or(1);
}

int32_t Scenario::Account(int32_t bot) const {
  return LoadTestMode::BotAccountBase + FirstBot() + bot;
}

bool Scenario::IsAtSea(int32_t bot) const {
  const Captain captain = Captain::AtSea(Account(bot));
  return captain && captain.ship->owner() && PlayerModule::AreAllLoaded(captain.ship->object());
}

Object& Scenario::Ship(int32_t bot) const {
  const Captain captain = Captain::AtSea(Account(bot));
  if (!captain) throw std::runtime_error(fmt::format("bot {} has left", FirstBot() + bot));
  return captain.ship->object();
}

Routine Scenario::BotsJoin(int32_t count, double settleSeconds) {
  constexpr double kPatience = 300;
  const double deadline = Clock::Current().RealTime() + kPatience;
  const auto areHere = [this, count] {
    for (int32_t bot = 0; bot < count; ++bot) {
      if (!IsAtSea(bot)) return false;
    }
    return true;
  };
  while (!areHere()) {
    if (Clock::Current().RealTime() > deadline)
      throw std::runtime_error(count == 1 ? "bot never joined" : "bots never joined");
    co_await RealSeconds{0.5};
  }
  for (int32_t bot = 0; bot < count; ++bot) ships_.emplace_back(Ship(bot));
  co_await RealSeconds{settleSeconds};
}

bool Scenario::Teleport(int32_t bot, int32_t mapNumber, int32_t mapLayer, Vec2 place) const {
  const Vec2 water = WorldBlocker::GetNearestWater(place);
  return AdminConsoleOps::Teleport(Account(bot), water.x, water.y, mapNumber, mapLayer, "loadtest").ok;
}

Vec2 Scenario::MiddleOf(int32_t mapNumber, int32_t mapLayer) {
  return WorldBlocker::GetNearestWater(MapGridLayout::Instance()->GetMapBounds(mapNumber, mapLayer).Center());
}

NpcIdentityOnline& Scenario::FindNpc(int32_t bot, const std::string& name) const {
  const auto& here = Of<MapLocationOnline>(bot);
  const Vec2 place = Ship(bot).position().Flat();
  NpcIdentityOnline* nearest = nullptr;
  float least = 0;
  for (auto* npc : Scene::Current().All<NpcIdentityOnline>()) {
    const auto* there = npc->Sibling<MapLocationOnline>();
    if (npc->currentHp < 1 || !here.IsSameMap(there) || !(name.empty() || npc->npcName.Get() == name))
      continue;
    const float distance = Distance(place, npc->object().position().Flat());
    if (!nearest || distance < least) std::tie(nearest, least) = std::pair(npc, distance);
  }
  if (nearest) return *nearest;
  const NpcTemplate* wanted = Content().npcs.Find(name.empty() ? "Red Korsar" : name);
  if (!wanted) throw std::runtime_error("no npc");
  return NpcSpawner::Instance()->SpawnNpcAt(*wanted, place + Vec2{5, 0}, here.mapNumber, here.mapLayer);
}

void Scenario::ClearMapAround(int32_t bot) const {
  const auto& here = Of<MapLocationOnline>(bot);
  NpcSpawner::Instance()->ServerAdminClearMap(here.mapNumber, here.mapLayer);
}

void Scenario::Arm(int32_t bot) const {
  Of<PlayerCannonInventoryOnline>(bot).ServerAutoEquipStrongestCannons();
  auto& ammo = Of<PlayerAmmoInventoryOnline>(bot);
  if (const AmmoDefinition* selected = ammo.GetSelectedAmmo()) ammo.ServerAddAmmo(selected->ammoId, 500'000);
}

void Scenario::Harden(int32_t bot, int32_t hp) const {
  auto& stats = Of<PlayerStatsOnline>(bot);
  stats.maxHp = std::max(stats.maxHp.Get(), hp);
  stats.currentHp = stats.maxHp.Get();
}
