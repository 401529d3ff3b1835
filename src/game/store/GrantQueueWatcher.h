// The website delivers what players have bought as files in folders of the server: <data>/CoinQueue,
// PremiumQueue and StarterPackQueue, or wherever the settings say. The name of a file says everything,
// "5__coins_500__8f3a.coin"; nobody reads its content.
//
// Each arrives exactly once. The account keeps the file's name together with what it was given, and the file
// goes only when that is on the disk. What cannot arrive now stays for the next look.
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
  struct Grant;
  static const Queue kQueues[];

  Routine Watch();
  Routine Process(const Queue* queue, std::vector<Path> files);
  // Whether the account has it now.
  bool Deliver(const Queue& queue, const Path& file, const Grant& grant);
  static Path FolderOf(const Queue& queue);
  void TellOfMissing(const Queue& queue, std::string_view reason);
  static std::optional<Grant> Read(const Queue& queue, const std::string& name);
  static DeliveryResult Give(const Queue& queue, const Grant& grant);

  std::set<std::string> waiting_;                  // the log has told of them
  std::map<std::string_view, double> nextAlerts_;  // real time, by queue
};
