#include "game/staff/console/ConsoleDoor.h"

#include <gtest/gtest.h>

#include "common/saving/ServerAuditLog.h"
#include "engine/Program.h"
#include "game/staff/console/UrlParameters.h"

namespace {

const std::string kToken = "the-token-that-only-the-operator-knows";

struct ConsoleDoorTest : testing::Test {
  Program program{{}};
  const Program::Use use{program};
  ConsoleDoor door{kToken, ServerAuditLog::Current()};
  ConsoleDoor::Time now{};

  // 0 for one who may go on.
  int Knock(std::string path, HttpHeaders headers, std::string method = "GET") {
    const auto refusal = door.Refuse(
        {.method = std::move(method), .path = std::move(path), .headers = std::move(headers)}, now);
    return refusal ? refusal->status : 0;
  }
};

}  // namespace

TEST_F(ConsoleDoorTest, OpensOnlyToItsOperator) {
  const std::pair<std::string, std::string> token = {"X-Console-Token", kToken},
                                            here = {"Host", "127.0.0.1:8787"};
  const struct {
    const char* path;
    HttpHeaders headers;
    int answer;
    const char* method = "GET";
  } cases[] = {
      {"/api/status", {here, token}, 0},
      {"/api/status", {{"host", "LocalHost"}, token}, 0},
      {"/api/status", {{"Host", "[::1]:8787"}, token}, 0},
      {"/api/status", {here, token, {"Sec-Fetch-Site", "same-origin"}}, 0},
      {"/api/status", {here, token, {"Sec-Fetch-Site", "same-site"}}, 403},
      {"/api/status", {here, {"X-Console-Token", kToken + " "}}, 401},
      {"/api/status", {here}, 401},
      {"/", {here}, 0},
      {"/", {{"Host", "console.example.org:8787"}}, 403},
      {"/", {}, 403},
      {"/api/status", {here, token}, 403, "OPTIONS"},
      {"/api/status", {here, token}, 405, "DELETE"},
  };
  for (const auto& each : cases)
    EXPECT_EQ(Knock(each.path, each.headers, each.method), each.answer) << each.path << " " << each.method;
}

TEST_F(ConsoleDoorTest, IsLockedByGuessersForGuessersAlone) {
  const HttpHeaders operatorKnocks = {{"Host", "localhost"}, {"X-Console-Token", kToken}},
                    guesserKnocks = {{"Host", "localhost"}, {"X-Console-Token", "guess"}};
  for (int i = 0; i < 100; ++i)
    EXPECT_EQ(Knock("/api/status", {{"Host", "localhost"}, {"Sec-Fetch-Site", "cross-site"}}), 403);
  for (int i = 0; i < 9; ++i) EXPECT_EQ(Knock("/api/status", guesserKnocks), 401);
  EXPECT_EQ(Knock("/api/status", operatorKnocks), 0);
  for (int i = 0; i < 10; ++i) EXPECT_EQ(Knock("/api/status", guesserKnocks), 401);
  EXPECT_EQ(Knock("/api/status", guesserKnocks), 429);
  EXPECT_EQ(Knock("/", {{"Host", "localhost"}}), 0);
  EXPECT_EQ(Knock("/api/status", operatorKnocks), 0);
  EXPECT_EQ(Knock("/api/status", guesserKnocks), 429) << "the operator opens it for himself alone";
  now += 60s;
  EXPECT_EQ(Knock("/api/status", guesserKnocks), 401);

  const auto events = ServerAuditLog::Current().Latest(100, {.kind = "console."});
  EXPECT_EQ(std::ranges::count(events, "console.lockout", &ServerAuditLog::Entry::kind), 1);
  for (const auto& event : events) EXPECT_EQ(event.message.find("guess"), std::string::npos);
}

TEST(UrlParameters, TakesWhatIsWellFormed) {
  const UrlParameters read("x=1&X=2&&a&b+c=%20d%C3%A7+&bad=%zz&torn=%C3&=5&n=+7&big=99999999999&f=-2.5&l=" +
                           std::string(4097, 'l'));
  EXPECT_EQ(read.Int("x"), 2);
  EXPECT_EQ(read.Text("b c"), " dç ");
  EXPECT_EQ(read.Text("B C", 1), "d");
  for (const char* missing : {"a", "bad", "torn", "", "l", "zz"})
    EXPECT_EQ(read.Text(missing), "") << missing;
  EXPECT_EQ(read.Int("n", 1), 7);
  EXPECT_EQ(read.Int("big", 1), 1);
  EXPECT_EQ(read.Long("big"), 99'999'999'999);
  EXPECT_EQ(read.Float("f"), -2.5f);
}
