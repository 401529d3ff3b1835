#include "game/loadtest/BotLog.h"

#include <cmath>

#include "common/maps/MapLocationOnline.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Object.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/loadtest/Bot.h"
#include "game/npc/NpcIdentityOnline.h"
#include "net/Network.h"

namespace {

constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

Path FileOf(int32_t bot, std::string_view ending) {
  return LoadTestMode::LogDir() / fmt::format("bot_{:03}{}", bot, ending);
}

}  // namespace

LoadTestMode::BotLog::BotLog(int32_t number)
    : seconds_(FileOf(number, ".csv"),
               std::string(kByteOrderMark) +
                   "t_s,connected,rtt_ms,fps,map,x,y,attacking,npcs_visible,nearest_npc,equipped_cannons"),
      events_(FileOf(number, "_events.csv"),
              std::string(kByteOrderMark) + "event,ms_since_connect_call,value_ms"),
      start_(Clock::Current().RealTime()) {}

void LoadTestMode::BotLog::OnFrame() {
  const bool isProbe = Program::Current().commandLine.Has("-probe");
  if (!isProbe) NoteConnection();
  const double now = Clock::Current().RealTime();
  if (now < nextRow_) return;
  nextRow_ = now + 1;
  isProbe ? WriteProbeRow() : WriteRow();
}

void LoadTestMode::BotLog::WriteProbeRow() {
  const Clock& clock = Clock::Current();
  const Network& network = Network::Current();
  const double trip = network.roundTripTime() * 1000, before = std::exchange(roundTrip_, trip);
  if (before > 0) variance_ += ((trip - before) * (trip - before) - variance_) / 8;
  seconds_.Add(fmt::format("{:.0f},{},{:.1f},{:.0f},probe,{:.1f},0,0,0,0,0", clock.RealTime() - start_,
                           network.IsConnected() ? 1 : 0, trip, 1 / std::max(0.0001f, clock.UnscaledStep()),
                           std::sqrt(variance_)));
}

// Each moment once, whatever comes after a first drop.
void LoadTestMode::BotLog::NoteConnection() {
  const double called = Sibling<Bot>()->connectCalledAt;
  if (called < 0) return;
  const Network& network = Network::Current();
  const double since = (Clock::Current().RealTime() - called) * 1000;
  if (network.roundTripTime() > 0) roundTrip_ = network.roundTripTime() * 1000;
  if (network.IsConnected() && !std::exchange(hasConnected_, true))
    AddEvent(fmt::format("connected,{:.1f},", since));
  if (roundTrip_ > 0 && !std::exchange(hasRoundTrip_, true))
    AddEvent(fmt::format("first_rtt,{:.1f},{:.1f}", since, roundTrip_));
  if (hasConnected_ && !network.IsConnected() && !std::exchange(hasLost_, true)) {
    AddEvent(fmt::format("disconnected,{:.1f},{:.1f}", since, roundTrip_));
  }
}

void LoadTestMode::BotLog::WriteRow() {
  const Clock& clock = Clock::Current();
  const Network& network = Network::Current();
  const NetworkIdentity* me = network.localPlayer();
  const auto* location = me ? me->object().Get<MapLocationOnline>() : nullptr;
  const Vec3 place = me ? me->object().position() : Vec3{};
  const std::string map =
      location ? fmt::format("{}-{}", location->mapNumber.Get(), location->mapLayer.Get()) : "";
  int cannons = 0;
  if (const auto* inventory = me ? me->object().Get<PlayerCannonInventoryOnline>() : nullptr) {
    for (const auto& [id, count] : inventory->equippedCannons) cannons += count;
  }
  const auto* guns = me ? me->object().Get<PlayerCombatOnline>() : nullptr;
  const auto pirates = Scene::Current().All<NpcIdentityOnline>();
  float nearest = -1;
  for (const auto* pirate : pirates) {
    const float distance = Distance(place.Flat(), pirate->object().position().Flat());
    if (me && (nearest < 0 || distance < nearest)) nearest = distance;
  }
  seconds_.Add(fmt::format("{:.0f},{},{:.1f},{:.0f},{},{:.1f},{:.1f},{},{},{:.1f},{}",
                           clock.RealTime() - start_, network.IsConnected() ? 1 : 0,
                           network.roundTripTime() * 1000, 1 / std::max(0.0001f, clock.UnscaledStep()), map,
                           place.x, place.y, guns && guns->autoAttacking ? 1 : 0, pirates.size(), nearest,
                           cannons));
}
