#include "website/Website.h"

#include <httplib.h>

#include "base/Log.h"
#include "game/accounts/CorvaneApiClient.h"
#include "website/RegisterPage.h"

namespace {

using Request = httplib::Request;
using Response = httplib::Response;

template <class Reply>
void Answer(Response& response, int status, const Reply& reply) {
  response.status = status;
  response.set_content(ToJson(reply), "application/json");
}

// Nothing after a request that is none; the answer is given then.
template <class Body>
std::optional<Body> Read(const Request& request, Response& response) {
  try {
    return FromJson<Body>(request.body);
  } catch (const JsonError&) {
    Answer(response, 400, AuthResponse{.error = "Geçersiz istek."});
    return std::nullopt;
  }
}

void Register(Accounts& accounts, const Request& request, Response& response) {
  const auto body = Read<RegisterRequest>(request, response);
  if (!body) return;
  try {
    const Accounts::Session session = accounts.Register(*body);
    Answer(response, 200, AuthResponse{.token = session.token, .user = session.user});
  } catch (const AccountError& error) {
    Answer(response, 400, AuthResponse{.error = error.what(), .code = error.code});
  }
}

void Login(Accounts& accounts, const Request& request, Response& response) {
  const auto body = Read<LoginRequest>(request, response);
  if (!body) return;
  const auto session = accounts.Login(*body);
  if (!session) return Answer(response, 401, AuthResponse{.error = "Kullanıcı adı veya şifre yanlış."});
  response.set_header("Set-Cookie", "session=" + session->token + "; Path=/; HttpOnly; SameSite=Lax");
  Answer(response, 200, AuthResponse{.user = session->user});
}

void Me(const Accounts& accounts, const Request& request, Response& response) {
  const auto token = CorvaneApiClient::ExtractSessionToken(request.get_header_value("Cookie"));
  auto user = token ? accounts.FindSession(*token) : std::nullopt;
  if (user)
    Answer(response, 200, MeWrapper{.user = std::move(user)});
  else
    Answer(response, 401, MeWrapper{.error = "Oturum geçersiz."});
}

}  // namespace

struct Website::Server {
  httplib::Server http;
  std::string address;
  int port = 0;
  std::thread thread;

  std::mutex gate;
  std::condition_variable ended;
  bool ending = false;
  Trouble trouble;

  // Whether the request meets with trouble instead of its answer.
  bool MakeTrouble(Response& response) {
    std::unique_lock lock(gate);
    const Trouble now = trouble;
    ended.wait_for(lock, now.delay, [this] { return ending; });
    if (now.status == 0) return false;
    response.status = now.status;
    response.set_content("<h1>This website is having a bad day.</h1>", "text/html");
    return true;
  }
};

Website::Website(const WebsiteSetup& setup) : accounts_(setup.folder), server_(std::make_unique<Server>()) {
  httplib::Server& http = server_->http;
  // Without the default that lets two websites share a port.
  http.set_socket_options([](auto socket) {
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  });
  // How long an idle connection may hold up the end.
  http.set_keep_alive_timeout(1);
  http.set_payload_max_length(16 << 10);
  http.set_pre_routing_handler([this](const Request&, Response& response) {
    return server_->MakeTrouble(response) ? httplib::Server::HandlerResponse::Handled
                                          : httplib::Server::HandlerResponse::Unhandled;
  });
  http.Post("/api/app-open", [](const Request& request, Response& response) {
    if (Read<AppOpenRequest>(request, response)) response.status = 204;
  });
  http.Post("/api/register",
            [this](const auto& request, auto& response) { Register(accounts_, request, response); });
  http.Post("/api/login",
            [this](const auto& request, auto& response) { Login(accounts_, request, response); });
  http.Get("/api/me", [this](const auto& request, auto& response) { Me(accounts_, request, response); });
  for (const auto& [address, page] :
       {std::pair("/(register)?", kRegisterPage), {"/forgot-password", kForgotPasswordPage}}) {
    http.Get(address, [page = page](const Request&, Response& response) {
      response.set_content(std::string(kPageHead).append(page).append(kPageTexts),
                           "text/html; charset=utf-8");
    });
  }
  http.set_exception_handler([](const Request& request, Response& response, std::exception_ptr failure) {
    try {
      std::rethrow_exception(failure);
    } catch (const std::exception& error) {
      LogError("[Website] {}: {}", request.path, error.what());
    }
    Answer(response, 500, AuthResponse{.error = "Sunucu hatası."});
  });

  server_->address = setup.address;
  server_->port = setup.port;
  if (setup.port == 0)
    server_->port = http.bind_to_any_port(setup.address);
  else if (!http.bind_to_port(setup.address, setup.port))
    server_->port = -1;
  if (server_->port < 0) {
    throw std::runtime_error(
        fmt::format("port {} of {} is taken: choose another with -port", setup.port, setup.address));
  }
  server_->thread = std::thread([&http] { http.listen_after_bind(); });
  // Until then it could not be stopped.
  while (!http.is_running()) std::this_thread::sleep_for(1ms);
}

Website::~Website() {
  {
    const std::lock_guard lock(server_->gate);
    server_->ending = true;
  }
  server_->ended.notify_all();
  server_->http.stop();
  server_->thread.join();
}

std::string Website::Address() const {
  return fmt::format("http://{}:{}", server_->address, server_->port);
}

void Website::SetTrouble(Trouble trouble) {
  const std::lock_guard lock(server_->gate);
  server_->trouble = trouble;
}
