// A captain at sea on a host of this program: for pictures and tests of what one does there.
#pragma once

#include <string>

#include "common/localization/LocalizationManager.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Scene.h"
#include "game/accounts/ClientLoginData.h"
#include "game/server/OnlineScene.h"
#include "net/Network.h"

// Lets time pass on a clock that is turned by hand.
inline void Sail(double seconds) {
  constexpr double kStep = 0.1;
  Program& program = Program::Current();
  for (double passed = 0; passed < seconds; passed += kStep) {
    program.clock.Advance(kStep);
    program.RunFrame();
    Input::Current().EndFrame();
  }
}

// The game as it begins, in Turkish whatever this machine speaks.
inline void BeginGame() {
  Program& program = Program::Current();
  if (!program.preferences.Has(LocalizationManager::PrefKey))
    program.preferences.SetInt(LocalizationManager::PrefKey, static_cast<int>(GameLanguage::Turkish));
  PrepareOnlineGame(program);
}

inline void ComeToSea(std::string name) {
  BeginGame();
  *ClientLoginData::Instance = {.playerName = std::move(name), .accountId = 1, .token = {}, .farewell = {}};
  Network::Current().StartHost();
  Sail(5);
}
