// Groups of captains who sail together. Nobody can form one yet.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

class Object;

struct GroupManager {
  static bool SameGroup(int32_t /*accountA*/, int32_t /*accountB*/) { return false; }
  // The others of the captain's group who are on the same map, connected and afloat.
  static std::vector<Object*> ServerSameMapMates(int32_t /*accountId*/, const Object& /*ship*/) { return {}; }
  // Tells a mate of the battle points from a kill of the group.
  static void ServerNotifyShare(Object& /*mate*/, const std::string& /*killer*/, int64_t /*points*/) {}
};
