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

using HttpHeaders = std::vector<std::pair<std::string, std::string>>;
// Empty when missing; several of one name are joined by ",".
std::string HeaderOf(const HttpHeaders& headers, std::string_view name);

struct HttpAnswer {
  int status = 0;  // 0: nobody answered
  std::string body;
  HttpHeaders headers;
  std::string error;  // why nobody answered

  bool IsGood() const { return status >= 200 && status < 300; }
  std::string Header(std::string_view name) const { return HeaderOf(headers, name); }
};

class Settings;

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

// So nobody on the way can read what is sent to that address.
bool StaysOnThisMachine(const std::string& address);

// The real one. HTTPS checks certificates: it trusts those that the machine trusts, and the one in the file
// that the setting "trustCertificate" names. Plain http works for local servers. Redirects are not followed.
// An answer has up to 32 MiB.
std::unique_ptr<HttpClient> MakeHttpClient(const Settings& settings,
                                           std::function<void(std::function<void()>)> post);
