// Who plays on this client: written by the login screen, read when the player's ship appears. It outlives
// scenes.
#pragma once

#include <cstdint>
#include <string>

#include "engine/ProgramLocal.h"

struct ClientLoginData {
  std::string playerName = "Player";
  int32_t accountId = 0;
  std::string token;          // the website's session: never logged, never shown
  std::string farewell;       // why the server ended the last game, for the login screen
  std::string identity = {};  // by which he has signed in: the ship's name may be shorter

  inline static const ProgramLocal<ClientLoginData> Instance;
};
