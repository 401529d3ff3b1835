#include "game/events/ServerEventSwitches.h"

#include <algorithm>
#include <optional>
#include <set>

#include "base/Format.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/GameCalendar.h"
#include "common/content/Catalogues.h"
#include "common/maps/MapRulesOnline.h"
#include "common/saving/LocalNetworkQa.h"
#include "engine/InBackground.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "game/events/EventNpcManager.h"
#include "game/events/HalloweenEventManager.h"
#include "game/npc/NpcSpawner.h"
#include "game/progression/EventQuestManager.h"

namespace {

constexpr std::string_view kHalloween = "halloween", kPuzzleSkin = "halloween_puzzle_skin_id",
                           kQuests = "halloween_";

Path File() {
  return LocalNetworkQa::WorldDirectory() / ServerEventSwitches::FileName;
}

// Where the disk refuses the file, this throws; without one the text is empty.
std::string ReadFileText(const AtomicFileUtility& files, const Path& file) {
  std::string found;
  std::ignore = files.ReadWhole(file, [&found](const std::string& text) {
    if (text.find('\0') != text.npos) throw std::runtime_error("it is no text");
    found = text;
  });
  return found;
}

struct Setting {
  std::string key, value;
};
std::optional<Setting> ReadLine(std::string_view line) {
  line = line.substr(0, line.find('#'));
  const size_t sign = line.find('=');
  const std::string key = ToLower(Trim(line.substr(0, std::min(sign, line.size()))));
  if (sign == line.npos || key.empty()) return std::nullopt;
  return Setting{key, std::string(Trim(line.substr(sign + 1)))};
}

std::optional<bool> OnOrOff(std::string_view word) {
  constexpr std::string_view kOn[] = {"1", "true", "yes", "on", "acik", "açık", "evet"},
                             kOff[] = {"0", "false", "no", "off", "kapali", "kapalı", "hayir", "hayır"};
  const std::string lower = ToLower(Trim(word));
  if (std::ranges::count(kOn, lower) > 0) return true;
  if (std::ranges::count(kOff, lower) > 0) return false;
  return std::nullopt;
}

// Who has solved last year's puzzle gets a new one. A year begins in July, when no Halloween goes on.
std::string PuzzleOfTheYear() {
  const CalendarTime today = ToCalendar(GameCalendar::Today());
  return fmt::format("halloween{}", today.month < 7 ? today.year - 1 : today.year);
}

void SetHalloween(bool on) {
  constexpr int32_t kQuestsPerDay = 2;
  Catalogues& content = Content();
  for (const HalloweenBand& band : content.halloween->bands) {
    std::erase_if(*content.rosters, [&](const auto& row) { return row.npcPrefab == band.shipPrefab; });
    std::erase_if(*content.hunts, [&](const auto& hunt) { return hunt.admiralPrefab == band.admiralPrefab; });
    for (int32_t number = band.mapNumberFrom; on && number <= band.mapNumberTo; ++number) {
      for (int32_t layer = 1; layer <= MapRulesOnline::SeaMapLayers; ++layer) {
        content.rosters->push_back({band.shipPrefab, band.shipsPerMap, number, layer});
        content.hunts->push_back({.mapNumber = number,
                                  .mapLayer = layer,
                                  .requiredKills = band.requiredKills,
                                  .admiralPrefab = band.admiralPrefab,
                                  .showCounterUI = false,
                                  .maxConcurrentAdmirals = band.maxConcurrentAdmirals});
      }
    }
  }
  // In front of the others, which would have their days first until Halloween is over.
  const auto isOfHalloween = [](std::string_view id) { return id.starts_with(kQuests); };
  auto& pool = content.eventQuests->eventQuestPool;
  std::erase_if(pool, isOfHalloween);
  if (on) {
    std::vector<std::string> ids;
    for (const QuestDefinition& quest : content.quests) {
      if (isOfHalloween(quest.questId)) ids.push_back(quest.questId);
    }
    pool.insert(pool.begin(), ids.begin(), ids.end());
    content.eventQuests->questsPerDay = kQuestsPerDay;
  }
  content.halloween->eventActive = on;
}

void Apply(const std::string& key, const std::string& value) {
  Catalogues& content = Content();
  if (key == kPuzzleSkin) {
    const auto skin = ParseInt(value);
    if (!skin) return LogWarning("[Events] '{} = {}' anlaşılmadı (sayı yaz) — değiştirilmedi.", key, value);
    const ShipSkinDefinition* design = content.skins.Find(*skin);
    const bool canBeWon = design && design->skinCategory == ShipSkinCategory::Special;
    content.halloween->rewardSpecialSkinId = canBeWon ? *skin : 0;
    if (*skin > 0 && !canBeWon)
      LogWarning("[Events] '{} = {}' anlaşılmadı ('Special' bir tasarım yaz) — yapbozun şimdilik ödülü yok.",
                 key, value);
    return;
  }
  const auto on = OnOrOff(value);
  if (!on) return LogWarning("[Events] '{} = {}' anlaşılmadı (on / off yaz) — değiştirilmedi.", key, value);
  if (key == kHalloween)
    SetHalloween(*on);
  else
    content.roamingShips.Find(key)->eventActive = *on;
  LogInfo("[Events] {} {}", key, *on ? "ON" : "OFF");
}

// The file may have changed since the start, so it is read anew. What counts is how it is when that is done.
Routine SaveHalloween(Component&, std::function<void(const std::string& why)> onNotSaved) {
  if (Program::Current().dataFolder.empty()) co_return;  // it keeps nothing
  AtomicFileUtility& files = Program::Current().files;
  const Path file = File();
  const auto reading = InBackground([&files, file] { return ReadFileText(files, file); });
  try {
    const std::string text = co_await reading;
    const bool on = HalloweenEventManager::Definition().eventActive;
    files.WriteAtomicAsync(file, ServerEventSwitches::WithSetting(text, kHalloween, on ? "on" : "off"));
  } catch (const std::exception& error) {
    LogError("[Events] {} cannot be read ({}): the next start undoes what staff have switched", file.string(),
             error.what());
    onNotSaved(error.what());
    co_return;
  }
  // The writer names what it cannot write in the log, and goes on trying.
  while (files.IsPending(file)) {
    if (const std::string why = files.Trouble(); !why.empty()) {
      onNotSaved(why);
      co_return;
    }
    co_await NextFrame{};
  }
}

void NameUnknownLines(const std::string& text, const std::vector<std::string>& keys) {
  for (const std::string_view line : Split(text, '\n')) {
    const auto setting = ReadLine(line);
    if (IsBlank(line.substr(0, line.find('#'))) || (setting && std::ranges::count(keys, setting->key) > 0))
      continue;
    LogWarning("[Events] {}: '{}' satırı anlaşılmadı, atlandı.", ServerEventSwitches::FileName, Trim(line));
  }
}

void RemoveEventShips(Scene& sea) {
  const HalloweenEventDefinition& event = HalloweenEventManager::Definition();
  std::set<std::string_view> kinds = {event.pumpkinPrefab};
  for (const HalloweenBand& band : event.bands) kinds.insert({band.shipPrefab, band.admiralPrefab});
  for (const MinionRule& rule : event.minionRules) kinds.insert(rule.minionPrefab);
  for (NpcIdentityOnline* npc : sea.All<NpcIdentityOnline>()) {
    if (!kinds.contains(npc->Template().templateName)) continue;
    npc->ServerPayPartialSharedRewardsBeforeDespawn();
    npc->object().Destroy();
  }
}

void SwitchHalloweenAtSea(HalloweenEventManager& event, bool on) {
  auto& spawner = *NpcSpawner::Instance();
  SetHalloween(on);
  spawner.npcList = *Content().rosters;
  std::set<std::string> ships;
  for (const HalloweenBand& band : event.Definition().bands) ships.insert(band.shipPrefab);
  LogInfo("[Events] Staff switch Halloween {}: {}", on ? "ON" : "OFF", spawner.ServerRefreshRowsFor(ships));
  EventNpcManager::Instance()->ServerResetCounters();
  EventQuestManager::Instance()->ServerRepickForPoolChange();
  event.ServerRefresh();
}

}  // namespace

// ---- The file

std::map<std::string, std::string> ServerEventSwitches::Read(const std::string& text) {
  std::map<std::string, std::string> settings;
  for (const std::string_view line : Split(text, '\n')) {
    if (auto setting = ReadLine(line)) settings[setting->key] = std::move(setting->value);
  }
  return settings;
}

std::string ServerEventSwitches::WithSetting(const std::string& text, std::string_view key,
                                             std::string_view value) {
  const std::string wanted = Format("{0} = {1}\n", key, value);
  std::string changed;
  bool isThere = false;
  for (const std::string_view line : Split(text, '\n')) {
    const auto setting = ReadLine(line);
    const bool isIt = setting && setting->key == key;
    isThere |= isIt;
    changed += isIt ? wanted : std::string(line) + "\n";
  }
  while (changed.ends_with("\n\n") || changed == "\n") changed.pop_back();
  return isThere ? changed : changed + wanted;
}

// ---- Switching

void ServerEventSwitches::Boot() {
  std::string& puzzle = Content().halloween->eventId;
  if (puzzle.empty()) puzzle = PuzzleOfTheYear();
  std::string text;
  try {
    if (!Program::Current().dataFolder.empty()) text = ReadFileText(Program::Current().files, File());
  } catch (const std::exception& error) {
    LogWarning("[Events] {} okunamadı: {}", File().string(), error.what());
  }
  std::vector<std::string> keys = {std::string(kHalloween), std::string(kPuzzleSkin)};
  for (const RoamingShipEvent& event : Content().roamingShips) keys.push_back(event.saveKey);
  NameUnknownLines(text, keys);
  auto found = Read(text);
  for (const std::string& key : keys) {
    const std::string value = Program::Current().settings.Text(key, found[key]);
    if (!value.empty()) Apply(key, value);
  }
}

void ServerEventSwitches::ServerSetHalloweenRuntime(bool on,
                                                    std::function<void(const std::string& why)> onNotSaved) {
  auto& event = *HalloweenEventManager::Instance();
  // Staff may press twice: captains keep the ships and quests that they are at.
  if (on != event.eventActive) SwitchHalloweenAtSea(event, on);
  if (!on) RemoveEventShips(event.scene());  // also those that staff have called without it
  SaveHalloween(event, std::move(onNotSaved));
}
