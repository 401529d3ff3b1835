// HTTP for visitors whom nobody knows yet. A request has so much room and a few seconds to arrive in whole,
// an address 50 connections unless it is this machine's own, and each answer ends its connection.
//
//   HttpServer server({.port = 8090}, [](const HttpServer::Request& request) {
//     return HttpAnswer{200, "You asked for " + request.path};
//   });
#pragma once

#include <stop_token>
#include <variant>

#include "engine/Certificate.h"
#include "engine/HttpClient.h"

struct HttpServerSetup {
  std::string address = "127.0.0.1";       // who may come: by default only this machine
  int port = 0;                            // 0 takes any free one
  int ports = 1;                           // how many from there on are tried until one is free
  int largestBody = 16 << 10;              // of a request, in bytes; its headers have 16 KiB
  std::optional<Certificate> certificate;  // with one it speaks HTTPS
  std::chrono::milliseconds patience = 10s;
  // Whose work may wait for a disk. It has threads of its own, or all others would wait behind it.
  std::vector<std::string> slowPaths = {};
};

class HttpServer {
 public:
  struct Request {
    std::string method, path, body;
    std::string query;    // what stands behind "?", as it came
    std::string visitor;  // his address
    HttpHeaders headers;
    // Work that waits for somebody else, such as the game's thread, gives up when the server ends:
    // program.Ask(…).WaitFor(5s, request.ending)
    std::stop_token ending;

    std::string Header(std::string_view name) const { return HeaderOf(headers, name); }
  };
  // The answer, or work that gives it after a while. One without a status ends the connection instead.
  using Reply = std::variant<HttpAnswer, std::function<HttpAnswer()>>;
  // Runs on the thread that serves everybody; work runs on threads of its own.
  using Handler = std::function<Reply(const Request&)>;

  // Serves from now on. Throws when no port is free, std::errc::address_in_use.
  HttpServer(const HttpServerSetup& setup, Handler handler);
  // Waits for work that runs. Whoever's work has not begun is answered with 503, and it never begins.
  ~HttpServer();

  int port() const;

 private:
  struct Core;
  std::unique_ptr<Core> core_;
};

// Of a visitor.
bool IsThisMachine(std::string_view address);
