#include "home/Website.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>

#include <algorithm>

#include "base/Log.h"
#include "base/Text.h"
#include "game/accounts/CorvaneApiClient.h"
#include "home/Origin.h"
#include "home/RegisterPage.h"

namespace {

// A web server in front of this one may keep answers, and would take everybody for whoever asked first.
template <class Reply>
HttpAnswer Json(int status, const Reply& reply) {
  return {status, ToJson(reply), {{"Content-Type", "application/json"}, {"Cache-Control", "no-store"}}};
}

HttpAnswer Page(std::string_view page) {
  return {200,
          std::string(kPageHead).append(page).append(kPageTexts),
          {{"Content-Type", "text/html; charset=utf-8"}}};
}

// `use` gives the answer to a request that is one.
template <class Body, class Use>
HttpAnswer Read(const HttpServer::Request& request, Use use) {
  try {
    return use(FromJson<Body>(request.body));
  } catch (const JsonError&) {
    return Json(400, AuthResponse{.error = "Geçersiz istek."});
  }
}

HttpAnswer Refuse(int status, const AccountError& error) {
  return Json(status, AuthResponse{.error = error.what(), .code = error.code});
}

HttpAnswer TooManyAtOnce() {
  return Json(503, AuthResponse{.error = "Şu anda çok fazla giriş var. Biraz sonra tekrar dene. · Too many "
                                         "sign-ins at once. Try again in a moment."});
}

// "192.0.2.1:443", "[2001:db8::1]:443" and "fe80::1%eth0" name a port or a card as well.
std::string HostOf(std::string_view address) {
  if (address.starts_with('['))
    address = address.substr(1, address.find(']') - 1);
  else if (std::ranges::count(address, ':') == 1)
    address = address.substr(0, address.find(':'));
  return std::string(address.substr(0, address.find('%')));
}

// A web server in front of this one names last whom it has heard itself.
std::string VisitorOf(const HttpServer::Request& request) {
  const std::string named = request.Header("X-Forwarded-For");
  if (named.empty() || !IsThisMachine(request.visitor)) return HostOf(request.visitor);
  return HostOf(Trim(std::string_view(named).substr(named.rfind(',') + 1)));
}

// Whether a page of another site asks. Browsers say so; by plain http they only name that site, and this one
// knows its own name only where no web server stands in front of it.
bool IsForAnotherSite(const HttpServer::Request& request) {
  const std::string site = request.Header("Sec-Fetch-Site"), page = request.Header("Origin");
  if (!site.empty() || IsThisMachine(request.visitor)) return site == "cross-site";
  return !page.empty() && page != "http://" + request.Header("Host");
}

// By which others reach a website that listens to all of them.
std::string OwnAddressInTheNetwork() {
  std::string found = "127.0.0.1";
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return found;
  for (const ifaddrs* each = all; each; each = each->ifa_next) {
    if (!each->ifa_addr || each->ifa_addr->sa_family != AF_INET || (each->ifa_flags & IFF_LOOPBACK)) continue;
    char text[NI_MAXHOST];
    if (getnameinfo(each->ifa_addr, sizeof(sockaddr_in), text, sizeof text, nullptr, 0, NI_NUMERICHOST) != 0)
      continue;
    found = text;
    break;
  }
  freeifaddrs(all);
  return found;
}

}  // namespace

Website::Website(const WebsiteSetup& setup)
    : accounts_(setup.folder),
      address_(setup.address == "0.0.0.0" ? OwnAddressInTheNetwork() : setup.address),
      mostSignInsOfAVisitor_(setup.mostSignInsOfAVisitor),
      longestWait_(setup.longestWait) {
  const HttpServerSetup http{
      .address = setup.address, .port = setup.port, .slowPaths = {"/api/register", "/api/logout"}};
  server_.emplace(http, [this](const Request& request) {
    std::unique_lock lock(gate_);
    const Trouble trouble = trouble_;
    lock.unlock();
    const bool isCalm = trouble.delay == 0ms && trouble.status == 0;
    return isCalm ? Answer(request) : AnswerInTrouble(request, trouble);
  });
}

Website::~Website() {
  {
    const std::lock_guard lock(gate_);
    ending_ = true;
  }
  ended_.notify_all();
}

std::string Website::Address() const {
  return fmt::format("http://{}:{}", address_, server_->port());
}

void Website::SetTrouble(Trouble trouble) {
  const std::lock_guard lock(gate_);
  trouble_ = trouble;
}

HttpServer::Reply Website::AnswerInTrouble(const Request& request, Trouble trouble) {
  return [this, request, trouble]() -> HttpAnswer {
    {
      std::unique_lock lock(gate_);
      ended_.wait_for(lock, trouble.delay, [this] { return ending_; });
    }
    if (trouble.status > 0)
      return {trouble.status, "<h1>This website is having a bad day.</h1>", {{"Content-Type", "text/html"}}};
    const HttpServer::Reply reply = Answer(request);
    const auto* work = std::get_if<std::function<HttpAnswer()>>(&reply);
    return work ? (*work)() : std::get<HttpAnswer>(reply);
  };
}

HttpServer::Reply Website::Answer(const Request& request) {
  // Else a page anywhere could guess a captain's password from the addresses of all who open it, and tell by
  // the time that an answer takes whether it was right.
  if (request.method == "POST" && IsForAnotherSite(request)) return HttpAnswer{403};
  const std::string what = request.method + ' ' + request.path;
  if (what == "GET /api/me") return Me(request);
  if (what == "POST /api/login") return InTurn(request, [this, request] { return Login(request); });
  if (what == "POST /api/logout") return [this, request] { return Logout(request); };
  if (what == "POST /api/register") return InTurn(request, [this, request] { return Register(request); });
  if (what == "POST /api/app-open")
    return Read<AppOpenRequest>(request, [](const auto&) { return HttpAnswer{204}; });
  if (what == "GET /" || what == "GET /register") return Page(kRegisterPage);
  if (what == "GET /forgot-password") return Page(kForgotPasswordPage);
  return HttpAnswer{404};
}

// Passwords are checked one after the other, and a web server in front of this one hands on whatever it gets.
HttpServer::Reply Website::InTurn(const Request& request, std::function<HttpAnswer()> work) {
  const std::string visitor = VisitorOf(request);
  const std::vector<std::string> origins = OriginsOf(visitor);
  const std::lock_guard lock(gate_);
  if (AreFull(origins, signInsFrom_, mostSignInsOfAVisitor_) && !IsThisMachine(visitor))
    return TooManyAtOnce();
  for (const std::string& each : origins) ++signInsFrom_[each];
  const bool isAlone = signInsFrom_[origins.back()] == 1;
  // Ends with the work, however that ends.
  std::shared_ptr<void> turn(nullptr, [this, origins](void*) {
    const std::lock_guard ended(gate_);
    for (const std::string& each : origins)
      if (--signInsFrom_[each] == 0) signInsFrom_.erase(each);
  });
  // All further ones from a network have half the time, so that they make way for others.
  const auto end = std::chrono::steady_clock::now() + longestWait_ / (isAlone ? 1 : 2);
  return [turn = std::move(turn), work = std::move(work), end]() mutable {
    const auto mine = std::exchange(turn, nullptr);
    return std::chrono::steady_clock::now() < end ? work() : TooManyAtOnce();
  };
}

HttpAnswer Website::Register(const Request& request) {
  return Read<RegisterRequest>(request, [&](const RegisterRequest& body) {
    try {
      const Accounts::Session session = accounts_.Register(body, VisitorOf(request));
      return Json(200, AuthResponse{.token = session.token, .user = session.user});
    } catch (const AccountError& error) {
      return Refuse(400, error);
    }
  });
}

HttpAnswer Website::Login(const Request& request) {
  return Read<LoginRequest>(request, [&](const LoginRequest& body) {
    try {
      const auto session = accounts_.Login(body, VisitorOf(request));
      if (!session) return Json(401, AuthResponse{.error = "Kullanıcı adı veya şifre yanlış."});
      HttpAnswer answer = Json(200, AuthResponse{.user = session->user});
      answer.headers.emplace_back("Set-Cookie",
                                  "session=" + session->token + "; Path=/; HttpOnly; SameSite=Lax");
      return answer;
    } catch (const AccountError& error) {
      return Refuse(429, error);
    }
  });
}

HttpAnswer Website::Logout(const Request& request) {
  if (const auto token = CorvaneApiClient::ExtractSessionToken(request.Header("Cookie")))
    accounts_.EndSession(*token);
  return {204};
}

HttpAnswer Website::Me(const Request& request) {
  const auto token = CorvaneApiClient::ExtractSessionToken(request.Header("Cookie"));
  auto user = token ? accounts_.FindSession(*token) : std::nullopt;
  if (user) return Json(200, MeWrapper{.user = std::move(user)});
  return Json(401, MeWrapper{.error = "Oturum geçersiz."});
}
