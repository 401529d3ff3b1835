// An operator at work: opens the server's console in a real browser, and keeps a picture of each step.
//   bridge <folder> [captains]
//
// Starts a server of its own and captains who play by themselves. Then the operator finds one who is ashore
// and reads his trail, gives one at sea cannons, bans one, who cannot come back, and restarts the server.
// Ends with the first step that does not go as it should. tools/look-at-console installs the browser.
#include <fmt/format.h>

#include <chrono>
#include <cstdio>
#include <thread>

#include "base/Crypto.h"
#include "base/Json.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/HttpClient.h"
#include "engine/Settings.h"
#include "support/ChildProcess.h"

namespace {

using SteadyClock = std::chrono::steady_clock;

// Ports of this run, so that several can run side by side.
const int kPort = 30'000 + getpid() % 9'000 * 3, kConsolePort = kPort + 1, kDriverPort = kPort + 2;

// ---- The browser, through its driver

class Browser {
 public:
  Browser(Path pictures, const Path& log)
      : pictures_(std::move(pictures)),
        driver_({"chromedriver", "--port=" + std::to_string(kDriverPort)}, log) {
    std::string switches =
        R"("--headless","--disable-gpu","--disable-quic","--no-first-run",)"
        R"("--disable-background-networking","--disable-component-update","--disable-sync")";
    if (geteuid() == 0) switches += R"(,"--no-sandbox")";  // without it, it does not start for that user
    const JsonValue session =
        Post("", R"({"capabilities":{"alwaysMatch":{"goog:chromeOptions":{"args":[)" + switches + "]}}}}");
    session_ = "/" + *session.Find("sessionId")->As<std::string>();
  }
  ~Browser() { http_->Send({.method = "DELETE", .address = address_ + session_}).WaitFor(5s); }

  void Open(const std::string& address) { Post("/url", R"({"url":)" + JsonString(address) + "}"); }
  void Resize(int width, int height) {
    Post("/window/rect", fmt::format(R"({{"width":{},"height":{}}})", width, height));
  }
  // The value of a piece of script.
  JsonValue Run(const std::string& script) {
    return Post("/execute/sync", R"({"args":[],"script":)" + JsonString(script) + "}");
  }
  void WaitFor(const std::string& what, const std::string& condition) {
    for (const auto end = SteadyClock::now() + 60s; SteadyClock::now() < end;
         std::this_thread::sleep_for(100ms)) {
      const JsonValue value = Run("return Boolean(" + condition + ")");
      if (*value.As<bool>()) {
        std::printf("ok    %s\n", what.c_str());
        std::fflush(stdout);
        return;
      }
    }
    Keep("failed");
    throw std::runtime_error(what);
  }
  void Keep(const std::string& name) {
    const JsonValue picture = Call({.method = "GET", .address = address_ + session_ + "/screenshot"});
    WriteFile(pictures_ / (name + ".png"), FromBase64(*picture.As<std::string>()).value());
  }

 private:
  JsonValue Post(const std::string& path, std::string body) {
    return Call({.method = "POST",
                 .address = address_ + session_ + path,
                 .body = std::move(body),
                 .headers = "Content-Type: application/json",
                 .timeout = 60s});
  }
  JsonValue Call(const HttpRequest& request) {
    HttpAnswer answer;
    for (int tries = 0; tries < 50 && answer.status == 0; ++tries) {  // it may not listen yet
      if (tries > 0) std::this_thread::sleep_for(100ms);
      answer = http_->Send(request).Wait();
    }
    if (!answer.IsGood()) throw std::runtime_error("the browser answers: " + answer.body.substr(0, 400));
    return *JsonValue::Parse(answer.body).Find("value");
  }

  const Path pictures_;
  const std::string address_ = fmt::format("http://127.0.0.1:{}/session", kDriverPort);
  std::string session_;
  ChildProcess driver_;
  Settings settings_;
  std::unique_ptr<HttpClient> http_ = MakeHttpClient(settings_, [](const auto&) {});
};

// ---- The sea

ChildProcess Serve(const Path& data) {
  return {{CORVANE_PROGRAM, "server", "-data", data / "server", "-port", std::to_string(kPort), "-ports", "1",
           "-loadtest", "-loadtest-allow-release"},
          data / "server.log"};
}

ChildProcess Sail(const Path& data, int bot) {
  // The second has taken the first one's number for a name.
  const std::string name = bot == 2 ? "990000001" : "Bot" + std::to_string(bot);
  return {{CORVANE_PROGRAM, "-bot", std::to_string(bot), "-botname", name, "-server",
           "127.0.0.1:" + std::to_string(kPort), "-data", data / ("bot" + std::to_string(bot))},
          data / "captains.log"};
}

std::string TokenOf(const Path& data) {
  for (int tries = 0; tries < 600; ++tries) {
    if (const auto token = ReadFile(data / "server/admin_console_token.txt")) return *token;
    std::this_thread::sleep_for(100ms);
  }
  throw std::runtime_error("the server does not start");
}

// ---- The operator

class Operator {
 public:
  Operator(Browser& browser, Path data, int captains)
      : browser_(browser), data_(std::move(data)), server_(Serve(data_)) {
    SignIn();
    for (int bot = 1; bot <= captains; ++bot) ships_.push_back(Sail(data_, bot));
    browser_.WaitFor("The captains are on the chart",
                     fmt::format("document.querySelectorAll('.ship').length === {}", captains));
    browser_.WaitFor("The curves have begun", "document.querySelectorAll('.curve').length === 2");
    browser_.Keep("3-captains");
    browser_.Resize(1280, 720);
    browser_.Keep("4-captains-on-a-laptop");
    browser_.Resize(1440, 900);
  }

  void FindOneAshore() {
    ships_.erase(ships_.begin());
    browser_.WaitFor("One has left",
                     "document.querySelectorAll('tbody tr').length === " + std::to_string(ships_.size()));
    FindInHaste("#990000001", "Bot1");
    browser_.WaitFor("He is ashore",
                     "document.querySelector('#captain .facts')?.textContent.includes('ashore')");
    browser_.WaitFor("His trail can be read", "document.querySelectorAll('#captain .events li').length > 3");
    browser_.Keep("5-ashore");
  }

  void GiveCannons() {
    FindInHaste("#990000002", "990000001");
    Type("#captain [list=goods]", "30'luk Top · top");
    Type("#captain .amount", "6");
    Press("Give");
    Hear("Gave 30'luk Top (cannon_30) x6 to 990000001");
    browser_.Keep("6-cannons");
  }

  void BanOne() {
    Find("Bot3");
    Type("#captain [placeholder=Reason]", "sails by script");
    Press("Ban");
    browser_.Keep("7-are-you-sure");
    Press("Are you sure?");
    Hear("banned for 60 minutes");
    browser_.WaitFor("The panel says so", "document.querySelector('#captain em')?.textContent === 'banned'");
    browser_.Run("closeCaptain()");
    browser_.WaitFor("He has left",
                     "document.querySelectorAll('tbody tr').length === " + std::to_string(ships_.size() - 1));
    ships_.push_back(Sail(data_, 3));
    browser_.WaitFor(
        "He cannot come back",
        "[...document.querySelectorAll('.events li')].some((each) => each.title === 'login.rejected')");
    browser_.Keep("8-refused");
  }

  void Restart() {
    browser_.Run("location.hash = '#server'");
    browser_.WaitFor("The last hour is there", "document.querySelectorAll('.curve').length === 2");
    browser_.Keep("9-server");
    Press("Restart");
    Press("Are you sure?");
    Hear("Server will restart in 60 seconds");
    browser_.Run("location.hash = '#now'");
    for (int seconds = 0; seconds < 120 && !server_.HasEnded(); ++seconds) std::this_thread::sleep_for(1s);
    if (!server_.HasEnded()) throw std::runtime_error("The server has ended");
    browser_.WaitFor("The page says that nobody answers", "document.querySelector('#health.lost')");
    browser_.Run("window.endedAt = Date.now()");
    server_ = Serve(data_);
    browser_.WaitFor("The log goes on with the next server's events",
                     "[...document.querySelectorAll('.events li')].some((each) => each.event.t > endedAt)");
    browser_.Keep("10-next-server");
  }

 private:
  void SignIn() {
    const std::string token = TokenOf(data_);
    browser_.Resize(1440, 900);
    browser_.Open(fmt::format("http://127.0.0.1:{}/", kConsolePort));
    browser_.WaitFor("The console asks for its token", "document.querySelector('#sign-in[open] input')");
    browser_.Keep("1-sign-in");
    Type("#sign-in input", token);
    Press("Come aboard");
    browser_.WaitFor("The sea is empty",
                     "document.querySelector('.headline b')?.textContent === 'The sea is empty.'");
    browser_.Keep("2-empty-sea");
  }
  void Find(const std::string& name) {
    Type("#wanted", name);
    const std::string found = "document.querySelector('#search li:not(.more) b')";
    browser_.WaitFor(name + " is found", found + "?.textContent === " + JsonString(name));
    browser_.Run(found + ".parentElement.onmousedown()");
    SeePanelOf(name);
  }
  // Enter follows the last letter, while the list still has the captain before.
  void FindInHaste(const std::string& word, const std::string& name) {
    Type("#wanted", word);
    browser_.Run("document.querySelector('#wanted').onkeydown({key: 'Enter'})");
    SeePanelOf(name);
  }
  void SeePanelOf(const std::string& name) {
    browser_.WaitFor("His panel opens",
                     "document.querySelector('#captain h1')?.textContent === " + JsonString(name));
  }
  void Type(const std::string& field, const std::string& text) {
    browser_.Run("const field = document.querySelector(" + JsonString(field) +
                 "); field.value = " + JsonString(text) + "; field.dispatchEvent(new Event('input'));");
  }
  void Press(const std::string& label) {
    browser_.Run("[...document.querySelectorAll('button')].find((each) => each.textContent === " +
                 JsonString(label) + ").click()");
  }
  void Hear(const std::string& words) {
    browser_.WaitFor(words,
                     "document.querySelector('#notices')?.textContent.includes(" + JsonString(words) + ")");
  }

  Browser& browser_;
  const Path data_;
  ChildProcess server_;
  std::vector<ChildProcess> ships_;
};

}  // namespace

int main(int count, char** words) try {
  if (count < 2) throw std::runtime_error("bridge <folder> [captains]");
  const Path pictures = words[1];
  std::filesystem::create_directories(pictures);
  const TemporaryFolder data;
  setenv("VYK_CONSOLE_PORT", std::to_string(kConsolePort).c_str(), 1);
  Browser browser(pictures, data.path() / "browser.log");
  Operator op(browser, data.path(), std::max(3, count > 2 ? ParseInt(words[2]).value_or(5) : 5));
  op.FindOneAshore();
  op.GiveCannons();
  op.BanOne();
  op.Restart();
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "FAILED: %s\n", error.what());
  return 1;
}
