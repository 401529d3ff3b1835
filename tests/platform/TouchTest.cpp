// The game in the hands of somebody who has only fingers.
#include "common/content/Catalogues.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/KitWindow.h"
#include "common/windows/MobileControls.h"
#include "engine/Preferences.h"
#include "engine/Settings.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/view/SimpleLoginUI.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/hud/CombatInfoSlotUI.h"
#include "game/hud/HudConfigManager.h"
#include "game/npc/NpcSpawner.h"
#include "game/sea/SeaCameraController.h"
#include "game/social/SocialNet.h"
#include "net/Network.h"
#include "render/Camera.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"
#include "ui/UiTextField.h"

namespace {

using Mode = MobileControls::ControlMode;
using Detector = MobileControls::ModeDetector;

class Fingers : public testing::Test {
 protected:
  Fingers() {
    program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
    BeginGame();
    program.scene.Load("Login");
    Sail(2);  // the title fades
  }
  void Tap(Vec2 at, double seconds = 0.1) {
    input.fingers = {{.id = 7, .at = at, .wentDown = true}};
    Sail(seconds);
    input.fingers.front().wentUp = true;
    Sail(0.2);
  }
  void Tap(std::string_view element, double seconds = 0.1) {
    Object* found = program.scene.FindByName(element);
    ASSERT_TRUE(found) << element;
    Tap(found->Get<UiRect>()->ScreenArea().Center(), seconds);
  }
  static Rect AreaOf(const char* name) { return OnScreen<UiRect>(name).ScreenArea(); }
  ShipMovement& EnterGame() {
    program.scene.First<SimpleLoginUI>()->StartHostLocalTest();
    Sail(6);
    for (KitWindow* window : program.scene.All<KitWindow>()) window->Close();
    return *OfOwnShip<ShipMovement>();
  }
  static Vec2 InPicture(const Component& thing) {
    return Camera::Main()->ToScreen(thing.object().position().Flat());
  }

  Program program{{.commandLine = {"-mobiletest"},
                   .resourceFolders = {CORVANE_SOURCE_DIR "/build/art", CORVANE_SOURCE_DIR "/content"}}};
  Input& input = Input::Current();
};

}  // namespace

TEST_F(Fingers, PlayFromTheSignInToAFight) {
  Tap("UsernameInput");
  for (const char* key : {"KeyABC", "KeyA", "Keyl", "Keyx", "Key←", "Keyi"}) Tap(key);
  EXPECT_EQ(OnScreen<UiTextField>("UsernameInput").text(), "Ali");
  Tap("Key←", 1);
  EXPECT_EQ(OnScreen<UiTextField>("UsernameInput").text(), "") << "it repeats";

  ShipMovement& ship = EnterGame();
  Tap((AreaOf("HotbarSlot1").Center() + AreaOf("HotbarSlot2").Center()) / 2);
  EXPECT_FALSE(ship.IsMoving()) << "the gap belongs to the slots";
  Tap(InPicture(ship) + Vec2{0, -150});
  EXPECT_TRUE(ship.IsMoving());
  ship.ServerPlaceOnMap(1, 1, {70, 40});
  const Enemy& enemy =
      NpcSpawner::Instance()->ServerAdminSpawnBoss(*Content().npcs.Find("Bilge Rats"), {73, 40}, 1, 1);
  Sail(2);

  // Two fingers look closer, and send the ship nowhere.
  auto& camera = *SeaCameraController::Instance();
  const float zoom = camera.ZoomValue();
  input.fingers = {{.id = 1, .at = {800, 500}, .wentDown = true},
                   {.id = 2, .at = {900, 500}, .wentDown = true}};
  Sail(0.1);
  input.fingers.back().at.x = 950;
  Sail(0.1);
  for (Finger& finger : input.fingers) finger.wentUp = true;
  Sail(0.2);
  EXPECT_GT(camera.ZoomValue(), zoom);
  EXPECT_FALSE(ship.IsMoving());

  // It sails about, and might lie under a button.
  enemy.object().Get<ShipMovement>()->ForceSetPosition(ship.object().position().Flat() + Vec2{0, 3});
  Sail(0.1);
  Tap(InPicture(enemy));
  ASSERT_EQ(OfOwnShip<PlayerTargeting>()->CurrentTarget(), &enemy);
  Tap("AttackButton");
  EXPECT_TRUE(OfOwnShip<PlayerCombatOnline>()->autoAttacking);
  EXPECT_FALSE(OnScreen<UiButton>("AttackButton").isInteractable);
  const Enemy& other =
      NpcSpawner::Instance()->ServerAdminSpawnBoss(*Content().npcs.Find("Bilge Rats"), {70, 43}, 1, 1);
  Sail(0.5);
  OfOwnShip<PlayerTargeting>()->SelectTarget(&const_cast<Enemy&>(other));
  Sail(0.1);
  EXPECT_TRUE(OnScreen<UiButton>("AttackButton").isInteractable) << "it switches to the next";

  // The mouse brings the bars of the play screen back.
  const auto home = [&] { return program.scene.FindByName("AttackButton")->parent()->name(); };
  EXPECT_EQ(home(), "MobileControlsCanvas");
  Sail(1);
  input.mouse = {400, 400};
  Sail(0.1);
  input.mouse = {500, 400};
  Sail(0.1);
  EXPECT_EQ(home(), "ActionButtonRow");
  EXPECT_FALSE(AreaOf("ActionButtonRow").Overlaps(AreaOf("StatusBars")));
}

TEST_F(Fingers, WriteEveryNameAndPayOnlyWithTheButton) {
  ShipMovement& ship = EnterGame();
  PressButton("SpyButton");
  const auto& name = OnScreen<UiTextField>("Search");
  const std::string& answer = OnScreen<UiLabel>("Result").text;
  Tap("Search");
  Tap("KeyABC");
  Tap("KeyE", 0.7);
  Tap("KeyÉ");
  input.fingers = {{.id = 7, .at = AreaOf("Keyu").Center(), .wentDown = true}};
  Sail(0.7);
  input.fingers.front().at = AreaOf("Keyú").Center();  // it may also slide there
  Sail(0.1);
  input.fingers.front().wentUp = true;
  Sail(0.2);
  input.SetClipboardText("işte");
  Tap("KeyYapıştır");
  EXPECT_EQ(name.text(), "Éúişte");
  Tap("KeyOK");
  EXPECT_FALSE(name.HasKeyboard());
  EXPECT_EQ(answer, "") << "the price was hidden";
  Tap("SendSpy");
  EXPECT_NE(answer, "");

  Tap("Search");
  Tap(Vec2{300, 700});
  EXPECT_FALSE(name.HasKeyboard() || ship.IsMoving()) << "a touch on the water closes the keys";
}

TEST_F(Fingers, FindTheStickFreeInAFight) {
  input.screenSize = {2340, 1080};
  ShipMovement& ship = EnterGame();
  for (const auto& item : Content().items)
    OfOwnShip<PlayerItemInventoryOnline>()->ServerAddItem(item.itemId, 5);
  PressButton("ItemPanelButton");
  Sail(0.2);
  const Rect stick = AreaOf("ViewStick");
  EXPECT_FALSE(AreaOf("ItemPanel").Overlaps(stick));

  const Vec2 place = {80, 40};
  ship.ServerPlaceOnMap(10, 1, place);
  for (int i = 0; i < 6; ++i)
    NpcSpawner::Instance()->ServerAdminSpawnBoss(*Content().npcs.Find("Stormcaller"), place, 10, 1);
  Sail(3);
  const auto attackers = program.scene.All<CombatInfoSlotUI>();
  EXPECT_GE(attackers.size(), 6);
  for (const CombatInfoSlotUI* card : attackers)
    EXPECT_FALSE(card->Sibling<UiRect>()->ScreenArea().Overlaps(stick));
}

TEST_F(Fingers, FindWhatCostsPearlsApart) {
  input.screenSize = {1170, 540};
  constexpr float kPixel = 65.0f / 540;  // millimetres, of a telephone
  EnterGame();
  PressButton("CastleButton");
  PressButton("Slot0");
  Sail(0.3);
  const auto placeOf = [&](const char* row, const char* button) {
    return program.scene.FindByName(row)->FindBelow(button)->Get<UiRect>()->ScreenArea().Center() * kPixel;
  };
  const Vec2 activate = placeOf("SkillRow0", "Activate");
  EXPECT_GT(Distance(activate, placeOf("SkillRow0", "BuySkill")), 7);
  EXPECT_GT(Distance(activate, placeOf("SkillRow1", "BuySkill")), 7);
}

TEST_F(Fingers, LoseNoStakeByACourseToTheEdge) {
  ShipMovement& ship = EnterGame();
  const Rect map = ship.GetMyMapBounds();
  ship.ServerPlaceOnMap(1, 1, {map.Center().x, map.max.y - 1});
  Sail(1);
  const Object& changeMap = *program.scene.FindByName("ChangeButton");
  EXPECT_TRUE(changeMap.IsActive());
  SocialNet::Now().Duel.active = SocialNet::Now().Duel.lossy = true;
  Sail(0.2);
  EXPECT_FALSE(changeMap.IsActive()) << "it would lie below the next tap";
}

TEST_F(Fingers, ArrangeTheScreenForThemselvesOnly) {
  EnterGame();
  const char* const panels[] = {"MinimapPanel", "ActionButtonRow", "HotbarPanel", "StatusBars"};
  const auto places = [&](Mode mode) {
    MobileControls::SetMode(mode);
    Sail(0.1);
    std::vector<Vec2> corners;
    for (const char* panel : panels) corners.push_back(AreaOf(panel).min);
    return corners;
  };
  const std::vector<Vec2> ofMouse = places(Mode::Pointer), ofFingers = places(Mode::Touch);
  HudConfigManager& editor = *HudConfigManager::Instance();
  editor.StartConfiguring();
  OnScreen<UiRect>("MinimapPanel").anchoredPosition.x -= 300;
  editor.SaveAndExitConfiguring();
  EXPECT_EQ(places(Mode::Pointer), ofMouse);
  EXPECT_LT(places(Mode::Touch).front().x, ofFingers.front().x - 200);

  HudLayout::Instance()->ResetAll();
  places(Mode::Pointer);
  editor.StartConfiguring();
  OnScreen<UiRect>("MinimapPanel").anchoredPosition.x -= 300;
  editor.SaveAndExitConfiguring();
  EXPECT_TRUE(program.preferences.Has("HudPanelPos_minimap_x"));
  EXPECT_EQ(places(Mode::Touch), ofFingers);
  EXPECT_LT(places(Mode::Pointer).front().x, ofMouse.front().x - 200);
}

// A touched screen moves the mouse, and some machines make a touch of each click.
TEST(ControlMode, FollowsWhatThePlayerReallyUses) {
  Detector detector;
  Mode mode = Mode::Touch;
  double now = 10;
  int changes = 0;
  using Phase = Detector::Phase;
  const auto step = [&](Vec2 mouse, bool isHeld, std::vector<Detector::TouchInfo> touches) {
    const Mode next = detector.Step(mode, now, mouse, true, isHeld, false, false, touches);
    changes += next != mode;
    mode = next;
    now += 0.016;
  };
  const auto press = [&](int id, Vec2 at) {
    step(at, true, {{id, at, Phase::Began}});
    step(at, true, {{id, at, Phase::Stationary}});
    step(at, false, {{id, at, Phase::Ended}});
    step(at, false, {});
  };
  for (float x = 100; x <= 190; x += 10) step({x, 300}, false, {});
  EXPECT_EQ(mode, Mode::Pointer) << "the mouse hovered";
  for (int click = 0; click < 40; ++click) {
    const Vec2 at = {400 + 7.0f * static_cast<float>(click), 320};
    for (const float before : {18, 12, 6, 0}) step(at - Vec2{before, 0}, false, {});
    press(click, at);
  }
  EXPECT_EQ(mode, Mode::Pointer) << "touches where the mouse hovers are its clicks";
  EXPECT_EQ(changes, 1);
  for (int tap = 0; tap < 10; ++tap) press(300 + tap, {1500 - 90 * static_cast<float>(tap), 200});
  EXPECT_EQ(mode, Mode::Touch);
  EXPECT_EQ(changes, 2) << "the mouse that follows the finger changes nothing";
  for (float x = 900; x > 600; x -= 5) step({x, 600}, false, {});
  EXPECT_EQ(mode, Mode::Pointer);
  step({600, 600}, true, {{500, {600, 600}, Phase::Began}, {501, {900, 650}, Phase::Began}});
  EXPECT_EQ(mode, Mode::Touch) << "no mouse has two";
}

TEST_F(Fingers, NeedNotSignInAgainWhenTheTelephoneHasSlept) {
  program.settings.Set("connect", "127.0.0.1:9");
  ClientLoginData::Instance->token = "session";
  const auto comesBack = [&](double secondsAwake) {
    input.wokenAt = program.clock.RealTime() - secondsAwake;
    Network& network = Network::Current();
    network.IsClient() ? network.Stop() : program.scene.First<NetworkManager>()->OnClientDisconnect();
    Sail(0.5);
    EXPECT_FALSE(network.IsClient());
    Sail(1);
    return network.IsClient();
  };
  EXPECT_FALSE(comesBack(31)) << "the line broke for another reason";
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(comesBack(5));
  EXPECT_FALSE(comesBack(5)) << "it does not try for ever";
}
