// The website delivers what players have bought as files in folders of the server: <data>/CoinQueue,
// PremiumQueue and StarterPackQueue, and wherever the settings say. Those of the data folder always count,
// because tools/restore puts there what a back-up lacks. The name of a file says everything,
// "5__coins_500__8f3a.coin"; nobody reads its content.
//
// Each arrives exactly once. The account keeps the file's name together with what it was given, and the file
// goes only when that is on the disk. What cannot arrive now stays for the next look.
//
// Before a file goes, or is set aside for the operator, <data>/deliveries.log gets its line: when,
// "delivered" or "aside", and the file. Nothing pushes these lines out, and tools/restore delivers by them.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/Files.h"
#include "engine/Routine.h"
#include "game/economy/Delivery.h"

class GrantQueueWatcher : public Component {
 public:
  void OnStart() override;

 private:
  struct Queue;
  struct Found;
  struct Grant;
  struct Settled;
  struct Stuck;
  struct Outcome;
  static const Queue kQueues[];

  Routine Watch();
  // By a worker. None where the chosen folder is the same one, which is listed for itself.
  static std::vector<Found> FilesIn(const Path& folder, const Path& chosen, std::string_view ending);
  Routine Process(const Queue* queue, std::vector<Found> files);
  // Whether the account has it now. What it can never have is added to those that are settled.
  bool Deliver(const Queue& queue, const Grant& grant, std::vector<Settled>& settled);
  // Their lines are on the disk before anything happens to them.
  Routine Settle(const Queue* queue, std::vector<Settled> settled);
  // By the name that the file now has.
  static void TellOfAside(const Queue& queue, const Settled& settled, const std::string& name);
  static Path FolderOf(const Queue& queue);
  void TellOfMissing(const Queue& queue, const Path& folder, const std::exception& error);
  static std::optional<Grant> Read(const Queue& queue, const Found& found);
  static bool HasArrived(const Grant& grant);
  static DeliveryResult Give(const Queue& queue, const Grant& grant);

  std::set<std::string> waiting_;      // the log has told of them
  std::set<std::string> stuck_;        // settled, but the folder does not let them go
  std::map<Path, double> nextAlerts_;  // real time, by folder
};
