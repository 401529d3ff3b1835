// Requests to the web. Many at once, nothing blocks; the answer comes on the game thread:
//
//   const HttpAnswer answer = co_await program.http->Get(address, "Cookie: session=" + token);
//
// Tests put a client of their own in its place.
#pragma once

#include <chrono>
#include <string>
#include <vector>

#include "base/Time.h"
#include "engine/Routine.h"

struct HttpAnswer {
  int status = 0;  // 0: nobody answered
  std::string body;
  std::vector<std::pair<std::string, std::string>> headers;

  bool IsGood() const { return status >= 200 && status < 300; }
  // Empty when missing; several of one name are joined by ",".
  std::string Header(std::string_view name) const;
};

struct HttpRequest {
  std::string method, address, body;
  std::string headers;  // lines of "Name: value"
  std::chrono::milliseconds timeout{15000};
};

class HttpClient {
 public:
  virtual ~HttpClient() = default;
  virtual Later<HttpAnswer> Send(HttpRequest request) = 0;

  Later<HttpAnswer> Get(std::string address, std::string headers = {},
                        std::chrono::milliseconds timeout = 15s) {
    return Send({"GET", std::move(address), {}, std::move(headers), timeout});
  }
  Later<HttpAnswer> Post(std::string address, std::string body,
                         std::string headers = "Content-Type: application/json",
                         std::chrono::milliseconds timeout = 15s) {
    return Send({"POST", std::move(address), std::move(body), std::move(headers), timeout});
  }
};

// The real one. HTTPS checks certificates; plain http works for local servers. Redirects are not followed.
std::unique_ptr<HttpClient> MakeHttpClient(std::function<void(std::function<void()>)> post);
