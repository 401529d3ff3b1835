// HTTP for visitors whom nobody knows yet. A request has 16 KiB and a few seconds to arrive in whole, an
// address 50 connections unless it is this machine's own, and each answer ends its connection.
//
//   HttpServer server({.port = 8090}, [](const HttpServer::Request& request) {
//     return HttpAnswer{200, "You asked for " + request.path};
//   });
#pragma once

#include <variant>

#include "engine/HttpClient.h"

struct HttpServerSetup {
  std::string address = "127.0.0.1";  // who may come: by default only this machine
  int port = 0;                       // 0 takes any free one
  std::chrono::milliseconds patience = 10s;
};

class HttpServer {
 public:
  struct Request {
    std::string method, path, cookie, body;
    std::string visitor;  // his address
  };
  // The answer, or work that gives it after a while.
  using Reply = std::variant<HttpAnswer, std::function<HttpAnswer()>>;
  // Runs on the thread that serves everybody; work runs on threads of its own.
  using Handler = std::function<Reply(const Request&)>;

  // Serves from now on. Throws when the port is taken.
  HttpServer(const HttpServerSetup& setup, Handler handler);
  // Waits for work that runs, and drops what has not begun.
  ~HttpServer();

  int port() const;

 private:
  struct Core;
  std::unique_ptr<Core> core_;
};
