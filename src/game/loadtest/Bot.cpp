#include "game/loadtest/Bot.h"

#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/Catalogues.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Object.h"
#include "engine/Program.h"
#include "engine/Routine.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/CorvaneApiClient.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerMarketBuyerOnline.h"
#include "game/loadtest/BotLog.h"
#include "game/loadtest/RealAccount.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/server/GameServerAddress.h"
#include "game/staff/AdminSystem.h"
#include "net/Network.h"
#include "render/Picture.h"
#include "ui/PointerEvent.h"

namespace {

// A server that is just starting gets this long before the bot takes a failed connection for a lost one.
constexpr double kFirstPatience = 20, kSecondsBetweenTries = 3;

// A line is measured frame by frame: the more there are, the less of its length is the bot's own.
float FrameRate() {
  const Program& program = Program::Current();
  const int usual = program.commandLine.Has("-probe") ? 240 : 60;
  return static_cast<float>(std::max(1, program.settings.Whole("botfps", usual)));
}

}  // namespace

LoadTestMode::Bot::Bot(int32_t number)
    : connect([] { return ConnectByUdp(GameServerAddress()); }),
      number_(number),
      random_(static_cast<uint64_t>(number) * 7919),
      frameRate_(FrameRate()),
      start_(Clock::Current().RealTime()) {}

void LoadTestMode::Bot::OnFrame() {
  Program::Current().frameRateLimit = frameRate_;  // whatever a player would have chosen here
  const double now = Clock::Current().RealTime();
  const Network& network = Network::Current();
  if (!hasConnected_ && now >= nextConnectTry_) {
    Connect();
  } else if (hasConnected_ && !network.IsClient() && now - start_ > kFirstPatience && comesBack_) {
    hasConnected_ = false;
    nextConnectTry_ = now + kSecondsBetweenTries;
  }
  NetworkIdentity* me = network.localPlayer();
  if (!me) return EndProbeWithoutShip();
  // No hand is on its mouse, and yet it plays.
  if (auto* watcher = me->object().Get<PlayerAfkLogoutWatcher>()) watcher->SetEnabled(false);
  if (!std::exchange(isWatching_, true)) StartWatching(*this);
  if (play) return play(*me);
  if (const Probe probe = ProbeOf(Program::Current().commandLine)) {
    if (!std::exchange(hasProbed_, true)) probe_ = Run(probe);
    return;
  }
  if (now < nextAction_) return;
  nextAction_ = now + 1.5 + 2 * random_.Unit();
  Act(*me);
}

void LoadTestMode::Bot::Connect() {
  hasConnected_ = true;
  connectCalledAt = Clock::Current().RealTime();
  const CommandLine& words = Program::Current().commandLine;
  const std::string file = words.Value("-botcreds").value_or("");
  comesBack_ = file.empty() && !words.Has("-probe");
  if (words.Has("-probe")) {
    HoldLine(ParseInt(words.Value("-probeseconds").value_or("")).value_or(30));
    return;
  }
  if (!file.empty()) {
    SignInForReal(file);
    return;
  }
  const Settings& settings = Program::Current().settings;
  ClientLoginData& login = *ClientLoginData::Instance;
  login.playerName = settings.Text("botname", "Bot" + std::to_string(number_));
  login.accountId = BotAccountBase + number_;
  login.token = BotToken(number_);
  Network::Current().StartClient(connect());
}

Routine LoadTestMode::Bot::HoldLine(double seconds) {
  Network::Current().StartClient(connect());
  const double end = Clock::Current().RealTime() + seconds;
  while (Clock::Current().RealTime() < end) {
    co_await NextFrame{};
    Scene::Current().Load("");  // never the sea, where the server would give it a ship
  }
  Network::Current().Stop();
  Program::Current().Quit();
}

Routine LoadTestMode::Bot::SignInForReal(Path file) {
  const auto accounts = ReadFile(file);
  if (!accounts) Row("login_error,0", "the file cannot be read");
  const auto account = RealAccount::Find(accounts.value_or(""), number_);
  if (!account) {
    Row("login_error,0", "no line {} in the account file", number_);
    Program::Current().Quit();
    co_return;
  }
  std::string error;
  bool isIn = false;
  const CorvaneApiClient::AuthDone done = [&](bool ok, const std::string& message,
                                              const std::optional<AuthResponse>& reply) {
    error = message;
    isIn = ok && reply && reply->user;
    if (!isIn) return;
    const std::string& name = IsBlank(reply->user->username) ? account->name : reply->user->username;
    *ClientLoginData::Instance = {std::string(Utf16Prefix(name, 16)), reply->user->id, reply->token, {}};
  };
  co_await object().GetOrAdd<CorvaneApiClient>().Login(account->name, account->password, done);
  if (isIn) {
    Row("login_ok,0", "{}", account->name);
    connectCalledAt = Clock::Current().RealTime();
    Network::Current().StartClient(connect());
  } else {
    Row("login_failed,0", "{}", error);
    Program::Current().Quit();
  }
}

void LoadTestMode::Bot::Act(NetworkIdentity& me) {
  auto* ship = me.object().Get<ShipMovement>();
  if (!ship) return;
  FitCannons(me);
  if (TryStaffCommand(me) || Buy(me) || Attack(me)) return;
  const float angle = random_.Unit() * 2 * std::numbers::pi_v<float>;
  const float distance = 3 + 8 * random_.Unit();
  const Vec2 target = ship->basePos.Get() + Vec2{std::cos(angle), std::sin(angle)} * distance;
  ship->ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(target));
}

void LoadTestMode::Bot::FitCannons(NetworkIdentity& me) {
  auto* cannons = me.object().Get<PlayerCannonInventoryOnline>();
  if (!cannons || cannons->TotalEquipped() > 0) return;
  for (const auto& [id, count] : cannons->depotCannons) {
    if (count > 0) return cannons->ToServer<&EquipmentDepot::CmdEquip>(id, count);
  }
}

// Once, and one bot alone: a server gives it nothing, and its log tells of the try.
bool LoadTestMode::Bot::TryStaffCommand(NetworkIdentity& me) {
  constexpr double kAfter = 30;
  if (number_ != 1 || hasTriedStaffCommand_ || Clock::Current().RealTime() - start_ < kAfter) return false;
  hasTriedStaffCommand_ = true;
  auto* staff = me.object().Get<AdminSystem>();
  if (staff) staff->ToServer<&AdminSystem::CmdAdminGiveCurrency>(BotAccountBase + number_, "coin", 999'999);
  return staff != nullptr;
}

// Now and then, whatever there is. The server says no to what it cannot pay.
bool LoadTestMode::Bot::Buy(NetworkIdentity& me) {
  using Market = PlayerMarketBuyerOnline::Market;
  if (random_.Unit() >= 0.15f) return false;
  std::vector<std::pair<const MarketItemDefinition*, Market>> offers;
  for (const auto& [market, name] :
       {std::pair(&Content().market, Market::Normal), std::pair(&Content().vipMarket, Market::Vip)}) {
    for (const MarketItemDefinition& offer : *market) {
      if (offer.price > 0) offers.emplace_back(&offer, name);
    }
  }
  auto* buyer = me.object().Get<PlayerMarketBuyerOnline>();
  if (offers.empty() || !buyer) return false;
  const auto& [offer, market] =
      offers[static_cast<size_t>(random_.Whole(0, static_cast<int>(offers.size())))];
  const int32_t amount = 1 + random_.Whole(0, 3);
  buyer->ToServer<&PlayerMarketBuyerOnline::CmdBuyMarketItem>(offer->itemId, amount, market,
                                                              buyer->TermsOf(*offer, amount, market));
  return true;
}

// Half of the time it fires at the nearest pirate, and keeps beside it.
bool LoadTestMode::Bot::Attack(NetworkIdentity& me) {
  constexpr float kReach = 12;
  auto* guns = me.object().Get<PlayerCombatOnline>();
  if (!guns || guns->autoAttacking || random_.Unit() >= 0.5f) return false;
  const Vec2 place = me.object().position().Flat();
  NpcIdentityOnline* nearest = nullptr;
  float least = kReach;
  for (auto* npc : Scene::Current().All<NpcIdentityOnline>()) {
    const float distance = Distance(place, npc->object().position().Flat());
    if (distance >= least) continue;
    nearest = npc;
    least = distance;
  }
  if (!nearest) return false;
  const Vec2 beside = nearest->object().position().Flat() + Vec2(1.5f, 1);
  me.object().Get<ShipMovement>()->ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(beside));
  auto* aim = me.object().Get<PlayerTargeting>();
  if (aim && Program::Current().commandLine.Has("-botselect")) aim->SelectTarget(nearest);
  guns->ToServer<&PlayerCombatOnline::CmdStartAutoAttack>(NetworkRef::To(*nearest));
  return true;
}

// Before the routines go on: most look at their ship all the time.
void LoadTestMode::Bot::EndProbeWithoutShip() {
  if (!probe_.IsRunning() || !NeedsShip(ProbeOf(Program::Current().commandLine))) return;
  StopAllRoutines();
  Row("error", "the server is gone");
}

Routine LoadTestMode::Bot::Run(Probe probe) {
  try {
    co_await probe(*this);
  } catch (const std::exception& error) {
    Row("error", "{}", error.what());
  }
}

void LoadTestMode::Bot::AddEvent(std::string_view line) const {
  Sibling<BotLog>()->AddEvent(line);
}

void LoadTestMode::Bot::ClickUi(Object& element) {
  Send(element, &HandlesClick::OnPointerClick, PointerEvent{});
}

Routine LoadTestMode::Bot::Click(std::string path, double wait, size_t number) {
  if (Object* element = Seen::Find(path, number)) ClickUi(*element);
  co_await RealSeconds{wait};
}

Routine LoadTestMode::Bot::WaitUntil(std::function<bool()> condition, double most) {
  const double end = Clock::Current().RealTime() + most;
  while (!condition() && Clock::Current().RealTime() < end) co_await RealSeconds{0.25};
}

Routine LoadTestMode::Bot::Shot(std::string fileName) {
  co_await EndOfFrame{};
  if (const TexturePtr picture = Picture::Current().Capture())
    WriteFile(LogDir() / fileName, EncodePng(*picture));
  else
    LogWarning("[LoadTest] {} is not taken: this program has no picture", fileName);
}
