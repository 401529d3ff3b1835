#include "support/World.h"

#include <algorithm>

namespace {

const UtcTime kStart = *FromCalendar({.year = 2026, .month = 6, .day = 15, .hour = 12});

class WebsiteClient : public HttpClient {
 public:
  WebsiteClient(TestWebsite& website, Program& program) : website_(website), program_(program) {}

  Later<HttpAnswer> Send(HttpRequest request) override {
    const Later<HttpAnswer> later;
    website_.requests.push_back(request);
    const Program::Use use(program_);
    const double due = program_.clock.RealTime() + website_.delay;
    waiting_.push_back({due, later, std::move(request)});
    program_.Post([this] { Answer(); });
    return later;
  }

 private:
  struct Waiting {
    double due;
    Later<HttpAnswer> later;
    HttpRequest request;
  };
  void Answer() {
    const double now = program_.clock.RealTime();
    for (Waiting& each : std::exchange(waiting_, {})) {
      const double timeout = std::chrono::duration<double>(each.request.timeout).count();
      const bool late = website_.delay > timeout && now >= each.due - website_.delay + timeout;
      if (now < each.due && !late) {
        waiting_.push_back(std::move(each));
        continue;
      }
      each.later.Deliver(late ? HttpAnswer{.error = "too late"} : website_.answer(each.request));
      each.later.Arrived();
    }
    if (!waiting_.empty()) program_.Post([this] { Answer(); });
  }

  TestWebsite& website_;
  Program& program_;
  std::vector<Waiting> waiting_;
};

}  // namespace

World::World(std::function<void(Program&)> prepare, Path serverData)
    : prepare_(std::move(prepare)),
      serverData_(serverData.empty() ? folder.path() / "server" : serverData),
      clientsShowInterface_(serverData.empty()) {
  StartServer();
}

World::~World() {
  clients_.clear();
  server_.reset();
}

std::unique_ptr<Program> World::Make(const Path& data, bool showsInterface, std::chrono::hours ahead) {
  auto program =
      std::make_unique<Program>(ProgramSetup{.dataFolder = data, .showsInterface = showsInterface});
  program->clock.TurnByHand(kStart + ahead +
                            std::chrono::round<UtcTime::duration>(std::chrono::duration<double>(now_)));
  program->clock.localZone = TimeZone::Utc();
  program->random = std::make_unique<Random>(7);
  program->http = std::make_unique<WebsiteClient>(website, *program);
  In(*program, [&] { prepare_(*program); });
  return program;
}

void World::StartServer() {
  server_ = Make(serverData_, false, serverClockAhead);
  In(*server_, [this] { Network::Current().StartServer(network.Listen()); });
}

Program& World::AddProgram(const std::string& name) {
  clients_.push_back(Make(folder.path() / name, clientsShowInterface_));
  return *clients_.back();
}

Program& World::AddClient(const std::string& name, const std::string& address) {
  Program& client = AddProgram(name);
  In(client, [&] { Network::Current().StartClient(network.Connect(address)); });
  return client;
}

void World::Drop(Program& client) {
  std::erase_if(clients_, [&client](const auto& each) { return each.get() == &client; });
}

void World::RunFrame() {
  now_ += frameStep;
  network.SetTime(now_);
  const auto frame = [this](Program& program) {
    program.clock.Advance(frameStep);
    if (&program != heldUp) program.RunFrame();
  };
  if (server_) frame(*server_);
  for (size_t i = 0; i < clients_.size(); ++i) frame(*clients_[i]);
}

void World::Run(std::chrono::duration<double> time) {
  // Nobody looks at the frames of a long wait.
  const double step = time > 1min ? std::max(frameStep, 0.1) : frameStep;
  const double before = std::exchange(frameStep, step);
  for (const double end = now_ + time.count(); now_ < end - 1e-9;) RunFrame();
  frameStep = before;
}

bool World::RunUntil(const std::function<bool()>& condition, std::chrono::duration<double> most) {
  for (const double end = now_ + most.count(); now_ < end; RunFrame()) {
    if (condition()) return true;
  }
  return condition();
}
