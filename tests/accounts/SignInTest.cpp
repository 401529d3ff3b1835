#include <gtest/gtest.h>

#include "game/accounts/CorvaneApiClient.h"
#include "game/accounts/SavedAccountStore.h"
#include "support/World.h"

namespace {

const std::string kToken = "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef";
const std::string kUser =
    R"({"user":{"id":5,"email":"a@b.c","username":"Ali","role":"player","banned":false,"x":1}})";

// A game before it is connected, and a website that gives one answer.
struct SignIn : testing::Test {
  World world{[](Program&) {}};
  Program& game = world.AddProgram("ali");
  CorvaneApiClient* api = In(game, [this] { return &game.scene.Add("Login").Add<CorvaneApiClient>(); });

  void Answer(int status, std::string body = {}, std::string cookie = {}) {
    world.website.answer = [=](const HttpRequest&) {
      return HttpAnswer{status, body, {{"set-cookie", cookie}}};
    };
  }

  struct Result {
    bool ok = false;
    std::string message;
    std::optional<AuthResponse> reply;
  };
  Result Login() {
    std::optional<Result> result;
    In(game, [&] {
      api->Login("Ali", "s3cret", [&](bool ok, std::string message, std::optional<AuthResponse> reply) {
        result = Result{ok, std::move(message), std::move(reply)};
      });
    });
    EXPECT_TRUE(world.RunUntil([&] { return result.has_value(); }));
    return result.value_or(Result{});
  }
  MeResult Check(const std::string& token) {
    std::optional<MeResult> result;
    In(game,
       [&] { api->CheckSession(token, [&](MeResult each, std::optional<UserDto>) { result = each; }); });
    EXPECT_TRUE(world.RunUntil([&] { return result.has_value(); }));
    return result.value_or(MeResult::Unreachable);
  }
};

}  // namespace

TEST_F(SignIn, SendsWhatTheWebsiteExpectsAndKeepsTheSession) {
  Answer(200, kUser, "theme=dark; Path=/, session=" + kToken + "; HttpOnly");
  const Result result = Login();
  EXPECT_TRUE(result.ok) << result.message;
  EXPECT_EQ(result.reply->user->id, 5);
  EXPECT_EQ(result.reply->token, kToken);
  const HttpRequest login = world.website.requests.at(0);
  EXPECT_EQ(login.method + ' ' + login.address, "POST http://127.0.0.1:8090/api/login");
  EXPECT_EQ(login.headers, "Content-Type: application/json\nAccept: application/json");
  EXPECT_EQ(login.body, R"({"identity":"Ali","password":"s3cret"})");
  EXPECT_EQ(In(game, [] { return CorvaneApiClient::GetSavedToken(); }), kToken);

  EXPECT_EQ(Check(kToken), MeResult::Ok);
  const HttpRequest me = world.website.requests.at(1);
  EXPECT_EQ(me.method + ' ' + me.address, "GET http://127.0.0.1:8090/api/me");
  EXPECT_EQ(me.headers, "Cookie: session=" + kToken + "\nAccept: application/json");
}

TEST_F(SignIn, TellsWhyItFailed) {
  const LogRecorder log;
  const std::string cookie = "session=" + kToken;
  const struct {
    int status;
    const char *body, *cookie, *message;
  } cases[] = {
      {200, kUser.c_str(), "", "Oturum anahtarı alınamadı"},
      {200, R"({"user":{"id":0}})", cookie.c_str(), "Oturum anahtarı alınamadı"},
      {200, "<html>", cookie.c_str(), "Oturum anahtarı alınamadı"},
      {401, R"({"error":"Şifre yanlış"})", "", "Şifre yanlış"},
      {401, R"({"error":"x","code":"OTP_REQUIRED"})", "",
       "Hesabında iki aşamalı doğrulama açık; oyundan giriş için 127.0.0.1'da kapat."},
      {401, "", "", "Login failed"},
      {0, "", "", "Login failed"},
  };
  for (const auto& each : cases) {
    Answer(each.status, each.body, each.cookie);
    const Result result = Login();
    EXPECT_FALSE(result.ok);
    EXPECT_EQ(result.message, each.message) << each.body;
  }
  EXPECT_FALSE(log.Has("s3cret") || log.Has(kToken));
  EXPECT_FALSE(In(game, [] { return CorvaneApiClient::HasToken(); }));
}

TEST_F(SignIn, KeepsASessionThatMayStillBeGood) {
  for (const int status : {0, 429, 500, 503}) {
    Answer(status);
    EXPECT_EQ(Check(kToken), MeResult::Unreachable) << status;
  }
  for (const int status : {401, 403, 404}) {
    Answer(status, kUser);
    EXPECT_EQ(Check(kToken), MeResult::SessionInvalid) << status;
  }
  Answer(200, R"({"user":{"id":5,"banned":true}})");
  EXPECT_EQ(Check(kToken), MeResult::SessionInvalid);
  const size_t before = world.website.requests.size();
  EXPECT_EQ(Check(kToken.substr(1)), MeResult::SessionInvalid);
  EXPECT_EQ(world.website.requests.size(), before) << "a malformed session is not sent";
}

TEST_F(SignIn, FindsTheSessionAmongCookies) {
  const struct {
    std::string header;
    bool found;
  } cases[] = {
      {"session=" + kToken, true},
      {"a=1; Expires=Wed, 01 Jan 2027 00:00:00 GMT,session=" + kToken + ",b=2", true},
      {"session=; Max-Age=0, session=" + kToken + "; Path=/", true},
      {"Session=" + kToken, false},
      {"old_session=" + kToken, false},
      {"session=" + kToken.substr(1), false},
      {"session=" + kToken + "0", false},
      {"session=" + kToken.substr(1) + "A", false},
      {"", false},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(CorvaneApiClient::ExtractSessionToken(each.header).has_value(), each.found) << each.header;
  }
}

TEST_F(SignIn, ReportsAnInstallationOnce) {
  const auto open = [&] {
    In(game, [&] { api->SendFirstOpen("windows"); });
    world.Run(1s);
    return world.website.requests.size();
  };
  Answer(500);
  EXPECT_EQ(open(), 1u);
  Answer(204);
  EXPECT_EQ(open(), 2u) << "tried again until the website took it";
  EXPECT_EQ(open(), 2u);
  EXPECT_EQ(world.website.requests[1].body, R"({"platform":"windows"})");
}
