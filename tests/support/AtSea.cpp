#include "support/AtSea.h"

#include "common/localization/LocalizationManager.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "game/accounts/ClientLoginData.h"
#include "game/server/OnlineScene.h"

void BeginGame() {
  Program& program = Program::Current();
  if (!program.preferences.Has(LocalizationManager::PrefKey))
    program.preferences.SetInt(LocalizationManager::PrefKey, static_cast<int>(GameLanguage::Turkish));
  PrepareOnlineGame(program);
}

void ComeToSea(std::string name) {
  BeginGame();
  Program::Current().preferences.SetInt("VYK.HarborIntro.1", 1);
  *ClientLoginData::Instance = {.playerName = std::move(name), .accountId = 1, .token = {}, .farewell = {}};
  Network::Current().StartHost();
  Sail(5);
}

void Sail(double seconds) {
  constexpr double kStep = 0.1;
  Program& program = Program::Current();
  for (double passed = 0; passed < seconds; passed += kStep) {
    program.clock.Advance(kStep);
    program.RunFrame();
    Input::Current().EndFrame();
  }
}
