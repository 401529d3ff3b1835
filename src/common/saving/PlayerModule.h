// A component of the player's ship that keeps a part of the account: wallet, inventories, level, quests.
//
// After the sign-in the modules load one by one, a frame each, in the order in which the ship carries them.
// Whoever wants them saved calls ServerSave. An account lives on one ship at a time: once another ship has
// taken it over, this one's modules write nothing any more, whatever still happens to it.
#pragma once

#include "net/NetworkComponent.h"

class PlayerModule : public NetworkComponent {
 public:
  void ServerLoad(int32_t accountId);
  bool IsLoaded() const { return isLoaded_; }
  static bool AreAllLoaded(const Object& ship);
  // Into the save store, if the module is loaded and the account still lives here.
  void ServerSave();
  // For what changes with every hit: with the next save, at the latest in some seconds.
  void ServerSaveSoon();

 protected:
  virtual void Load(int32_t accountId) = 0;
  virtual void Save(int32_t accountId) = 0;
  // Before a change that may come earlier than the module's turn: what is loaded later would undo it.
  void ServerLoadFirst();

 private:
  bool isLoaded_ = false, isSaveDue_ = false;
};
