// Bundles that a captain buys or is given whole. Some can be had only once.
#pragma once

#include <vector>

#include "common/saving/PlayerModule.h"
#include "game/economy/Delivery.h"

struct StarterPackDefinition;

class PlayerStarterPackOnline : public PlayerModule {
 public:
  SyncedList<std::string> redeemedPackIds{this};  // those that can be had only once

  static std::vector<Goods> ContentsOf(const StarterPackDefinition& pack);
  // The same to read, a line for each; goods by their Turkish names.
  static std::string ListOf(const StarterPackDefinition& pack);
  // What keeps a pack from being given, for the operator who wrote it; empty when nothing does.
  static std::string FaultOf(const StarterPackDefinition& pack);
  static bool ServerHasRedeemed(int32_t accountId, const StarterPackDefinition& pack);
  // The whole pack, at sea or ashore; a captain at sea is told what it held. Impossible for one that can be
  // had only once and was.
  static DeliveryResult ServerGive(int32_t accountId, const StarterPackDefinition& pack,
                                   Caller caller = Caller::Here());

  bool IsForOwnerOnly() const override { return true; }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t) override {}  // each pack is noted when it is given
};
