// A small website for playing at home and for tests: it keeps players' accounts and speaks the account
// interface of game/accounts/AccountApi.h over real HTTP.
//
//   Website website({.folder = folder.path(), .port = 0});
//   program.settings.Set("website", website.Address());
#pragma once

#include <memory>

#include "website/Accounts.h"

struct WebsiteSetup {
  Path folder;                        // for the accounts
  std::string address = "127.0.0.1";  // who may come: by default only this machine
  int port = 8090;                    // 0 takes any free one
};

class Website {
 public:
  // Serves from now on. Throws when the port is taken.
  explicit Website(const WebsiteSetup& setup);
  ~Website();

  std::string Address() const;
  Accounts& accounts() { return accounts_; }

  // For trying out how the game bears it: every answer comes so late, and, if `status` is set, is an error
  // page with that status instead of what was asked for.
  struct Trouble {
    std::chrono::milliseconds delay{0};
    int status = 0;
  };
  void SetTrouble(Trouble trouble);

 private:
  struct Server;

  Accounts accounts_;
  std::unique_ptr<Server> server_;
};
