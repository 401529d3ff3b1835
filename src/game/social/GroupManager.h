// The server's groups: up to five captains who sail together, see where each other is, and share the battle
// points of their kills. Held in memory alone: a restart ends them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class Connection;
class Object;
struct GroupRequestMsg;

struct GroupManager {
  static bool SameGroup(int32_t accountA, int32_t accountB);
  // The others of the captain's group who are on the same map, connected and afloat.
  static std::vector<Object*> ServerSameMapMates(int32_t accountId, const Object& ship);
  // Tells a mate of the battle points from a kill of the group.
  static void ServerNotifyShare(Object& mate, const std::string& killer, int64_t points);

  // ---- What all social features share
  // The connection on which the captain plays now, or null.
  static Connection* ConnOf(int32_t accountId);
  // Nothing for a captain who is ashore.
  static void Notice(int32_t accountId, std::string_view key, std::string a = {}, std::string b = {},
                     bool ok = false);
  // As last seen; "#12" for somebody who was not here since the start.
  static std::string NameOf(int32_t accountId);
  // Whom a player means by a number, with or without "#", or by a name: somebody online, else 0.
  static int32_t ResolveTarget(std::string_view arg);

  static void ServerReset();
  static void OnRequest(Connection& connection, const GroupRequestMsg& request);
  static void ServerOnLogin(int32_t accountId);
  static void ServerOnLogout(int32_t accountId);
};
