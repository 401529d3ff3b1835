// The game in one's own hands, without a screen: reads what the player does from the standard input, line by
// line, and keeps a picture where asked. Time stands still between the lines.
//   play <folder> [width height [switches of the game]] < way
//
// With "-mobiletest" all clicks are taps of a finger.
//
//   host                from the login screen to sea, on a host of one's own; with "-loadtest", "host 47000"
//                       lets others join at that port
//   join 2 Ali          to a server that runs with "-loadtest", as its second bot, by that name; "live" first
//   rich                the host's captain owns a lot from now on
//   speak de            from now on
//   live                from now on time passes as on every clock, between the lines too: for a server
//                       elsewhere
//   click Log In        what shows that text, or has that name in the scene, whatever the language:
//                       click Market; or a place in the picture: click 640 360
//   right 640 360       the other button, or a finger that stays
//   rest 640 360        a finger that stays until "lift", to look at a hint
//   point 640 360       only moves the mouse, also beside fingers
//   aim Bilge Rats      clicks the nearest ship of that name; sails to where the minimap shows one
//   sink Bilge Rats     aims, sails close and fires until it has gone
//   hurt Void Kraken 350000   the nearest of that name, as if by the own guns, to shorten a fight; "hurt 2 …"
//                       by those of bot 2, who is at sea here
//   gather 5            sails over the nearest glitter, five times
//   give cannon_36 60   to try out what a captain can do later; also "ship_skin_105" or "gold_deck_1"
//   level 3
//   place 4 1 94 70     on map 4/1, so far from its lower left corner
//   bring Skull         a ship of that kind, by its template's name, beside the own one
//   utc 2026-10-30 15:00   from now on, for events
//   conquer 1           the island, with its towers, for a guild of the captain's own
//   xp 10000            "bp 1000" are battle points
//   deed hit:Red Korsar 300   counts for trophies and contracts
//   sunk                what becomes of the own ship
//   take lv1_quest1     the quest; "done lv1_quest1" does what it asks for
//   drag 100 100 300 100   "carry …" keeps hold of it at the end, until "drop"
//   wheel -2            towards the player
//   key Tab             by its name in Input.h; "hold LeftShift" keeps it down until "release LeftShift"
//   type Ali            into the field that was clicked
//   wait 2.5
//   until Sunk          that text shows, or a minute has passed; "until Sunk 300" waits longer
//   keep harbour        harbour.png in the folder
//   texts               all that can be read, and where (ships by their names); "describe" is the whole scene
//   measure 65          which buttons are too low for a finger, on a screen that is so many millimetres high
//   suspects            who plays like a bot, as the host's staff reads it
//
// It tells which sounds are asked for. The captain stays in the folder, and goes on there the next time.
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iostream>
#include <map>
#include <sstream>
#include <thread>

#include "app/Window.h"
#include "base/Format.h"
#include "base/Numbers.h"
#include "common/Captain.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/NpcTemplate.h"
#include "common/content/QuestDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/InputBlocker.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "engine/Sounds.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/view/SimpleLoginUI.h"
#include "game/combat/Combatant.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/Delivery.h"
#include "game/economy/GlitterPickupOnline.h"
#include "game/islands/IslandManager.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/npc/NpcSpawner.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/server/GameServerAddress.h"
#include "game/server/OnlineScene.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/staff/bots/BotDetectionSystem.h"
#include "net/Network.h"
#include "net/UdpTransport.h"
#include "render/Camera.h"
#include "render/Picture.h"
#include "render/WorldText.h"
#include "support/RichCaptain.h"
#include "ui/UiControl.h"
#include "ui/UiLabel.h"

namespace {

class Player {
 public:
  Player(Program& program, Path folder) : program_(program), folder_(std::move(folder)) {
    Sounds::Current().asked.SubscribeForever(
        [](const SoundRequest& sound) { std::printf("  ♪ %s %.2f\n", sound.clip.c_str(), sound.volume); });
  }

  // What plays on a server elsewhere lives on meanwhile.
  void AwaitLine() {
    pollfd input = {.fd = STDIN_FILENO, .events = POLLIN};
    while (isLive_ && std::cin.rdbuf()->in_avail() < 1 && poll(&input, 1, 0) == 0) Wait(kStep);
  }
  // Says why where the line asks for what is not there.
  void Try(const std::string& line) {
    try {
      Do(line);
    } catch (const std::exception& error) {
      std::printf("  CANNOT: %s\n", error.what());
    }
  }

 private:
  void Do(const std::string& line) {
    std::istringstream words(line);
    std::string action, what;
    words >> action;
    std::getline(words >> std::ws, what);
    const std::map<std::string_view, std::function<void()>> deeds = {
        {"host", [&] { Host(ParseInt(what).value_or(0)); }},
        {"join", [&] { Join(what); }},
        {"rich",
         [] {
           Own<PlayerLevelOnline>();
           GrowRich();
         }},
        {"speak",
         [&] {
           LocalizationManager::Instance()->SetLanguage(LocalizationManager::FromSystemLanguage(what));
         }},
        {"live", [&] { isLive_ = true; }},
        {"click", [&] { Press(0, what); }},
        {"right", [&] { Press(1, what); }},
        {"rest",
         [&] {
           if (!PointAt(what)) return;
           input_.fingers = {{.id = 1, .at = at_, .wentDown = true}};
           Wait(kLongPress);
         }},
        {"lift",
         [&] {
           for (Finger& finger : input_.fingers) finger.wentUp = true;
         }},
        {"point",
         [&] {
           if (PointAt(what)) input_.mouse = at_;
         }},
        {"aim", [&] { Aim(what); }},
        {"sink", [&] { Sink(what); }},
        {"hurt", [&] { Hurt(what); }},
        {"give", [&] { Give(what); }},
        {"place", [&] { Place(what); }},
        {"bring", [&] { Bring(what); }},
        {"utc", [&] { Clock::Current().SetUtc(ParseTime(what, "yyyy-MM-dd HH:mm").value()); }},
        {"conquer", [&] { Conquer(ParseInt(what).value_or(1)); }},
        {"level", [&] { Rise(ParseInt(what).value_or(1)); }},
        {"xp", [&] { Own<PlayerLevelOnline>().ServerAddQuestXp(ParseInt(what).value_or(0)); }},
        {"bp", [&] { Own<PlayerRankingStatsOnline>().ServerAddBattlePoint(ParseInt(what).value_or(0)); }},
        {"deed", [&] { Count(what); }},
        {"sunk", [] { Own<PlayerStatsOnline>().ServerTakeDamage(INT32_MAX, nullptr); }},
        {"take", [&] { Own<PlayerQuestOnline>().ServerTryAcceptQuest(what); }},
        {"done", [&] { DoQuest(what); }},
        {"gather", [&] { Gather(ParseInt(what).value_or(1)); }},
        {"drag",
         [&] {
           Carry(what);
           Drop();
         }},
        {"carry", [&] { Carry(what); }},
        {"drop", [&] { Drop(); }},
        {"wheel", [&] { input_.wheel = ParseFloat(what).value_or(0); }},
        {"key",
         [&] {
           input_.PressKey(what);
           Wait(kMoment);
           input_.ReleaseKey(what);
         }},
        {"hold", [&] { input_.PressKey(what); }},
        {"release", [&] { input_.ReleaseKey(what); }},
        {"type", [&] { input_.Type(what); }},
        {"wait", [&] { Wait(ParseDouble(what).value_or(1)); }},
        {"until", [&] { WaitFor(what); }},
        {"keep", [&] { WriteFile(folder_ / (what + ".png"), EncodePng(*Picture::Current().Capture())); }},
        {"texts", [&] { TellTexts(); }},
        {"suspects", [] { TellSuspects(); }},
        {"measure", [&] { TellLowButtons(ParseFloat(what).value_or(65)); }},
        {"describe", [] { std::puts(Scene::Current().Describe().c_str()); }},
    };
    const auto deed = deeds.find(action);
    if (deed == deeds.end()) throw std::runtime_error("\"" + action + "\" is no word of this program");
    deed->second();
    Wait(kMoment);
  }

  static constexpr double kStep = 0.05, kMoment = 0.1, kLongPress = 0.7;
  static constexpr float kNear = 130;  // pixels

  void Wait(double seconds) {
    for (double time = 0; time < seconds; time += kStep) {
      if (isLive_) std::this_thread::sleep_for(std::chrono::duration<double>(kStep));
      program_.clock.Advance(kStep);
      program_.RunFrame();
      input_.EndFrame();
    }
  }

  void WaitFor(std::string text) {
    double most = 60;
    if (const size_t space = text.rfind(' '); space != text.npos) {
      if (const auto seconds = ParseDouble(text.substr(space + 1))) {
        most = *seconds;
        text.resize(space);
      }
    }
    const double start = program_.clock.GameTime();
    while (!Find(text) && program_.clock.GameTime() < start + most) Wait(0.25);
    std::printf("  after %.1f s %s\n", program_.clock.GameTime() - start,
                Find(text) ? "it shows" : "NOTHING");
  }

  // Pictures count from the upper left corner.
  Vec2 FromPicture(float x, float y) const { return {x, input_.screenSize.y - y}; }

  using Visit = std::function<void(const UiLabel& label, Vec2 centre)>;
  static void VisitTexts(const Visit& visit) {
    Interface::Current().VisitGraphics([&](const UiGraphic& graphic, const UiSurroundings& at) {
      const auto* label = dynamic_cast<const UiLabel*>(&graphic);
      if (!label || label->text.empty() || at.alpha < 0.05f || label->color.a < 0.05f) return;
      const Vec2 centre = at.toPixels.Around(label->DrawnArea()).Center();
      if (!at.clip || at.clip->Contains(centre)) visit(*label, centre);
    });
  }

  // The whole text rather than a part of one, and of equal ones the front most.
  static std::optional<Vec2> Find(std::string_view text) {
    std::optional<Vec2> whole, part;
    VisitTexts([&](const UiLabel& label, Vec2 centre) {
      if (label.text == text) whole = centre;
      if (label.text.find(text) != std::string::npos) part = centre;
    });
    return whole ? whole : part;
  }

  // The front most element.
  static std::optional<Vec2> FindNamed(std::string_view name) {
    std::optional<Vec2> found;
    Interface::Current().VisitGraphics([&](const UiGraphic& graphic, const UiSurroundings& at) {
      if (graphic.object().name() != name) return;
      const Vec2 centre = graphic.object().Get<UiRect>()->ScreenArea().Center();
      if (!at.clip || at.clip->Contains(centre)) found = centre;
    });
    return found;
  }

  bool PointAt(const std::string& what) {
    std::istringstream words(what);
    float x = 0, y = 0;
    if (words >> x >> y)
      at_ = FromPicture(x, y);
    else if (const auto place = Find(what))
      at_ = *place;
    else if (const auto named = FindNamed(what))
      at_ = *named;
    else {
      std::printf("  NOTHING shows \"%s\"\n", what.c_str());
      return false;
    }
    Hover();
    return true;
  }
  // Fingers leave the mouse where it is.
  void Hover() {
    if (!byTouch_) input_.mouse = at_;
    Wait(kMoment);
  }

  // An idle captain is logged out, as everywhere.
  template <class Part>
  static Part& Own() {
    if (auto* part = OfOwnShip<Part>()) return *part;
    throw std::runtime_error("no own ship is at sea");
  }

  static Vec2 PlaceOf(const WorldText& name) {
    const Object* ship = &name.object();
    while (ship->parent()) ship = ship->parent();
    return Camera::Main()->ToScreen(ship->position().Flat());
  }
  Vec2 Centre() const { return input_.screenSize / 2; }

  // By the name it carries, the nearest to the picture's centre.
  WorldText* FindShip(std::string_view name) const {
    WorldText* nearest = nullptr;
    for (WorldText* text : Scene::Current().All<WorldText>()) {
      const bool isNearer =
          !nearest || Distance(PlaceOf(*text), Centre()) < Distance(PlaceOf(*nearest), Centre());
      if (text->text == name && isNearer) nearest = text;
    }
    return nearest;
  }
  bool IsInPicture(const WorldText& ship) const {
    return Distance(PlaceOf(ship), Centre()) < input_.screenSize.y / 3;
  }

  WorldText* AwaitShip(const std::string& name) {
    for (int second = 0; second < 120; ++second) {
      WorldText* ship = FindShip(name);
      if (ship && IsInPicture(*ship)) return ship;
      if (ship) SailTo(Camera::Main()->ToGround(PlaceOf(*ship)));
      Wait(1);
    }
    std::printf("  NO SHIP \"%s\" comes\n", name.c_str());
    return nullptr;
  }
  static void SailTo(Vec2 place) { Own<ShipMovement>().ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(place)); }

  // Not at what lies behind a window.
  void ClickAt(Vec2 pixel) {
    at_ = pixel;
    Hover();
    if (Interface::Current().HitsAt(pixel).empty()) Click(0);
  }

  static void Give(const std::string& what) {
    std::istringstream words(what);
    std::string id;
    int64_t amount = 1;
    words >> id >> amount;
    auto goods = Goods::ByForm(id);
    if (!goods) goods = Goods::Named(id, amount);
    if (!goods || Delivery::Give(Own<PlayerLevelOnline>().object(), {*goods}) != DeliveryResult::Given)
      std::printf("  CANNOT give \"%s\"\n", id.c_str());
  }

  static void Count(const std::string& what) {
    const size_t space = what.rfind(' ');
    const auto times = space == what.npos ? std::nullopt : ParseInt(what.substr(space + 1));
    PlayerTrophyOnline::ServerAdd(Own<PlayerLevelOnline>().object(), times ? what.substr(0, space) : what,
                                  times.value_or(1));
  }

  // A moving ship may take more than one click.
  void Aim(const std::string& name) {
    for (int tries = 0; tries < 5; ++tries) {
      const WorldText* ship = AwaitShip(name);
      if (!ship) return;
      ClickAt(PlaceOf(*ship));
      const auto* target = Own<PlayerTargeting>().CurrentTarget();
      if (target && target->FighterName() == name) return;
    }
    std::printf("  CANNOT aim at it\n");
  }

  void Sink(const std::string& name) {
    const double start = program_.clock.GameTime();
    for (Ref<WorldText> ship = AwaitShip(name); ship; Wait(1)) {
      const Vec2 place = PlaceOf(*ship), away = Centre() - place;
      ClickAt(place);
      if (away.Length() > kNear) ClickAt(place + away * (kNear / 2 / away.Length()));
      Attack();
      if (program_.clock.GameTime() > start + 180) return void(std::puts("  IT DOES NOT SINK"));
    }
    std::printf("  gone after %.0f s\n", program_.clock.GameTime() - start);
  }

  static void Hurt(std::string what) {
    NetworkIdentity* attacker = &Own<ShipMovement>().identity();
    if (const auto bot = ParseInt(what.substr(0, what.find(' ')))) {
      attacker = Captain::AtSea(LoadTestMode::BotAccountBase + *bot).ship;
      if (!attacker) throw std::runtime_error("that bot is not at sea");
      what.erase(0, what.find(' ') + 1);
    }
    const size_t space = what.rfind(' ');
    const std::string name = what.substr(0, space);
    const auto away = [](const Combatant* ship) {
      return Distance(ship->object().position().Flat(), Own<ShipMovement>().object().position().Flat());
    };
    auto ships = Scene::Current().All<Combatant>();
    const auto& here = Own<MapLocationOnline>();
    std::erase_if(ships, [&](const Combatant* ship) {
      return ship->FighterName() != name || ship->currentHp < 1 ||
             !here.IsSameMap(ship->object().Get<MapLocationOnline>());
    });
    if (ships.empty()) throw std::runtime_error("there is no such ship");
    (*std::ranges::min_element(ships, {}, away))
        ->ServerTakeDamage(ParseInt(what.substr(space + 1)).value_or(0), attacker);
  }

  void Attack() {
    if (byTouch_) return Press(0, "AttackButton");
    input_.PressKey("F");
    Wait(kMoment);
    input_.ReleaseKey("F");
  }

  void Host(int port) {
    Scene::Current().First<SimpleLoginUI>()->StartHostLocalTest();
    if (port == 0) return;
    Network::Current().Stop();
    Network::Current().StartHost(
        ListenOnUdp({.port = port, .ports = 1, .key = KeyPair::LoadOrMake(folder_ / "server.key")}));
  }

  static void Join(const std::string& what) {
    std::istringstream words(what);
    int bot = 1;
    std::string name;
    words >> bot >> name;
    *ClientLoginData::Instance = {.playerName = name,
                                  .accountId = LoadTestMode::BotAccountBase + bot,
                                  .token = LoadTestMode::BotToken(bot),
                                  .farewell = {}};
    Network::Current().StartClient(ConnectByUdp(GameServerAddress()));
  }

  static void Place(const std::string& what) {
    std::istringstream words(what);
    int32_t number = 1, layer = 1;
    Vec2 place;
    words >> number >> layer >> place.x >> place.y;
    Own<ShipMovement>().ServerPlaceOnMap(number, layer,
                                         MapGridLayout::Instance()->GetMapBounds(number, layer).min + place);
  }

  static void Bring(const std::string& kind) {
    const auto& here = Own<MapLocationOnline>();
    const NpcTemplate* npc = ContentOf<Catalogue<NpcTemplate>>().Find(kind);
    if (!npc) throw std::runtime_error("there is no such ship");
    NpcSpawner::Instance()->ServerAdminSpawnBoss(*npc, here.object().position().Flat(), here.mapNumber,
                                                 here.mapLayer);
  }

  static void Conquer(int32_t island) {
    const auto founder = PlayerGuildOnline::ServerMemberNow(Network::Current().localPlayer()->object());
    auto& guilds = *GuildManagerOnline::Instance();
    std::ignore = guilds.ServerCreateGuild(founder, "Kara Bayrak", "KB");
    IslandManager::Instance()->ServerGiveIsland(island,
                                                guilds.ServerGetPlayerGuild(founder.accountId)->guildId);
  }

  static void Rise(int32_t level) {
    auto& own = Own<PlayerLevelOnline>();
    own.currentLevel = level;
    own.TargetOnLevelUp(level);
  }

  static void DoQuest(const std::string& questId) {
    auto& quests = Own<PlayerQuestOnline>();
    const QuestDefinition* quest = QuestDatabase::GetQuest(questId);
    if (!quest) return void(std::printf("  NO QUEST \"%s\"\n", questId.c_str()));
    for (const QuestGoal& goal : quest->goals) {
      if (goal.goalType == QuestGoalType::ProgressEvent)
        quests.ServerNotifyProgress(goal.targetName, goal.requiredCount);
      for (int count = 0; count < goal.requiredCount; ++count) {
        if (goal.goalType == QuestGoalType::CollectGlitter) quests.ServerNotifyGlitter();
        if (goal.goalType == QuestGoalType::KillNPC || goal.goalType == QuestGoalType::KillMonster)
          quests.ServerNotifyKill(goal.targetName, goal.goalType);
      }
    }
  }

  void Gather(int count) {
    const double start = program_.clock.GameTime();
    const auto away = [](const GlitterPickupOnline* glitter) {
      return glitter->isTaken ? INFINITY
                              : Distance(glitter->object().position().Flat(),
                                         Own<ShipMovement>().object().position().Flat());
    };
    for (; count > 0; --count) {
      const auto all = Scene::Current().All<GlitterPickupOnline>();
      const auto nearest = std::ranges::min_element(all, {}, away);
      if (nearest == all.end()) break;
      const Ref<GlitterPickupOnline> glitter = *nearest;
      for (int second = 0; second < 60 && glitter && !glitter->isTaken; ++second) {
        if (second % 20 == 0) SailTo(glitter->object().position().Flat());
        Wait(1);
      }
    }
    std::printf("  after %.0f s\n", program_.clock.GameTime() - start);
  }

  void Press(int button, const std::string& what) {
    if (PointAt(what)) Click(button);
  }

  void Click(int button) {
    if (byTouch_) {
      input_.fingers = {{.id = 1, .at = at_, .wentDown = true}};
      Wait(button == 0 ? kMoment : kLongPress);
      input_.fingers.front().wentUp = true;
      return Wait(kMoment);
    }
    input_.PressButton(button);
    Wait(kMoment);
    input_.ReleaseButton(button);
  }

  void Carry(const std::string& what) {
    std::istringstream words(what);
    Vec2 from, to;
    words >> from.x >> from.y >> to.x >> to.y;
    at_ = FromPicture(from.x, from.y);
    Hover();
    if (byTouch_)
      input_.fingers = {{.id = 1, .at = at_, .wentDown = true}};
    else
      input_.PressButton(0);
    for (const float way : {0.0f, 0.1f, 0.5f, 1.0f}) {
      const Vec2 here = from + (to - from) * way;
      at_ = FromPicture(here.x, here.y);
      for (Finger& finger : input_.fingers) finger.at = at_;
      Hover();
    }
  }
  void Drop() {
    for (Finger& finger : input_.fingers) finger.wentUp = true;
    if (!byTouch_) input_.ReleaseButton(0);
    Wait(kMoment);
  }

  void TellText(Vec2 place, const std::string& text) const {
    std::printf("  %4.0f %4.0f  %s\n", place.x, input_.screenSize.y - place.y, text.c_str());
  }
  void TellTexts() const {
    VisitTexts([&](const UiLabel& label, Vec2 centre) { TellText(centre, label.text); });
    for (const WorldText* name : Scene::Current().All<WorldText>()) {
      const Vec2 place = PlaceOf(*name);
      if (Rect{{}, input_.screenSize}.Contains(place)) TellText(place, name->text);
    }
  }

  // As high as they take a finger, through their middle; what lies below something else does not count.
  void TellLowButtons(float screenHeight) const {
    constexpr float kLeast = 3;
    const float pixel = screenHeight / input_.screenSize.y;
    int all = 0, low = 0;
    for (const UiButton* button : Scene::Current().All<UiButton>()) {
      const Vec2 centre = button->Sibling<UiRect>()->ScreenArea().Center();
      const auto isHit = [&](float up) {
        const auto hits = Interface::Current().HitsAt(centre + Vec2{0, up});
        return !hits.empty() &&
               (hits.front() == &button->object() || hits.front()->IsBelow(button->object()));
      };
      if (!button->isInteractable || !isHit(0)) continue;
      float above = 0, below = 0;
      while (isHit(above + 1)) ++above;
      while (isHit(-below - 1)) ++below;
      ++all;
      const float height = (above + 1 + below) * pixel;
      if (height >= kLeast) continue;
      ++low;
      TellText(centre, Format("{0}: {1} mm", button->object().name(), Decimal(height, "0.0")));
    }
    std::printf("  %d of %d buttons are lower than %.0f mm\n", low, all, kLeast);
  }

  static void TellSuspects() {
    for (const auto& captain : BotDetectionSystem::Suspects()) {
      std::printf("  %s %.1f after %.0f min, %d moves, %d attacks", captain.name.c_str(), captain.score,
                  captain.sessionMin, captain.moves, captain.attacks);
      for (const std::string& reason : captain.reasons) std::printf(", %s", reason.c_str());
      std::puts("");
    }
  }

  Program& program_;
  Input& input_ = Input::Current();
  const Path folder_;
  Vec2 at_;
  const bool byTouch_ = program_.commandLine.Has("-mobiletest");
  bool isLive_ = false;
};

}  // namespace

int main(int count, char** words) {
  if (count < 2) {
    std::puts("play <folder> [width height [switches]] < way");
    return 2;
  }
  std::ios::sync_with_stdio(false);  // so that one can see whether a line waits
  const Path folder = words[1], source = CORVANE_SOURCE_DIR;
  const int width = count > 3 ? ParseInt(words[2]).value_or(1280) : 1280,
            height = count > 3 ? ParseInt(words[3]).value_or(720) : 720;
  std::filesystem::create_directories(folder);
  Program program({.commandLine = {words + std::min(count, 4), words + count},
                   .dataFolder = folder / "data",
                   .resourceFolders = {source / "content", source / "build/art"}});
  const Program::Use use(program);
  program.clock.TurnByHand(SystemUtcNow());
  Window window(program, {.width = width, .height = height, .isHidden = true, .paintsOnlyPhotos = true});
  PrepareOnlineGame(program);
  program.scene.Load("Login");
  Player player(program, folder);
  player.Try("wait 1");
  for (std::string line; !program.IsQuitting();) {
    player.AwaitLine();
    if (!std::getline(std::cin, line)) break;
    if (line.empty() || line.starts_with('#')) continue;
    std::printf("%7.1f  %s\n", program.clock.GameTime(), line.c_str());
    player.Try(line);
    std::fflush(stdout);
  }
  if (program.IsQuitting()) std::puts("  THE GAME HAS ENDED");
}
