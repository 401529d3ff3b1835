// Plays the own ship as its captain would: takes quests and does what they say, fights, keeps its hull whole,
// buys shot, cannons, decks, support and castles, plays bonus maps, and passes its level tests. It knows what
// a client knows, asks the server for everything, and takes a player's time to read and to shop.
#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>

#include "base/Vector.h"
#include "common/maps/MapGridLayout.h"

class Component;
class Enemy;
struct MarketItemDefinition;
struct QuestDefinition;
struct QuestGoal;

class BotCaptain {
 public:
  // Hears what the captain has decided, or what has happened to it.
  std::function<void(const std::string& what)> tell = [](const std::string&) {};

  // Several times a second, while there is an own ship.
  void Act();

 private:
  void WaitFor(double seconds);
  void TellOfQuests();
  void Return();
  bool Repairs();
  bool Evades();
  bool FindsPeace();
  bool TakesAQuest();

  // ---- BotCaptain.Shopping.cpp
  bool Shops();
  bool BuysShot();
  bool BuysCastles();
  void Buy(const MarketItemDefinition& offer, int64_t count);

  // ---- What a quest asks for
  static const QuestGoal* NextGoal();
  void Pursue(const QuestGoal& goal);
  void Hunt(Enemy* enemy, int32_t mapNumber);
  bool HasHarpoon();
  void PickUp(const Component* loot);
  void LookAround();
  void OpenChest();
  void Craft();
  void PlayBonusMap(std::string_view id);
  void Travel(MapGridLayout::MapId to);
  // The ways to special maps and back, for which nobody may fight.
  template <auto Order, class... Arguments>
  void SetOut(Arguments... arguments);

  double busyUntil_ = 0;  // game time
  bool hasStarted_ = false, needsRepair_ = false;
  std::set<std::string> done_;
  std::optional<Vec2> edge_;  // of the map that it is leaving
};
