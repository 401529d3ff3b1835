// Several captains on a real server, over the real network, each in a whole game of his own. A tool plays
// them all by hand, frame by frame; the server is a process of its own: the same program, started once more.
#pragma once

#include <sys/prctl.h>

#include <csignal>
#include <thread>

#include "common/localization/LocalizationManager.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "game/accounts/ClientLoginData.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/server/GameServerAddress.h"
#include "game/server/OnlineScene.h"
#include "net/Network.h"
#include "net/UdpTransport.h"
#include "support/ChildProcess.h"

inline ProgramSetup GameSetup(Path data, bool isServer) {
  const Path source = CORVANE_SOURCE_DIR;
  return {.commandLine = isServer ? std::vector<std::string>{"-loadtest"} : std::vector<std::string>{},
          .dataFolder = std::move(data),
          .resourceFolders = {source / "content", source / "build/art"},
          .showsInterface = !isServer};
}

// `prepare` runs once the server listens.
inline void Serve(const Path& data, int port, const std::function<void(Program&)>& prepare) {
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  Program program(GameSetup(data, true));
  const Program::Use use(program);
  PrepareOnlineGame(program);
  Network::Current().StartServer(
      ListenOnUdp({.port = port, .ports = 1, .key = KeyPair::LoadOrMake(data / "server.key")}));
  prepare(program);
  program.Run();
  program.End();
}

inline ChildProcess ServerProcess(const Path& data, int port) {
  return {{"/proc/self/exe", data, std::to_string(port), "server"}, data / "server.log"};
}

class RealCaptain {
 public:
  RealCaptain(int number, Path data, int port) : number_(number), port_(port), data_(std::move(data)) {}

  int number() const { return number_; }
  int32_t account() const { return LoadTestMode::BotAccountBase + number_; }

  void Come(std::string name = {}, GameLanguage language = GameLanguage::Turkish) {
    client_ = std::make_unique<Program>(GameSetup(data_, false));
    const Program::Use use(*client_);
    client_->preferences.SetInt(LocalizationManager::PrefKey, static_cast<int>(language));
    PrepareOnlineGame(*client_);
    client_->scene.Load("Login");
    client_->RunFrame();
    client_->settings.Set("connect", "127.0.0.1:" + std::to_string(port_));
    *ClientLoginData::Instance = {.playerName = name.empty() ? "Captain" + std::to_string(number_) : name,
                                  .accountId = account(),
                                  .token = LoadTestMode::BotToken(number_),
                                  .farewell = {}};
    Network::Current().StartClient(ConnectByUdp(GameServerAddress()));
  }
  void LoseLine() { client_.reset(); }
  void RunFrame() {
    if (client_) client_->RunFrame();
  }

  // Runs as part of this captain's game. Without one, it gives 0.
  template <class Call>
  std::invoke_result_t<Call> Here(Call call) {
    if (!client_) return std::invoke_result_t<Call>();
    const Program::Use use(*client_);
    return call();
  }

 protected:
  Program* client() { return client_.get(); }

 private:
  const int number_, port_;
  const Path data_;
  std::unique_ptr<Program> client_;
};
