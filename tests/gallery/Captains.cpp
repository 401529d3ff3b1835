// Ships of captains side by side, as they look to one another.
#include "common/content/Catalogues.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "game/accounts/PlayerShip.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/GlitterPickupOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/sea/effects/BattleFx.h"
#include "game/sea/effects/FireFx.h"
#include "game/sea/effects/FloatingPickupFx.h"
#include "game/sea/ships/ScoutRangeRings.h"
#include "game/sea/ships/SelectionRingFX.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "game/sea/ships/SpeedBoostFx.h"
#include "game/sea/ships/StaticModelView.h"
#include "render/Camera.h"
#include "render/SpriteRenderer.h"
#include "render/WorldText.h"

namespace {

// What sets one ship apart from another. The texts may be empty but not null, since PutShip reads
// them unchecked; a rank of 0 means no badge.
struct Captain {
  const char *name, *title, *flag, *look;
  Vec2 at, dir;
  int32_t hp = 1000;
  int64_t bounty = 0;
  const char* guild = "";
  int rank = 0, battleRank = 0;
};

// A row may stop early and leaves the rest at the defaults: the first captain has 1000 hit points,
// no bounty, no guild and no ranks. Only the one with 180 is low enough for the damaged look.
const Captain kCaptains[] = {
    {"Kaptan Şahin", "elite_10", "tr", "skin_1", {0, 0}, {1, 0}},
    {"Jörg", "", "de", "skin_4", {6, 0.5f}, {1, 1}, 620, 0, "KRAKEN", 0, 12},
    {"Ioana_Mareșal16X", "season_champion", "ro", "skin_12", {-7, 1}, {-1, -1}, 180, 120000, "OK", 12, 30},
    {"Élodie", "", "", "skin_9", {1, -7}, {0, 1}, 900},
    {"WWWWWWWWWWWWWWWW", "hunter", "us", "skin_15", {-9, -8}, {0, -1}, 1000, 0, "WWWWW", 11, 25},
    {"il", "captain_12", "gr", "skin_7", {9, -7}, {-1, 0}, 400, 20000},
    {"Near the beach", "fleet_leader", "fr", "skin_13", {-3, 8}, {1, -1}, 700, 0, "SEA"},
    {"On sand", "quests_50", "it", "skin_6", {7, 12}, {-1, 1}, 1000},
};

// Nobody steers these ships: they go round in circles.
class SailsOn : public Component {
 public:
  // At 40 degrees a second a circle takes nine seconds, and at 3.5 a second it is about five wide
  // from the middle to the edge. Both are scaled by the frame's step, so the path hardly depends
  // on the frame rate.
  void OnFrame() override {
    auto& looks = *object().Get<ShipNetworkSync>();
    const float step = Clock::Current().FrameStep();
    looks.dir = Rotate(looks.dir, 40 * step);
    object().SetPosition(object().position() + Vec3(looks.dir.Get() * (3.5f * step)));
  }
};

// Makes a ship from the player template, which must be registered first. Name, flag and hit points
// are set while it is being made; its look and nameplate are changed on the finished ship.
Object& PutShip(Scene& scene, const Captain& captain, Vec2 middle) {
  static int32_t account = 1000;
  Object& ship = scene.Instantiate(kPlayerShipTemplate, middle + captain.at, nullptr, [&](Object& made) {
    auto& profile = *made.Get<PlayerShipProfileOnline>();
    profile.playerName = std::string(captain.name);
    // Each ship gets a number of its own, 1731, then 2462 and so on. The count is kept between
    // calls, so it does not start again for another page.
    profile.accountId = account += 731;
    profile.titleId = std::string(captain.title);
    profile.flagCode = std::string(captain.flag);
    profile.bounty = captain.bounty;
    made.Get<PlayerStatsOnline>()->maxHp = 1000;
    made.Get<PlayerStatsOnline>()->currentHp = captain.hp;
    // Made one long, because SailsOn multiplies its speed by this direction: {1, 1} left as it is
    // would sail 1.41 times as fast.
    made.Get<ShipNetworkSync>()->ServerSetVisualState(captain.dir.Normalized(), false, true);
  });
  ship.Get<ShipSpriteController>()->Show(fmt::format("Ships/{}", captain.look), captain.hp < 300);
  Object& plate = *ship.Find("Nameplate");
  // Without a guild the text of the template is left alone.
  if (*captain.guild) plate.Find("GuildTag")->Get<WorldText>()->text = fmt::format("[{}]", captain.guild);
  // Rank 12 loads "Ranks/rank_12". At 0 nothing is loaded, and the place keeps what the template
  // put there.
  const auto badge = [&](const char* place, const char* kind, int number) {
    if (number > 0)
      plate.Find(place)->Get<SpriteRenderer>()->sprite =
          Sprites::Load(fmt::format("Ranks/{}_{}", kind, number));
  };
  badge("RankIcon", "rank", captain.rank);
  badge("BPIcon", "battle", captain.battleRank);
  return ship;
}

// The template has to be known to the scene before PutShip can use it, so each page calls this or
// registers it itself.
void ShowPort(Scene& scene, Vec2 middle) {
  RegisterPlayerShip(scene);
  ShowCharted(scene, middle);
}

}  // namespace

void ShowCaptains(Scene& scene) {
  const Vec2 middle = {60, 76};
  ShowPort(scene, middle);
  for (const Captain& captain : kCaptains) PutShip(scene, captain, middle);
  // The ring goes on one ship only, as a captain has one target at a time.
  scene.First<ShipSpriteController>()->object().Build("LocalSelectionRing",
                                                      [](Object& ring) { ring.Add<SelectionRingFX>(); });
}

// Close by, with the foam that they raise.
void ShowSailing(Scene& scene) {
  const Vec2 middle = {60, 60};
  ShowPort(scene, middle);
  scene.First<Camera>()->size = 8;
  for (const Captain& captain : kCaptains) PutShip(scene, captain, middle).Add<SailsOn>();
  // SailsOn turns and shifts a ship but does not touch isMoving, so it is set here, once all the
  // ships are in place.
  for (ShipNetworkSync* ship : scene.All<ShipNetworkSync>()) ship->isMoving = true;
}

void ShowFleet(Scene& scene) {
  const Vec2 middle = {60, 50};
  ShowPort(scene, middle);
  for (int i = 0; i < 300; ++i) {
    // A copy, since its place is changed below. The eight captains come round again and again:
    // ship 8 is the first one anew.
    Captain captain = kCaptains[static_cast<size_t>(i) % std::size(kCaptains)];
    // Twenty columns and fifteen rows around the middle, from -24.7 to 24.7 across and from -21 to
    // 21 down. The row relies on whole division: ship 45 is in row 2, column 5.
    captain.at = Vec2{static_cast<float>(i % 20) - 9.5f, static_cast<float>(i / 20) - 7} * Vec2{2.6f, 3};
    PutShip(scene, captain, middle).Add<SailsOn>();
  }
}

namespace {

// Taken some time after the start.
class TakenLoot : public Component {
 public:
  // Counts down and sets off the taking once, in the frame that passes zero. At 0 or less from the
  // start, nothing happens.
  float seconds = 0;
  bool hasCoins = false;
  void OnFrame() override {
    const float before = std::exchange(seconds, seconds - Clock::Current().FrameStep());
    if (before <= 0 || seconds > 0) return;
    object().GetBelow<StaticModelView>()->PlayOpen(0);
    object().GetBelow<FloatingPickupFx>()->Burst(hasCoins);
  }
};

// Draws the swirl anew each frame around a ship that has it. The scene must already hold
// Particles, as they are used without a check.
class IsSlowed : public Component {
 public:
  void OnFrame() override {
    const Clock& clock = Clock::Current();
    FireFx::Swirl(*scene().First<Particles>(), object(), clock.GameTime(), clock.FrameStep());
  }
};

}  // namespace

// The reach of a ship whose scout is awake, and the hit points of the others.
void ShowScout(Scene& scene) {
  const Vec2 middle = {60, 50};
  ShowPort(scene, middle);
  for (const Captain& captain : kCaptains) PutShip(scene, captain, middle);
  // The first ship found plays the captain's own.
  Object& own = scene.First<ShipSpriteController>()->object();
  // An end on the network's clock, not a length of time: the scout stays awake for 60 seconds from
  // now.
  own.Get<PlayerItemInventoryOnline>()->scoutEndTime = Clock::Current().NetworkTime() + 60;
  own.Get<PlayerCannonInventoryOnline>()->equippedCannons.Set("cannon_30", 5);
  own.Get<PlayerHarpoonOnline>()->selectedHarpoonId = "hunting_harpoon";
  ScoutRangeRings::AddTo(own);
}

// Ships that stones drive and ships that glow; below, loot on the water and at moments after it was taken.
void ShowEffects(Scene& scene) {
  const Vec2 middle;
  ShowWater(scene);
  RegisterPlayerShip(scene);
  RegisterSeaLoot(scene);
  scene.Add("BattleFx").Add<BattleFx>();
  struct Ship {
    int32_t skin;
    // A factor on the speed, so 1 is a ship without a stone.
    float boost;
  };
  constexpr Ship kShips[] = {{1, 1.25f}, {1, 1.5f}, {1, 1.25f}, {107, 1},
                             {108, 1},   {109, 1},  {300, 1},   {301, 1}};
  for (size_t i = 0; i < std::size(kShips); ++i) {
    const ShipSkinDefinition& skin = *PlayerShipSkinOnline::GetSkin(kShips[i].skin);
    // Four to a row, the first row at 11 and the second at 0.
    const Vec2 at = {-21.5f + 11.5f * static_cast<float>(i % 4), i < 4 ? 11.0f : 0.0f};
    // Empty texts and not null ones, as PutShip needs. The look given here lasts only until the
    // skin's own model is shown below.
    Object& ship = PutShip(scene, {"", "", "", "skin_1", at, {1, 0}}, middle);
    ship.Get<PlayerShipSkinOnline>()->selectedSkinId = skin.skinId;
    ship.Get<ShipSpriteController>()->Show(skin.model3D);
    ship.Get<ShipMovement>()->speedMultiplier = kShips[i].boost;
    // The third ship alone has the old trail; its boost equals the first one's, so the two can be
    // compared.
    ship.Get<SpeedBoostFx>()->legacyIconTrail = i == 2;
    // The fourth is slowed and lies still, while all the others go round.
    if (i == 3)
      ship.Add<IsSlowed>();
    else
      ship.Add<SailsOn>();
  }
  // Seconds since the loot was taken, as seen at second 3. With -1 the countdown starts at 4, so
  // that piece is still untouched; with 0.1 it starts at 2.9.
  constexpr float kSinceTaken[] = {-1, 0.1f, 0.25f, 0.45f, 0.7f, 1};
  // Six chests above and six glitters below, and each column shows the same moment for both.
  for (int i = 0; i < 12; ++i) {
    const bool isChest = i < 6;
    const Vec2 at = {-22 + 8.5f * static_cast<float>(i % 6), isChest ? -10.0f : -16.0f};
    Object& loot = scene.Instantiate(isChest ? ChestOnline::Template : GlitterPickupOnline::Template,
                                     middle + at, nullptr, [&](Object& made) {
                                       // The first of its kind in the catalogue, which therefore
                                       // must not be empty.
                                       made.Get<SeaLoot>()->kind = isChest
                                                                       ? Content().chests.begin()->chestId
                                                                       : Content().glitter.begin()->glitterId;
                                     });
    // Called by hand, and only after the kind has been filled in.
    loot.Get<SeaLoot>()->OnClientStart();
    auto& taken = loot.Add<TakenLoot>();
    taken.seconds = 3 - kSinceTaken[i % 6];
    taken.hasCoins = isChest;
  }
}
