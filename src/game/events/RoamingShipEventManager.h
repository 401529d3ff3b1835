// Sends ships of one kind out every few hours, to maps drawn by lot: once for each of these hours, whatever
// happens to the server. The strong ones of the designers' list roam that way, and the pumpkins of Halloween.
#pragma once

#include <string>
#include <vector>

#include "base/Time.h"
#include "common/content/EventDefinitions.h"
#include "common/maps/MapGridLayout.h"
#include "common/saving/WorldRecord.h"

class NetworkIdentity;
class NpcIdentityOnline;

class RoamingShipEventManager : public Component {
 public:
  using Map = MapGridLayout::MapId;
  // What everybody reads of a round; `maps` are "2/1, 5/2".
  using Announcement = std::string (*)(const std::string& ship, const std::string& maps);

  RoamingShipEvent event;

  explicit RoamingShipEventManager(RoamingShipEvent settings);
  RoamingShipEventManager(RoamingShipEvent settings, const Path& slotFile, Announcement announcement);
  // One for each of the designers' events.
  static void AddAllTo(Scene& sea);

  // The hours are counted from the year 2000.
  static int64_t SlotIndexAt(const RoamingShipEvent& event, UtcTime moment);
  static UtcTime NextRoundUtc(const RoamingShipEvent& event, UtcTime now);
  // Now, whatever the hour. Returns the maps on which ships came: "2/1".
  std::vector<std::string> ServerStartRound(bool tellsAll = true);
  // Whether a round has brought that ship.
  bool HasBrought(const NpcIdentityOnline& ship) const;

  void OnStart() override;

 private:
  Routine Open();
  void Tick();
  void PreAnnounceIfDue(UtcTime now);
  bool IsCloseToDailyRestart(UtcTime moment) const;
  // Of those that are afloat.
  std::vector<Map> MapsOfShips() const;
  std::vector<Map> FreeMaps() const;
  // A captain who was not there when they came.
  void TellNewcomer(const NetworkIdentity& captain) const;
  std::string ShipName() const;

  const Announcement announcement_;
  WorldRecord<int64_t> lastSlot_;
  UtcTime announced_{};  // the round that has been spoken of
  int32_t roundsTold_ = 0;
  bool comesWithServer_ = false;  // the next round: who is here by then has only just come
  std::vector<Ref<NpcIdentityOnline>> ships_;
};
