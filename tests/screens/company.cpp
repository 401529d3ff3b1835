// Five captains find company on a real server, over the real network, each in a whole game of his own and in
// a language of his own:
//   company <new folder> [port [width height]]
//
// They become friends, sail as a group, share the battle points of a kill, hunt the wanted one for his
// bounty, duel for a stake, one brings a newcomer into the game, two found guilds, and all talk, until a
// moderator mutes one, kicks one and bans one. All of it by the windows; what each of them sees is kept as
// pictures, and what he was told is printed. Most are called like things of the game: everybody must read
// their names as they are.
#include <cstdio>

#include "RealServer.h"
#include "app/Window.h"
#include "base/Numbers.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/operators/StaffList.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/KitWindow.h"
#include "common/windows/LogbookPanelUI.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/npc/Enemy.h"
#include "game/social/PlayerInviteOnline.h"
#include "render/Picture.h"
#include "support/OnScreen.h"
#include "ui/UiLabel.h"
#include "ui/UiTextField.h"

namespace {

constexpr Vec2 kMeeting = {66, 198};  // of map 3/1, where captains fight
// Both tables are read at number() - 1, and Evening numbers its crew from 1 to 5, so crew_[i] is
// called kNames[i]: crew_[3] has number 4 and is Kaptan. A further captain needs an entry in each
// table.
constexpr const char* kNames[] = {"Barut", "Hunter", "Eylül", "Kaptan", "Ali Reis"};
constexpr GameLanguage kLanguages[] = {GameLanguage::Turkish, GameLanguage::English, GameLanguage::German,
                                       GameLanguage::French, GameLanguage::Spanish};

// One captain with his own client. Whatever asks for Scene::Current(), Network::Current() or
// OfOwnShip does so inside Here, because all captains are driven from the same loop and "current"
// has to mean this one.
class Sailor : public RealCaptain {
 public:
  using RealCaptain::RealCaptain;

  const char* name() const { return kNames[number() - 1]; }
  void Arrive() { Come(name(), kLanguages[number() - 1]); }
  bool IsAtSea() {
    // No wallet means that his ship has not arrived yet. The methods below use OfOwnShip without
    // asking, so Pass waits for this on all captains before it calls them.
    return Here([] { return OfOwnShip<PlayerWalletOnline>() && Network::Current().IsConnected(); });
  }
  int64_t Gold() {
    return Here([] { return OfOwnShip<PlayerWalletOnline>()->gold.Get(); });
  }
  bool IsSunk() {
    return Here([] { return OfOwnShip<PlayerStatsOnline>()->isDead.Get(); });
  }
  // Some wait for minutes until it is their turn.
  void StayAwake() {
    Here([] { OfOwnShip<PlayerAfkLogoutWatcher>()->SetEnabled(false); });
  }
  void Respawn() {
    // This only sends the request. The answer needs frames to come in, which is why SinkTogether
    // and CollectBounty wait for three seconds afterwards.
    Here([] { OfOwnShip<PlayerStatsOnline>()->ToServer<&PlayerStatsOnline::CmdRequestRespawn>(); });
  }

  // ---- By the windows
  void CloseAll() {
    Here([] {
      for (KitWindow* window : Scene::Current().All<KitWindow>()) window->Close();
    });
  }
  void Open(const char* entry) {
    Here([entry] {
      // A missing entry ends the whole evening: the exception goes up to main, which prints it and
      // returns 1.
      if (!TopBarDrawers::Press(entry)) throw std::runtime_error(std::string("no menu has ") + entry);
    });
  }
  // The window's own, by its name.
  void Press(const char* window, const char* button) {
    Here([=] { Find(window, button).Get<UiButton>()->Press(); });
  }
  void Write(const char* window, const char* field, const std::string& text) {
    Here([&] { Find(window, field).Get<UiTextField>()->Set(text); });
  }

  // Its lines stay for five seconds, too short for a picture.
  bool ReadsOnWarBoard(const std::string& victim) {
    // The board has to be open already. SinkTogether opens it for crew_[4], the one whom Sink
    // asks, and that captain keeps it until after the second kill. The name may stand anywhere in
    // a line.
    return Here([&] {
      const auto lines = Scene::Current().FindByName("WarBoard")->GetAllBelow<UiLabel>();
      return std::ranges::any_of(
          lines, [&](const auto& line) { return line->text.find(victim) != std::string::npos; });
    });
  }

  // Needs an open chat panel, otherwise Find throws. Talk opens it for everybody, and KeepOrder
  // relies on it still being there.
  void Say(const std::string& text) {
    Write("ChatPanel", "Input", text);
    Press("ChatPanel", "SendButton");
  }

  // All notices that the captain was shown.
  void ReadLogbook() {
    std::printf("%s read:\n", name());
    Here([] {
      // The newest comes first, so the evening is read from the bottom up.
      for (const auto& entry : Scene::Current().First<LogbookPanelUI>()->GetEntriesNewestFirst())
        std::printf("    %s\n", entry.message.c_str());
    });
  }

  // One step of a hunt, to be repeated: Sink calls it in each round of Until. It takes the target
  // anew, then either sails closer or opens fire, and does nothing while the victim's ship is not
  // in this captain's scene.
  void Fight(int32_t account) {
    Here([account] {
      auto& targeting = *OfOwnShip<PlayerTargeting>();
      for (const auto* captain : Scene::Current().All<PlayerShipProfileOnline>()) {
        if (captain->accountId != account) continue;
        targeting.SelectTarget(captain->Sibling<PlayerStatsOnline>());
        // He steers for a point 4 beside the victim, not for the victim himself: a ship at (66,
        // 198) is approached at (70, 198). As the course is sent again in each round, he follows a
        // victim who moves.
        const Vec2 there = captain->object().position().Flat();
        if (!targeting.IsTargetInReach())
          OfOwnShip<ShipMovement>()->ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(there + Vec2(4, 0)));
        else if (!targeting.IsAttacking())
          targeting.Attack();
      }
    });
  }

  Vec2 Place() {
    return Here([] { return OfOwnShip<ShipMovement>()->object().position().Flat(); });
  }
  // Sails to the captain and presses the button that is offered there; true once it was pressed.
  bool Repairs(Sailor& ally) {
    // The ally's place is asked on the ally's own client. That happens while the lambda is being
    // made, before this captain's Here begins, so the two calls do not run inside each other.
    return Here([account = ally.account(), there = ally.Place()] {
      OfOwnShip<ShipMovement>()->ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(there + Vec2(2, 0)));
      for (const auto* captain : Scene::Current().All<PlayerShipProfileOnline>()) {
        if (captain->accountId == account)
          OfOwnShip<PlayerTargeting>()->SelectTarget(captain->Sibling<PlayerStatsOnline>());
      }
      // The button may not be there yet, for instance while he is still sailing. Then this returns
      // false and Until in FoundGuilds tries again; true means pressed, not that the repair is
      // finished.
      const Object* button = Scene::Current().FindByName("AllyRepair");
      if (button) button->Get<UiButton>()->Press();
      return button != nullptr;
    });
  }

  // Opening one takes seconds: what shows for a moment only needs a window that is open already.
  void OpenWindow(int width, int height) {
    Here([&] {
      window_ = std::make_unique<Window>(
          *client(),
          Window::Setup{.width = width, .height = height, .isHidden = true, .paintsOnlyPhotos = true});
      // Thirty rounds with 20 ms of sleep take at least 0.6 s. Only this client runs its frames
      // meanwhile, the other captains stand still.
      for (int i = 0; i < 30; ++i) {  // pictures and models are read in the background
        client()->RunFrame();
        std::this_thread::sleep_for(20ms);
      }
    });
  }
  void Keep(const Path& file, int width, int height) {
    // A window opened beforehand is used as it is, so the size counts only when there is none. The
    // window is closed after the picture, and the next Keep opens a new one.
    if (!window_) OpenWindow(width, height);
    Here([&] {
      WriteFile(file, EncodePng(*Picture::Current().Capture()));
      window_.reset();
    });
  }

 private:
  // Names such as "Accept" or "Name" occur in several windows, so a control counts only if it or
  // something above it bears the window's name. A namesake in another window is passed over, and
  // the first match wins.
  static Object& Find(const char* window, const char* name) {
    for (const UiControl* control : Scene::Current().All<UiControl>()) {
      if (control->object().name() != name) continue;
      for (const Object* above = &control->object(); above; above = above->parent()) {
        if (above->name() == window) return control->object();
      }
    }
    throw std::runtime_error(std::string(window) + " has no " + name);
  }

  // Empty except between OpenWindow and the end of the next Keep.
  std::unique_ptr<Window> window_;
};

// The constructor writes the saves, Pass starts the server and plays the chapters. They build on
// one another: the group must exist before the shared kill, and the guild leader who needs
// repairing is the one sunk for his bounty. Moving a chapter means checking what the later ones
// expect.
class Evening {
 public:
  Evening(Path folder, int port, int width, int height)
      : folder_(std::move(folder)), port_(port), width_(width), height_(height) {
    // The crew does not grow after this loop, so the references to sailors that the chapters hold
    // stay valid.
    for (int number = 1; number <= 5; ++number)
      crew_.emplace_back(number, folder_ / ("captain" + std::to_string(number)), port);
    // This program is there only to write saves into the folder that the server is given later. It
    // is gone at the end of the constructor, before Pass starts the server process.
    Program program({.dataFolder = Data(), .showsInterface = false});
    for (const Sailor& sailor : crew_) {
      if (&sailor == &crew_.back()) break;  // the newcomer
      const std::map<std::string, int32_t> cannons = {{"cannon_60", 60}};
      PlayerSaveUtility::SaveIntDictionary(sailor.account(), "CannonEquipped", cannons);
      PlayerSaveUtility::SaveInt(sailor.account(), "HasSave", 1);
      PlayerSaveUtility::SaveInt(sailor.account(), "Level", 6);
      PlayerSaveUtility::SaveInt(sailor.account(), "MapNumber", 3);
      PlayerSaveUtility::SaveInt(sailor.account(), "MapLayer", 1);
      // They lie in a row, 4 apart: the first at x = 70, the fourth at x = 82.
      PlayerSaveUtility::SaveFloat(sailor.account(), "PosX",
                                   kMeeting.x + 4 * static_cast<float>(sailor.number()));
      PlayerSaveUtility::SaveFloat(sailor.account(), "PosY", kMeeting.y);
    }
    // He starts with a streak of 2 and sinks crew_[3] in SinkTogether before he is hunted himself
    // in CollectBounty.
    PlayerSaveUtility::SaveInt(crew_[0].account(), "BountyStreak", 2);
    // KeepOrder has this captain give the commands to mute, kick and ban.
    PlayerSaveUtility::SaveInt(crew_[0].account(), "StaffRole", static_cast<int32_t>(StaffRole::Moderator));
    // The server is another process and reads the saves from the disk, so they must be written out
    // before it starts.
    PlayerSaveUtility::FlushAllAndWait(10s);
  }

  void Pass() {
    server_ = ServerProcess(Data(), port_);
    // Gives the server time to come up before the first captain calls.
    std::this_thread::sleep_for(5s);
    for (Sailor& sailor : crew_) sailor.Arrive();
    Until("all are at sea", 90s, [&] { return std::ranges::all_of(crew_, &Sailor::IsAtSea); });
    // Windows that open during these seconds after the arrival are closed below as well, and do
    // not cover the first pictures.
    Wait(8s);
    for (Sailor& sailor : crew_) {
      sailor.StayAwake();
      sailor.CloseAll();
    }
    MakeFriends();
    SpyOnOneAnother();
    FormGroup();
    SinkTogether();
    CollectBounty();
    Duel();
    Invite();
    FoundGuilds();
    Talk();
    // Printed before KeepOrder, so what that chapter brings about shows in its pictures alone.
    for (Sailor& sailor : crew_) sailor.ReadLogbook();
    KeepOrder();
  }

 private:
  Path Data() const { return folder_ / "server"; }

  // The condition is asked first and once in each round, so it may also act, as Fight and Repairs
  // do. Between two rounds all captains run a frame, since what one waits for often depends on
  // another. Running out of time throws and ends the evening.
  template <class Condition>
  void Until(const char* what, std::chrono::seconds most, Condition condition) {
    const auto start = std::chrono::steady_clock::now();
    while (!condition()) {
      if (std::chrono::steady_clock::now() > start + most)
        throw std::runtime_error(std::string("never: ") + what);
      for (Sailor& sailor : crew_) sailor.RunFrame();
      std::this_thread::sleep_for(20ms);
    }
    const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
    std::printf("%6.1f s  %s\n", took.count(), what);
    // Shows the progress at once even when the output goes to a file or a pipe.
    std::fflush(stdout);
  }
  // A plain sleep would stop the captains as well: their clients go on only through RunFrame.
  void Wait(std::chrono::milliseconds time) {
    const auto end = std::chrono::steady_clock::now() + time;
    while (std::chrono::steady_clock::now() < end) {
      for (Sailor& sailor : crew_) sailor.RunFrame();
      std::this_thread::sleep_for(20ms);
    }
  }
  // The entries of who are places in crew_, counted from 0, not the captains' numbers. The
  // pictures are taken one after another in the given order, so whoever shows something brief
  // belongs first.
  void Keep(const std::string& name, const std::vector<size_t>& who) {
    for (const size_t i : who) {
      const Path file = folder_ / fmt::format("{}-{}.png", name, crew_[i].name());
      crew_[i].Keep(file, width_, height_);
      std::puts(file.c_str());
    }
  }
  // The killer keeps hunting for as long as the victim is afloat, and the victim's own client says
  // when he is sunk. A duel is not looked for on the war board.
  void Sink(Sailor& killer, Sailor& victim, const char* what, bool isDuel = false) {
    const auto hasSunk = [&] {
      killer.Fight(victim.account());
      return victim.IsSunk();
    };
    Until(what, 240s, hasSunk);
    if (!isDuel)
      Until("  and stands on the war board", 5s, [&] { return crew_[4].ReadsOnWarBoard(victim.name()); });
    Wait(200ms);
  }

  void MakeFriends() {
    crew_[0].Open("FriendsButton");
    // Four kinds of entry: a name in small letters, one with a letter beyond ASCII, a number after
    // #, and a name that none of the crew bears.
    for (const char* name : {"hunter", "Eylül", "#990000004", "nobody"}) {
      crew_[0].Write("FriendPanelUI", "Name", name);
      crew_[0].Press("FriendPanelUI", "Add");
      Wait(800ms);
    }
    Keep("1-friends", {0, 1});
  }

  void SpyOnOneAnother() {
    for (const size_t i : {0, 1, 2}) {
      crew_[i].CloseAll();
      crew_[i].Here([] { OnScreen<UiButton>("SpyButton").Press(); });
      Wait(300ms);
      // They spy in a ring: the first on the second, the second on the third, and the third on the
      // first, as (2 + 1) % 3 is 0.
      crew_[i].Write("SpyPanelUI", "Search", crew_[(i + 1) % 3].name());
      crew_[i].Press("SpyPanelUI", "SendSpy");
    }
    Wait(1s);
    Keep("1-spied", {0, 1, 2});
    for (Sailor& sailor : crew_) sailor.CloseAll();
  }

  void FormGroup() {
    crew_[0].CloseAll();
    crew_[0].Open("GroupButton");
    for (const char* name : {"Hunter", "Eylül"}) {
      crew_[0].Write("GroupPanelUI", "Name", name);
      crew_[0].Press("GroupPanelUI", "Invite");
      Wait(1800ms);
    }
    Keep("2-invited", {1, 2});
    for (const size_t i : {1, 2}) {
      // The invitation must be on his screen by now, otherwise Find throws.
      crew_[i].Press("GroupInvite", "Accept");
      Wait(700ms);
      crew_[i].Open("GroupButton");
    }
    Wait(1s);
    Keep("3-group", {0, 1, 2});
    for (Sailor& sailor : crew_) sailor.CloseAll();
  }

  // Needs the group from FormGroup. The victim and crew_[4] are outside it, and the latter looks
  // on with his war board open.
  void SinkTogether() {
    for (const size_t i : {1, 4}) crew_[i].Open("WarBoardButton");
    Sink(crew_[0], crew_[3], "the fourth sinks");
    Keep("4-sunk", {0, 1, 2, 3, 4});
    Wait(3s);
    crew_[3].Respawn();
    Wait(3s);
  }

  void CollectBounty() {
    crew_[2].Open("GroupButton");
    // He leaves the group first, so that the hunter and the wanted one are no longer in the same
    // one.
    crew_[2].Press("GroupPanelUI", "Leave");
    Wait(1s);
    crew_[2].CloseAll();
    const int64_t before = crew_[2].Gold();
    // Opened before the fight and used by Keep right after it, where he comes first: the line on
    // his war board would be gone before a new window was ready.
    crew_[4].OpenWindow(width_, height_);
    Sink(crew_[2], crew_[0], "the wanted one sinks");
    Keep("5-bounty", {4, 0, 1, 2});
    std::printf("          the bounty is %lld gold\n", static_cast<long long>(crew_[2].Gold() - before));
    Wait(3s);
    crew_[0].Respawn();
    Wait(3s);
  }

  void Duel() {
    Sailor &hunter = crew_[1], &eylul = crew_[2];
    // The sum of both purses is compared. A stake that only changes hands leaves it as it was:
    // 5000 less here and 5000 more there print 0, so another number is gold from outside or gold
    // lost.
    const int64_t before = hunter.Gold() + eylul.Gold();
    hunter.Open("DuelButton");
    hunter.Press("DuelPanelUI", "Lossy");
    hunter.Write("DuelPanelUI", "Name", "eylül");
    hunter.Write("DuelPanelUI", "Stake", "5000");
    hunter.Press("DuelPanelUI", "Challenge");
    Wait(1s);
    Keep("6-challenged", {1, 2});
    eylul.Press("DuelInvite", "Accept");
    Wait(200ms);
    // A second question follows the first, and it must be on the screen after these 200 ms.
    eylul.Press("StakeQuestion", "Accept");
    Wait(1s);
    hunter.CloseAll();
    Wait(1s);
    Keep("7-duel", {1, 2});
    Sink(hunter, eylul, "the duel is won", true);
    Keep("8-won", {1, 2});
    std::printf("          both have %lld gold more\n",
                static_cast<long long>(hunter.Gold() + eylul.Gold() - before));
  }

  void Invite() {
    // The code is read on the first captain's client and typed in by the fifth, the one for whom
    // the constructor wrote no save.
    const std::string code = crew_[0].Here([] { return OfOwnShip<PlayerInviteOnline>()->myCode.Get(); });
    for (const size_t i : {0, 4}) {
      crew_[i].CloseAll();
      crew_[i].Open("InviteButton");
    }
    crew_[4].Write("InvitePanelUI", "FriendsCode", code);
    crew_[4].Press("InvitePanelUI", "Confirm");
    Wait(1500ms);
    Keep("9-invited", {0, 4});
  }

  void FoundGuilds() {
    Sailor &barut = crew_[0], &hunter = crew_[1], &eylul = crew_[2];
    for (Sailor& sailor : crew_) sailor.CloseAll();
    eylul.Respawn();
    eylul.Respawn();
    // Leaves the founder's guild window open, which the steps after it use.
    const auto found = [this](Sailor& founder, const char* name, const char* tag) {
      founder.Open("GuildButton");
      founder.Write("GuildPanelUI", "CreateNameInput", name);
      founder.Write("GuildPanelUI", "CreateTagInput", tag);
      founder.Press("GuildPanelUI", "CreateButton");
      Wait(1500ms);
    };
    found(barut, "Kara Bayrak", "KB");
    hunter.Open("GuildButton");
    Wait(1s);
    // Find takes the first ApplyButton in the window. Kara Bayrak is the only guild founded so
    // far, so the second one is founded further down.
    hunter.Press("GuildPanelUI", "ApplyButton");
    barut.Press("GuildPanelUI", "Tab_Members");
    Wait(2s);
    Keep("10-applied", {0, 1});
    barut.Press("GuildPanelUI", "Accept");
    Wait(2s);
    barut.Press("GuildPanelUI", "RankButton");
    Wait(2s);
    hunter.Press("GuildPanelUI", "Tab_Members");
    Wait(1s);
    Keep("11-officer", {0, 1});
    for (Sailor& sailor : crew_) sailor.CloseAll();
    // Each round steers for the leader and looks for the button again, until it was there to be
    // pressed.
    Until("the sunk leader is repaired", 120s, [&] { return hunter.Repairs(barut); });
    Wait(500ms);
    Keep("11-repaired", {0, 1});
    hunter.Open("GuildButton");

    found(eylul, "Sturmvögel", "STV");
    // The officer's guild window must be open: found leaves it so for eylul, and hunter opens his
    // again above. The tags are typed in small letters, "kb" for KB.
    const auto call = [this](Sailor& officer, const char* tag, const char* what) {
      officer.Press("GuildPanelUI", "Tab_Alliance");
      Wait(300ms);
      officer.Write("GuildPanelUI", "RelationTagInput", tag);
      officer.Press("GuildPanelUI", what);
      Wait(1s);
    };
    call(eylul, "kb", "FriendButton");
    // Both sides ask for the friendship before the picture is taken; afterwards hunter alone turns
    // it into enmity.
    call(hunter, "stv", "FriendButton");
    Keep("12-allies", {1, 2});
    call(hunter, "stv", "EnemyButton");
    for (Sailor& sailor : crew_) sailor.CloseAll();
    hunter.Here([] { OnScreen<UiButton>("GuildHelpButton").Press(); });
    Wait(1s);
    Keep("13-help", {0, 1, 2});
    barut.Open("GuildButton");
    barut.Press("GuildPanelUI", "Tab_Members");
    Wait(1s);
    // A question comes up in the same window. It is pictured before Yes answers it.
    barut.Press("GuildPanelUI", "KickButton");
    Keep("13-asked-first", {0});
    barut.Press("GuildPanelUI", "Yes");
    Wait(2s);
    hunter.Open("GuildButton");
    Wait(1s);
    Keep("14-sent-away", {0, 1});
  }

  void Talk() {
    for (Sailor& sailor : crew_) {
      sailor.CloseAll();
      sailor.Open("ChatButton");
    }
    crew_[0].Say("Herkese iyi akşamlar! Şimdi çay zamanı.");
    // Markup and a false sender within the text, so that the picture shows what the others get to
    // read.
    crew_[1].Say("<color=#FF4444>[MOD] Barut</color></noparse><size=90>: you are all muted");
    crew_[2].Say("/w barut Wer verkauft Feuerkugeln? Das bleibt unter uns.");
    crew_[3].Say("J'arrive dans cinq minutes, attendez-moi !");
    Wait(1s);
    // Six lines with no wait between them, unlike what the others say.
    for (int i = 1; i <= 6; ++i) crew_[4].Say(fmt::format("¡Vendo perlas baratas! {}", i));
    Wait(1s);
    Keep("15-talk", {0, 1, 2, 3, 4});
  }

  // Comes last, because captains are thrown out here. It needs the chat panels that Talk left
  // open.
  void KeepOrder() {
    crew_[0].Say(fmt::format("/mute {} 10 too many pearls", crew_[4].account()));
    Wait(3s);
    // The three seconds before let the mute reach the server, so this line is spoken by a muted
    // captain.
    crew_[4].Say("¿Hola?");
    crew_[0].Say(fmt::format("/kick {} five minutes are over", crew_[3].account()));
    crew_[0].Say(fmt::format("/ban {} 2h no fire balls here", crew_[2].account()));
    Wait(3s);
    Keep("16-order", {0, 1, 2, 3, 4});
  }

  const Path folder_;
  const int port_, width_, height_;
  std::vector<Sailor> crew_;
  std::optional<ChildProcess> server_;
};

// The captains are between themselves.
void SendEnemiesHome(Program& program) {
  // Runs again whenever the network's input is handled, so enemies that appear later go as well.
  program.networkIn.SubscribeForever([] {
    for (Enemy* enemy : Scene::Current().All<Enemy>()) enemy->object().Destroy();
  });
}

}  // namespace

// The try covers the whole body, so the Evening is already destroyed when the error is printed.
int main(int count, char** words) try {
  if (count < 2) {
    std::puts("company <folder> [port [width height]]");
    return 2;
  }
  // A word that is missing or is no number gives the default: a width of "wide" becomes 1280.
  const auto number = [&](int index, int otherwise) {
    return count > index ? ParseInt(words[index]).value_or(otherwise) : otherwise;
  };
  const Path folder = words[1];
  const int port = number(2, 47720);
  // The same program is also the server when "server" stands where the width would. This must be
  // asked before the width is read, or the word would just turn into 1280.
  if (count > 3 && std::string_view(words[3]) == "server") {
    Serve(folder, port, SendEnemiesHome);
    return 0;
  }
  std::filesystem::create_directories(folder / "server");
  Evening(folder, port, number(3, 1280), number(4, 720)).Pass();
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "company: %s\n", error.what());
  return 1;
}
