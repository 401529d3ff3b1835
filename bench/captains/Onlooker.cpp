/*
 * Measures what one player's client computes in a crowded sea. It joins the server as a bot's
 * account, with a hidden window and the real art, and waits for its ship. The frames of the
 * arrival only give the longest one; the averages come from the 20 s after it. At the end it
 * prints them and saves a picture of what was to be seen.
 */
#include "Onlooker.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>

#include "TestServer.h"
#include "app/Window.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/windows/KitWindow.h"
#include "engine/FrameCost.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/server/GameServerAddress.h"
#include "game/server/OnlineScene.h"
#include "net/Network.h"
#include "net/UdpTransport.h"
#include "render/Picture.h"

void LookOn(int number) {
  using SteadyClock = std::chrono::steady_clock;
  constexpr auto kPatience = 60s, kSettle = 15s, kMeasure = 20s;
  const Path source = CORVANE_SOURCE_DIR;
  Program program({.resourceFolders = {source / "content", source / "build/art"}});
  const Program::Use use(program);
  Window window(program, {.isHidden = true});
  PrepareOnlineGame(program);
  program.scene.Load("Login");
  // ClientLoginData::Instance is filled below and must exist by then, so the login scene first
  // gets a frame.
  program.RunFrame();
  program.settings.Set("connect", "127.0.0.1:" + std::to_string(TestServer::kPort));
  *ClientLoginData::Instance = {.playerName = "Onlooker",
                                .accountId = LoadTestMode::BotAccountBase + number,
                                .token = LoadTestMode::BotToken(number),
                                .farewell = {}};
  Network::Current().StartClient(ConnectByUdp(GameServerAddress()));
  const auto sailed = SteadyClock::now();
  // The ship comes only while frames run, as they take in what the server sends; after 60 s
  // without one it gives up.
  while (!OfOwnShip<PlayerStatsOnline>()) {
    program.RunFrame();
    if (SteadyClock::now() > sailed + kPatience) throw std::runtime_error("the onlooker has no ship");
  }
  double longest = 0;
  // Loading what is new makes these frames uneven, so they are kept out of the averages.
  for (const auto end = SteadyClock::now() + kSettle; SteadyClock::now() < end;) {
    program.RunFrame();
    longest = std::max(longest, FrameCost::ComputedInLastFrame().whole);
  }
  for (KitWindow* open : Scene::Current().All<KitWindow>()) open->Close();  // some welcome a newcomer

  FrameCost sum;
  int frames = 0;
  const auto start = SteadyClock::now();
  // On POSIX this counts the processor time of all threads of the process, while FrameCost tells
  // of the frame alone.
  const std::clock_t startOfWork = std::clock();
  for (; SteadyClock::now() < start + kMeasure; ++frames) {
    program.RunFrame();
    const FrameCost& cost = FrameCost::ComputedInLastFrame();
    sum.networkIn += cost.networkIn;
    sum.game += cost.game;
    sum.routines += cost.routines;
    sum.whole += cost.whole;
  }
  // The true length is used, since the last frame may end after the 20 s: 1200 frames in 20 s are
  // 60 a second, and a sum of 6000 ms makes 5 ms each.
  const double seconds = std::chrono::duration<double>(SteadyClock::now() - start).count();
  const double work = static_cast<double>(std::clock() - startOfWork) * 1000 / CLOCKS_PER_SEC;
  std::printf(
      "an onlooker among %zu ships: %.0f frames a second; a frame computes %.1f ms (net in %.1f, game %.1f, "
      "routines %.1f), with all threads %.1f, and makes %d calls; while he arrived the "
      "longest one computed %.0f\n",
      Scene::Current().All<PlayerStatsOnline>().size(), frames / seconds, sum.whole / frames,
      sum.networkIn / frames, sum.game / frames, sum.routines / frames, work / frames, window.DrawCalls(),
      longest);
  WriteFile("onlooker.png", EncodePng(*Picture::Current().Capture()));
}
