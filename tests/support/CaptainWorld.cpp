#include "support/CaptainWorld.h"

#include <regex>

#include "app/Folders.h"
#include "common/content/Catalogues.h"
#include "common/maps/navigation/NavGridPrewarmer.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/PlayerShip.h"
#include "game/server/CorvaneNetworkManager.h"
#include "support/AtSea.h"
#include "ui/UiLabel.h"

namespace {

constexpr const char* kCaptain = "Captain";

// Read once for all programs of all tests.
const Catalogues& DesignersTables() {
  static const Catalogues tables = LoadCatalogues(Resources(ResourceFolders()));
  return tables;
}

Catalogues ChartsOnly() {
  const Catalogues& all = DesignersTables();
  Catalogues charts;
  charts.maps = all.maps;
  charts.islandShapes = all.islandShapes;
  charts.islands = all.islands;
  charts.scenery = all.scenery;
  return charts;
}

void PrepareWith(Catalogues tables, Program& program) {
  Content() = std::move(tables);
  program.resources = Resources(ResourceFolders());
  BeginGame();
  program.scene.RegisterTemplate(kCaptain, [&program](Object& ship) {
    program.scene.BuildFrom(kPlayerShipTemplate, ship);
    ship.Add<Purse>();
  });
  program.scene.First<CorvaneNetworkManager>()->playerTemplate = kCaptain;
  // Routes make the few grids that a test needs.
  program.scene.sceneLoaded.SubscribeForever([&program](const std::string&) {
    if (auto* prewarmer = program.scene.First<NavGridPrewarmer>()) prewarmer->object().Destroy();
  });
}

// The account whose session a request names; 0 for none.
int32_t AccountOf(const HttpRequest& request) {
  const size_t at = request.headers.find("session=" + std::string(60, 'a'));
  return at == std::string::npos ? 0 : std::stoi(request.headers.substr(at + 68, 4)) - 1000;
}

HttpAnswer AnswerAsWebsite(const HttpRequest& request) {
  const int32_t account = AccountOf(request);
  if (account < 1) return {401, R"({"error":"no"})", {}};
  return {200, fmt::format(R"({{"user":{{"id":{},"banned":{}}}}})", account, account == 666), {}};
}

}  // namespace

void Purse::ServerAdd(int64_t amount) {
  gold = gold + amount;
  ServerSave();
}
void Purse::Load(int32_t accountId) {
  gold = PlayerSaveUtility::LoadLong(accountId, "Gold");
}
void Purse::Save(int32_t accountId) {
  PlayerSaveUtility::SaveLong(accountId, "Gold", gold);
}

std::string TokenOf(int32_t account) {
  return std::string(60, 'a') + std::to_string(1000 + account);
}

void CaptainWorld::PrepareGame(Program& program) {
  PrepareWith(DesignersTables(), program);
}

CaptainWorld::CaptainWorld(Path serverData) : CaptainWorld(PrepareGame, std::move(serverData)) {}

CaptainWorld::CaptainWorld(Tables fill, Path serverData)
    : CaptainWorld(
          [fill = std::move(fill)](Program& program) {
            Catalogues tables = ChartsOnly();
            fill(tables);
            PrepareWith(std::move(tables), program);
          },
          std::move(serverData)) {}

CaptainWorld::CaptainWorld(Prepare prepare, Path serverData)
    : World(std::move(prepare), std::move(serverData)) {
  website.answer = AnswerAsWebsite;
}

Program& CaptainWorld::SignIn(int32_t account, const std::string& name) {
  Program& client = AddProgram(name + std::to_string(++clients_));
  In(client, [&] {
    *ClientLoginData::Instance = {name, account, TokenOf(account)};
    Network::Current().StartClient(network.Connect());
  });
  return client;
}

Program& CaptainWorld::Arrive(int32_t account, const std::string& name) {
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

PlayerIdentityOnline* CaptainWorld::ShipOf(int32_t account) {
  return In(server(), [&]() -> PlayerIdentityOnline* {
    for (auto* player : server().scene.All<PlayerIdentityOnline>()) {
      if (player->playerId == account && player->MaySave()) return player;
    }
    return nullptr;
  });
}

std::string CaptainWorld::ScreenOf(Program& client) {
  static const std::regex tags("<[^>]*>");
  std::string texts;
  for (const UiLabel* label : client.scene.All<UiLabel>()) {
    if (!label->text.empty()) texts += std::regex_replace(label->text, tags, "") + '\n';
  }
  return texts;
}

Purse* CaptainWorld::PurseOf(int32_t account) {
  PlayerIdentityOnline* ship = ShipOf(account);
  auto* purse = ship ? ship->object().Get<Purse>() : nullptr;
  return purse && purse->IsLoaded() ? purse : nullptr;
}
