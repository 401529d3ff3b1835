#include "game/social/GroupManager.h"

bool GroupManager::SameGroup(int32_t, int32_t) {
  return false;
}

std::vector<Object*> GroupManager::ServerSameMapMates(int32_t, const Object&) {
  return {};
}

void GroupManager::ServerNotifyShare(Object&, const std::string&, int64_t) {}
