// Captains by the thousand, all in this process: each is a whole client without its interface, and talks to
// the server over UDP.
#pragma once

#include <atomic>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "Pictures.h"
#include "base/Files.h"
#include "common/content/Catalogues.h"
#include "engine/Program.h"
#include "net/UdpTransport.h"

enum class Play {
  Sailing,   // and firing at pirates now and then
  Fighting,  // in pairs, about where they are
  Siege,     // guilds round one island, armed with the best
  Hunt,      // all round one Kraken, armed likewise
  Evening,   // all that captains do; some besiege, some hunt
  Pictures,  // at rest, while an administrator replaces pictures of goods
};

// Captains who have been at sea before, so that they do not all begin in the harbour, and are spread over the
// maps. Those who fight have their opponent near, on a map where captains fight; those who play an evening
// are of the level of their map, and armed for it.
void PrepareAccounts(const Path& data, int captains, Play play);

// What captains have seen of a balance: since when, in Unix milliseconds, and how much.
struct SeenBalance {
  int64_t sinceMs = 0, amount = 0;
};
using SeenBalances = std::map<std::pair<int32_t, std::string>, std::vector<SeenBalance>>;  // of an account

class Crowd {
 public:
  Crowd(int captains, Play play);
  ~Crowd();

  std::atomic<int> seen = 0;  // other captains' ships that they are told of
  // Of those who play an evening.
  SeenBalances Balances() const;
  PictureDay pictures;

 private:
  void Run(int first);
  std::unique_ptr<Program> MakeCaptain(int number, const UdpConnector& connect);
  void Look(int number);

  const int captains_;
  const Play play_;
  const Catalogues content_, charts_;
  std::atomic<bool> ending_ = false;
  mutable std::mutex gate_;
  SeenBalances balances_;
  std::vector<std::thread> threads_;
};
