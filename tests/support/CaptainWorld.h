// The game as it really starts, with captains who sign in on a website: the whole sea on the server and on
// every client, and all windows before each player.
//
//   CaptainWorld world;
//   Program& ali = world.Arrive(5, "Ali");
//   In(ali, [] { Scene::Current().First<HarborWindow>()->Open(); });
#pragma once

#include "common/saving/PlayerModule.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "support/World.h"

struct Catalogues;

// The smallest thing that must never be lost or doubled. Every captain of these tests has one.
class Purse : public PlayerModule {
 public:
  Synced<int64_t> gold{this};
  // As every wallet does: a change is in the save store before anybody hears of it.
  void ServerAdd(int64_t amount);

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
};

// With which the website knows an account.
std::string TokenOf(int32_t account);

class CaptainWorld : public World {
 public:
  using Tables = std::function<void(Catalogues&)>;
  using Prepare = std::function<void(Program&)>;
  static void NothingElse(Catalogues&) {}

  // With the designers' tables.
  explicit CaptainWorld(Path serverData = {});
  // With their charts only, and what the test puts into the other tables. Nobody else is at sea then, and
  // designers may change their prices and cannons: CaptainWorld world(CaptainWorld::NothingElse);
  explicit CaptainWorld(Tables fill, Path serverData = {});
  // For programs that get more than the game, or less.
  explicit CaptainWorld(Prepare prepare, Path serverData = {});
  static void PrepareGame(Program& program);

  // A client that plays that account, from any device.
  Program& SignIn(int32_t account, const std::string& name = "Ali");
  // And waits until the ship is at sea with all that the account owns.
  Program& Arrive(int32_t account, const std::string& name = "Ali");

  // The ship that holds the account now, or null.
  PlayerIdentityOnline* ShipOf(int32_t account);
  Purse* PurseOf(int32_t account);
  // All texts before the player, a line each, as he reads them.
  static std::string ScreenOf(Program& client);

 private:
  int clients_ = 0;
};
