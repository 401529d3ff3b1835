// Who commands a ship. Every feature asks here, on server and client alike:
//
//   const Captain captain = Captain::Of(object());
//   if (const Captain friendly = Captain::AtSea(account)) ServerNotice::ToOwner(*friendly.ship, "…");
#pragma once

#include <cstdint>
#include <string>

class NetworkIdentity;
class Object;

// An answer for the moment: keep the account, not the ship.
struct Captain {
  int32_t account = 0;  // 0 until the sign-in is finished, and for ships without a captain
  std::string name;
  NetworkIdentity* ship = nullptr;

  explicit operator bool() const { return account > 0; }

  static Captain Of(const Object& ship);
  // Client: the player.
  static Captain Own();

  // ---- Server
  // Also when the ship waits for its captain. Nobody for an account ashore.
  static Captain AtSea(int32_t account);
  // For which account what happens to the ship is saved: 0 before the sign-in, and when the account has moved
  // on to another ship or been put away.
  static int32_t AccountToSave(const Object& ship);
  // The sign-in tells: from now on the account sails this ship.
  static void ServerTakesCommand(int32_t account, NetworkIdentity& ship);
};
