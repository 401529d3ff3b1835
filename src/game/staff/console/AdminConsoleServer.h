// The operators' console: a web page on this machine's own address, and what stands behind it. Only where a
// program really listens for players does one start; docs/operating/staff.md tells how to reach it.
//
// Requests are answered on threads of their own. What needs the game asks the game's thread, which gives
// plain values back: their text is made, and files are read, on the asker's thread. An answer of 503 means
// that nothing has happened.
//
// .cpp has the server and its page, .Routes.cpp what can be asked.
#pragma once

#include <optional>

#include "engine/Component.h"
#include "engine/HttpServer.h"
#include "engine/Program.h"
#include "game/staff/console/ConsoleDoor.h"
#include "game/staff/console/UrlParameters.h"

class AdminConsoleServer : public Component {
 public:
  AdminConsoleServer();
  void OnCreate() override;
  void OnQuit() override { server_.reset(); }

  // −1 while nobody can come.
  int ActivePort() const { return server_ ? server_->port() : -1; }
  static Path TokenPath();

 private:
  using Request = HttpServer::Request;
  // The game had no time for it.
  struct Unanswered {};

  static std::string LoadOrCreateToken();
  HttpServer::Reply Answer(const Request& request);

  // ---- On the asker's thread
  HttpAnswer ServePage() const;
  HttpAnswer ServeApi(const Request& request) const;
  // Runs the call on the game's thread and gives its answer. One that has not begun in time never begins.
  template <class Call>
  auto OnGameThread(const Request& request, Call call) const;
  // So that the game's thread finds the account's file in memory.
  void ReadAhead(const Request& request, int32_t account) const;

  HttpAnswer Status(const Request& request, const UrlParameters& query) const;
  HttpAnswer Online(const Request& request, const UrlParameters& query) const;
  HttpAnswer Live(const Request& request, const UrlParameters& query) const;
  HttpAnswer Events(const Request& request, const UrlParameters& query) const;
  HttpAnswer Bots(const Request& request, const UrlParameters& query) const;
  HttpAnswer Search(const Request& request, const UrlParameters& query) const;
  HttpAnswer Player(const Request& request, const UrlParameters& query) const;
  HttpAnswer Items(const Request& request, const UrlParameters& query) const;
  HttpAnswer Act(const Request& request, const UrlParameters& query) const;
  HttpAnswer History(const Request& request, const UrlParameters& query) const;
  HttpAnswer Economy(const Request& request, const UrlParameters& query) const;

  Program& program_ = Program::Current();
  ServerAuditLog& audit_;
  std::optional<ConsoleDoor> door_;
  std::optional<HttpServer> server_;
};
