// The world with real captains: a website that knows their sessions, the ship template of the game, and a
// purse, the smallest thing that must never be lost or doubled.
#pragma once

#include "common/maps/MapGridLayout.h"
#include "common/saving/PlayerModule.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/Feature.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/accounts/PlayerShip.h"
#include "game/economy/AuctionManager.h"
#include "game/economy/SeaLoot.h"
#include "game/npc/EnemyTemplates.h"
#include "game/server/CorvaneNetworkManager.h"
#include "game/server/ServerRestartManager.h"
#include "support/World.h"

extern const Feature ChatFeature, IslandsFeature, SocialFeature;

class Purse : public PlayerModule {
 public:
  Synced<int64_t> gold{this};
  // As every wallet does: a change is in the save store before anybody hears of it.
  void ServerAdd(int64_t amount) {
    gold = gold + amount;
    ServerSave();
  }

 private:
  void Load(int32_t accountId) override { gold = PlayerSaveUtility::LoadLong(accountId, "Gold"); }
  void Save(int32_t accountId) override { PlayerSaveUtility::SaveLong(accountId, "Gold", gold); }
};

inline std::string TokenOf(int32_t account) {
  return std::string(60, 'a') + std::to_string(1000 + account);
}

class CaptainWorld : public World {
 public:
  explicit CaptainWorld(std::function<void(Program&)> prepare = Prepare, Path serverData = {})
      : World(std::move(prepare), std::move(serverData)) {
    website.answer = [](const HttpRequest& request) {
      const int32_t account = ParseAccount(request.headers);
      return account < 1 ? HttpAnswer{401, "{\"error\":\"no\"}", {}}
                         : HttpAnswer{200,
                                      "{\"user\":{\"id\":" + std::to_string(account) +
                                          ",\"banned\":" + (account == 666 ? "true" : "false") + "}}",
                                      {}};
    };
  }

  explicit CaptainWorld(Path serverData) : CaptainWorld(Prepare, std::move(serverData)) {}

  // A client that plays that account, from any device.
  Program& SignIn(int32_t account, const std::string& name = "Ali") {
    Program& client = AddProgram(name + std::to_string(++clients_));
    In(client, [&] {
      *ClientLoginData::Instance = {name, account, TokenOf(account)};
      Network::Current().StartClient(network.Connect());
    });
    return client;
  }

  // And waits until the ship is at sea with all that the account owns.
  Program& Arrive(int32_t account, const std::string& name = "Ali") {
    Program& client = SignIn(account, name);
    const auto isHere = [&] {
      return PurseOf(account) && In(client, [&] {
               const NetworkIdentity* ship = Network::Current().localPlayer();
               return ship && ship->object().Get<PlayerIdentityOnline>()->playerId == account;
             });
    };
    if (!RunUntil(isHere)) throw std::runtime_error(name + " does not arrive");
    return client;
  }

  // The ship that holds the account now, or null.
  PlayerIdentityOnline* ShipOf(int32_t account) {
    return In(server(), [&]() -> PlayerIdentityOnline* {
      for (auto* player : server().scene.All<PlayerIdentityOnline>()) {
        if (player->playerId == account && player->MaySave()) return player;
      }
      return nullptr;
    });
  }
  Purse* PurseOf(int32_t account) {
    PlayerIdentityOnline* ship = ShipOf(account);
    auto* purse = ship ? ship->object().Get<Purse>() : nullptr;
    return purse && purse->IsLoaded() ? purse : nullptr;
  }

 private:
  static void Prepare(Program& program) {
    RegisterPlayerShip(program.scene);
    RegisterEnemies(program.scene);
    RegisterSeaLoot(program.scene);
    RegisterAuction(program.scene);
    ChatFeature.addToProgram(program);
    IslandsFeature.addToProgram(program);
    program.scene.RegisterTemplate("Captain", [&program](Object& ship) {
      program.scene.BuildFrom(kPlayerShipTemplate, ship);
      ship.Add<Purse>();
    });
    program.scene.RegisterTemplate("Restart", [](Object& object) {
      object.Add<NetworkIdentity>();
      auto& restart = object.Add<ServerRestartManager>();
      restart.restartHourUtc = 12;  // ten minutes after every test begins
      restart.restartMinuteUtc = 10;
    });
    program.scene.RegisterScene("Sea", [](Scene& scene) {
      ChatFeature.addToSea(scene);
      SocialFeature.addToSea(scene);
      if (!Program::Current().showsInterface) scene.Add("Grid").Add<MapGridLayout>();  // the server's
    });
    Object& object = program.scene.Add("Network");
    program.scene.KeepAcrossScenes(object);
    auto& manager = object.Add<CorvaneNetworkManager>();
    manager.onlineScene = "Sea";
    manager.playerTemplate = "Captain";
  }
  static int32_t ParseAccount(const std::string& headers) {
    const size_t at = headers.find("session=" + std::string(60, 'a'));
    return at == std::string::npos ? 0 : std::stoi(headers.substr(at + 68, 4)) - 1000;
  }
  int clients_ = 0;
};
