#include "engine/HttpServer.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

using testing::StartsWith;

namespace {

// A connection that says whatever it likes.
class Stranger {
 public:
  explicit Stranger(const HttpServer& server) : socket_(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(static_cast<uint16_t>(server.port()))};
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (connect(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) ADD_FAILURE();
    const timeval patience{.tv_sec = 20};
    setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
  }
  ~Stranger() { close(socket_); }
  Stranger(const Stranger&) = delete;

  bool Say(std::string_view words) const {
    return send(socket_, words.data(), words.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(words.size());
  }
  // Until the server ends the connection.
  std::string Hear() const {
    std::string heard;
    char buffer[4096];
    for (ssize_t count; (count = recv(socket_, buffer, sizeof buffer, 0)) > 0;)
      heard.append(buffer, static_cast<size_t>(count));
    return heard;
  }

 private:
  int socket_;
};

HttpServer::Reply Echo(const HttpServer::Request& request) {
  if (request.path == "/nothing") return HttpAnswer{};
  return HttpAnswer{200, request.path + ' ' + request.body};
}

}  // namespace

TEST(HttpServer, TakesOnlySoMuchOfARequest) {
  const HttpServer server({}, Echo);
  const std::string post = "POST /a HTTP/1.1\r\nHost: x\r\n", full(16 << 10, 'x');
  const struct {
    std::string request;
    const char* answer;
  } cases[] = {
      {"GET /a HTTP/1.1\r\nHost: x\r\n\r\n", "HTTP/1.1 200"},
      {"GET /nothing HTTP/1.1\r\nHost: x\r\n\r\n", ""},
      {post + "Content-Length: 16384\r\n\r\n" + full, "HTTP/1.1 200"},
      {post + "Content-Length: 16385\r\n\r\n", "HTTP/1.1 413"},
      {post + "Content-Length: 99999999999999\r\n\r\n", "HTTP/1.1 413"},
      {post + "Content-Length: -1\r\n\r\n", "HTTP/1.1 400"},
      {post + "Transfer-Encoding: chunked\r\n\r\n", "HTTP/1.1 411"},
      {post + "X: " + full, "HTTP/1.1 431"},
      {"GET /a HTTP/1.1\r\nHost: x\r\nRange: bytes=0-,0-,0-\r\n\r\n", "HTTP/1.1 200"},
  };
  for (const auto& each : cases) {
    const Stranger stranger(server);
    stranger.Say(each.request);
    EXPECT_THAT(stranger.Hear(), StartsWith(each.answer)) << each.request.substr(0, 80);
  }
}

TEST(HttpServer, LosesPatienceWithTheSlowAndServesTheOthersMeanwhile) {
  const HttpServer server({.patience = 500ms}, Echo);
  std::vector<std::unique_ptr<Stranger>> slow;
  for (int i = 0; i < 100; ++i) {
    slow.push_back(std::make_unique<Stranger>(server));
    slow.back()->Say("POST /a HTTP/1.1\r\nHost: x\r\nContent-Length: 9\r\n\r\n");
  }
  const Stranger quick(server);
  quick.Say("GET /quick HTTP/1.1\r\nHost: x\r\n\r\n");
  EXPECT_THAT(quick.Hear(), testing::EndsWith("/quick "));
  for (int i = 0; i < 8; ++i) {
    std::this_thread::sleep_for(100ms);
    slow[0]->Say("a");
  }
  // A byte now and then has prolonged nothing.
  for (const auto& each : slow) EXPECT_EQ(each->Hear(), "");
}

TEST(HttpServer, EndsWhileItWorks) {
  constexpr int kVisitors = 50;
  std::atomic<int> asked = 0, begun = 0;
  std::optional<HttpServer> server;
  server.emplace(HttpServerSetup{}, [&](const HttpServer::Request& request) -> HttpServer::Reply {
    ++asked;
    return [&begun, ending = request.ending] {
      ++begun;
      const Later<int> never;
      return HttpAnswer{never.WaitFor(1h, ending) ? 500 : 200};
    };
  });
  std::vector<std::unique_ptr<Stranger>> visitors;
  for (int i = 0; i < kVisitors; ++i) {
    visitors.push_back(std::make_unique<Stranger>(*server));
    visitors.back()->Say("GET / HTTP/1.1\r\nHost: x\r\n\r\n");
  }
  while (asked < kVisitors || begun == 0) std::this_thread::sleep_for(1ms);
  server.reset();
  int refused = 0;
  for (const auto& each : visitors) refused += each->Hear().starts_with("HTTP/1.1 503");
  EXPECT_GT(refused, 0) << "what has not begun never does, and its visitor hears of it";
}

TEST(HttpServer, TakesTheNextFreePort) {
  const HttpServer first({}, Echo), second({.port = first.port(), .ports = 100}, Echo);
  EXPECT_GT(second.port(), first.port());
  try {
    const HttpServer third({.port = first.port()}, Echo);
    ADD_FAILURE() << "two have the same port";
  } catch (const std::system_error& error) {
    EXPECT_EQ(error.code(), std::errc::address_in_use) << error.what();
  }
}
