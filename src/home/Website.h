// A small website for playing at home and for tests: it keeps players' accounts and speaks the account
// interface of game/accounts/AccountApi.h over real HTTP.
//
//   Website website({.folder = folder.path(), .port = 0});
//   program.settings.Set("website", website.Address());
#pragma once

#include "engine/HttpServer.h"
#include "home/Accounts.h"

struct WebsiteSetup {
  Path folder;                        // for the accounts
  std::string address = "127.0.0.1";  // who may come: by default only this machine
  int port = 8090;                    // 0 takes any free one
  int mostSignInsOfAVisitor = 40;     // that wait at the same time
  // Whoever has waited longer is asked to try again. The game gives up after 20 s, and while the passwords of
  // those who have gone are checked, nobody else comes in.
  std::chrono::milliseconds longestWait = 10s;
};

class Website {
 public:
  // Serves from now on. Throws when the port is taken.
  explicit Website(const WebsiteSetup& setup);
  ~Website();

  // Where players find it.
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
  using Request = HttpServer::Request;

  HttpServer::Reply Answer(const Request& request);
  HttpServer::Reply AnswerInTrouble(const Request& request, Trouble trouble);
  HttpServer::Reply InTurn(const Request& request, std::function<HttpAnswer()> work);
  HttpAnswer Register(const Request& request);
  HttpAnswer Login(const Request& request);
  HttpAnswer Logout(const Request& request);
  HttpAnswer Me(const Request& request);

  Accounts accounts_;
  const std::string address_;
  const int mostSignInsOfAVisitor_;
  const std::chrono::milliseconds longestWait_;
  std::mutex gate_;
  std::condition_variable ended_;
  bool ending_ = false;
  Trouble trouble_;
  std::map<std::string, int> signInsFrom_;  // that wait, by network
  std::optional<HttpServer> server_;
};
