// A line over the sea of captains' screens. The server writes it in Turkish, with one of the game's texts;
// each client shows it in its player's language.
#pragma once

#include <cstdint>
#include <string>

class NetworkIdentity;

struct ServerNotice {
  std::string text;

  // ---- Server
  static void ToAll(std::string text);
  static void ToObservers(const NetworkIdentity& object, std::string text);
  // Nothing for a ship without a captain.
  static void ToOwner(const NetworkIdentity& ship, std::string text);
  // Nothing while he is ashore.
  static void ToCaptain(int32_t accountId, std::string text);

  // Client: shows those that come.
  static void Listen();
};
