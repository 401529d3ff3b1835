#include "engine/HttpServer.h"

#include <microhttpd.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <map>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Workers.h"

namespace {

using std::chrono::steady_clock;

constexpr size_t kLongestHeaders = 16 << 10;
constexpr unsigned kMostVisits = 900;  // below the 1024 files that a process may usually open
constexpr int kMostVisitsOfAnAddress = 50;
constexpr auto kLastAnswers = 1s;  // for those who still wait when the server ends

std::string AddressText(const sockaddr* address, socklen_t length) {
  char text[NI_MAXHOST] = "";
  getnameinfo(address, length, text, sizeof text, nullptr, 0, NI_NUMERICHOST);
  return text;
}

// Of a port that is taken, the library itself gives no reason in some versions, and closes its socket twice:
// by then that may be the file of another thread.
int ListeningSocket(const addrinfo& at, const std::string& place) {
  const int made = socket(at.ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0), on = 1;
  if (made >= 0) {
    setsockopt(made, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    if (at.ai_family == AF_INET6) setsockopt(made, IPPROTO_IPV6, IPV6_V6ONLY, &on, sizeof on);
    if (bind(made, at.ai_addr, at.ai_addrlen) == 0 && listen(made, SOMAXCONN) == 0) return made;
  }
  const std::system_error refusal(errno, std::generic_category(), place + " cannot be used");
  close(made);
  throw refusal;
}

HttpHeaders HeadersOf(MHD_Connection* connection) {
  HttpHeaders headers;
  MHD_get_connection_values(
      connection, MHD_HEADER_KIND,
      [](void* to, MHD_ValueKind, const char* name, const char* value) {
        static_cast<HttpHeaders*>(to)->emplace_back(name, Trim(value ? value : ""));
        return MHD_YES;
      },
      &headers);
  return headers;
}

MHD_Result Send(MHD_Connection* connection, const HttpAnswer& answer) {
  if (answer.status == 0) return MHD_NO;
  MHD_Response* response = MHD_create_response_from_buffer(
      answer.body.size(), const_cast<char*>(answer.body.data()), MHD_RESPMEM_MUST_COPY);
  for (const auto& [name, value] : answer.headers)
    MHD_add_response_header(response, name.c_str(), value.c_str());
  MHD_add_response_header(response, MHD_HTTP_HEADER_CONNECTION, "close");
  const MHD_Result result = MHD_queue_response(connection, static_cast<unsigned>(answer.status), response);
  MHD_destroy_response(response);
  return result;
}

}  // namespace

bool IsThisMachine(std::string_view address) {
  return address.starts_with("127.") || address.starts_with("::ffff:127.") || address == "::1";
}

struct HttpServer::Core {
  // One connection, which brings one request.
  struct Visit {
    int socket = -1;
    steady_clock::time_point deadline;
    Request request;
    bool isWorking = false;
    std::optional<HttpAnswer> answer;
  };

  const HttpServerSetup setup;
  const Handler handler;
  std::stop_source ending;
  std::mutex gate;  // for what follows, and what of a visit others than its own thread look at
  std::map<MHD_Connection*, Visit> visits;
  std::condition_variable goes;
  bool isEnding = false;

  std::optional<Workers> workers{std::in_place, [](const auto&) {}},
      slowWorkers{std::in_place, [](const auto&) {}};
  MHD_Daemon* daemon = nullptr;
  std::jthread watch;

  Core(HttpServerSetup wanted, Handler answer) : setup(std::move(wanted)), handler(std::move(answer)) {
    for (int i = 0; !daemon; ++i) {
      try {
        Listen(setup.port + i);
      } catch (const std::system_error&) {
        if (i + 1 >= setup.ports) throw;
      }
    }
    watch = std::jthread([this](const std::stop_token& stop) { EndLateVisits(stop); });
  }

  ~Core() {
    {
      const std::lock_guard lock(gate);
      isEnding = true;
    }
    ending.request_stop();
    workers.reset();
    slowWorkers.reset();
    RefuseWhoWaits();
    watch = {};
    MHD_stop_daemon(daemon);
  }

  void Listen(int port) {
    addrinfo hints{.ai_flags = AI_PASSIVE, .ai_socktype = SOCK_STREAM}, *found = nullptr;
    const std::string place = fmt::format("port {} of {}", port, setup.address);
    if (const int error = getaddrinfo(setup.address.c_str(), std::to_string(port).c_str(), &hints, &found))
      throw std::runtime_error(place + ": " + gai_strerror(error));
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> kept(found, freeaddrinfo);
    const int socket = ListeningSocket(*found, place);
    std::vector<MHD_OptionItem> secure;
    if (const auto& own = setup.certificate) {
      secure = {{MHD_OPTION_HTTPS_MEM_CERT, 0, const_cast<char*>(own->certificate.c_str())},
                {MHD_OPTION_HTTPS_MEM_KEY, 0, const_cast<char*>(own->key.c_str())}};
    }
    secure.push_back({MHD_OPTION_END, 0, nullptr});
    daemon = MHD_start_daemon(
        MHD_USE_EPOLL_INTERNAL_THREAD | MHD_ALLOW_SUSPEND_RESUME | (setup.certificate ? MHD_USE_TLS : 0), 0,
        MayCome, this, Asks, this, MHD_OPTION_LISTEN_SOCKET, socket, MHD_OPTION_NOTIFY_CONNECTION,
        ComesOrGoes, this, MHD_OPTION_URI_LOG_CALLBACK, TakeQuery, this, MHD_OPTION_CONNECTION_LIMIT,
        kMostVisits, MHD_OPTION_CONNECTION_MEMORY_LIMIT, kLongestHeaders, MHD_OPTION_ARRAY, secure.data(),
        MHD_OPTION_END);
    if (!daemon) throw std::runtime_error(place + " cannot be served, for want of memory or a certificate");
  }

  // The library cannot stop before it has all connections back, and then sends nothing more.
  void RefuseWhoWaits() {
    std::unique_lock lock(gate);
    std::vector<MHD_Connection*> refused;
    for (auto& [connection, visit] : visits) {
      if (!std::exchange(visit.isWorking, false)) continue;
      visit.answer = HttpAnswer{MHD_HTTP_SERVICE_UNAVAILABLE};
      refused.push_back(connection);
    }
    lock.unlock();
    for (MHD_Connection* connection : refused) MHD_resume_connection(connection);
    lock.lock();
    goes.wait_for(lock, kLastAnswers, [this] {
      return std::ranges::none_of(visits, [](const auto& each) { return each.second.answer.has_value(); });
    });
  }

  void EndLateVisits(const std::stop_token& stop) {
    std::condition_variable_any never;
    std::unique_lock lock(gate);
    while (!never.wait_for(lock, stop, setup.patience / 10, [&stop] { return stop.stop_requested(); })) {
      for (const auto& [connection, visit] : visits)
        if (!visit.isWorking && visit.deadline < steady_clock::now()) shutdown(visit.socket, SHUT_RDWR);
    }
  }

  Visit& VisitOf(MHD_Connection* connection) {
    const std::lock_guard lock(gate);
    return visits.at(connection);
  }

  // ---- What the library calls, on its one thread

  static MHD_Result MayCome(void* self, const sockaddr* address, socklen_t length) {
    Core& core = *static_cast<Core*>(self);
    const std::string visitor = AddressText(address, length);
    const std::lock_guard lock(core.gate);
    const auto others = std::ranges::count_if(
        core.visits, [&](const auto& each) { return each.second.request.visitor == visitor; });
    return others < kMostVisitsOfAnAddress || IsThisMachine(visitor) ? MHD_YES : MHD_NO;
  }

  static void ComesOrGoes(void* self, MHD_Connection* connection, void**,
                          MHD_ConnectionNotificationCode what) {
    Core& core = *static_cast<Core*>(self);
    const std::lock_guard lock(core.gate);
    if (what == MHD_CONNECTION_NOTIFY_CLOSED) {
      core.visits.erase(connection);
      core.goes.notify_all();
      return;
    }
    Visit& visit = core.visits[connection];
    visit.socket = MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CONNECTION_FD)->connect_fd;
    visit.deadline = steady_clock::now() + core.setup.patience;
    sockaddr_storage address{};
    socklen_t length = sizeof address;
    getpeername(visit.socket, reinterpret_cast<sockaddr*>(&address), &length);
    visit.request.visitor = AddressText(reinterpret_cast<sockaddr*>(&address), length);
  }

  static void* TakeQuery(void* self, const char* target, MHD_Connection* connection) {
    const std::string_view whole = target;
    if (const size_t mark = whole.find('?'); mark != whole.npos)
      static_cast<Core*>(self)->VisitOf(connection).request.query = whole.substr(mark + 1);
    return nullptr;
  }

  // Called when the headers are there, for each piece of the body, when all is there, and again after work.
  static MHD_Result Asks(void* self, MHD_Connection* connection, const char* path, const char* method,
                         const char*, const char* piece, size_t* length, void** begun) {
    Core& core = *static_cast<Core*>(self);
    Visit& visit = core.VisitOf(connection);
    if (!std::exchange(*begun, self)) {
      visit.request.method = method;
      visit.request.path = path;
      visit.request.headers = HeadersOf(connection);
      visit.request.ending = core.ending.get_token();
      return core.CheckLength(connection, visit.request);
    }
    if (*length > 0) {
      visit.request.body.append(piece, std::exchange(*length, 0));
      return MHD_YES;
    }
    return visit.answer ? Send(connection, *visit.answer) : core.Answer(connection, visit);
  }

  MHD_Result CheckLength(MHD_Connection* connection, const Request& request) const {
    if (!request.Header(MHD_HTTP_HEADER_TRANSFER_ENCODING).empty())
      return Send(connection, {MHD_HTTP_LENGTH_REQUIRED});
    const std::string length = request.Header(MHD_HTTP_HEADER_CONTENT_LENGTH);
    const bool fits = length.empty() || ParseInt(length).value_or(INT_MAX) <= setup.largestBody;
    return fits ? MHD_YES : Send(connection, {MHD_HTTP_CONTENT_TOO_LARGE});
  }

  // ---- Answers

  // At once, or later by a worker.
  MHD_Result Answer(MHD_Connection* connection, Visit& visit) {
    Reply reply = HttpAnswer{500};
    Guard(visit, [&] { reply = handler(visit.request); });
    if (const auto* answer = std::get_if<HttpAnswer>(&reply)) return Send(connection, *answer);
    const std::lock_guard lock(gate);
    if (isEnding) return Send(connection, {MHD_HTTP_SERVICE_UNAVAILABLE});
    visit.isWorking = true;
    MHD_suspend_connection(connection);
    const bool isSlow = std::ranges::count(setup.slowPaths, visit.request.path) > 0;
    (isSlow ? slowWorkers : workers)->Run([this, connection, &visit, work = std::get<1>(std::move(reply))] {
      const bool begins = !ending.stop_requested();
      Guard(visit, [&] { visit.answer = begins ? work() : HttpAnswer{MHD_HTTP_SERVICE_UNAVAILABLE}; });
      if (!visit.answer) visit.answer = HttpAnswer{500};
      {
        const std::lock_guard done(gate);
        visit.isWorking = false;
        visit.deadline = steady_clock::now() + setup.patience;
      }
      MHD_resume_connection(connection);
      return true;
    });
    return MHD_YES;
  }

  template <class Call>
  static void Guard(const Visit& visit, Call call) {
    try {
      call();
    } catch (const std::exception& error) {
      LogError("[HttpServer] {} {}: {}", visit.request.method, visit.request.path, error.what());
    }
  }
};

HttpServer::HttpServer(const HttpServerSetup& setup, Handler handler)
    : core_(std::make_unique<Core>(setup, std::move(handler))) {}

HttpServer::~HttpServer() = default;

int HttpServer::port() const {
  return MHD_get_daemon_info(core_->daemon, MHD_DAEMON_INFO_BIND_PORT)->port;
}
